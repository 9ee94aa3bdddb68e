/*
 * Declares a check that is set to one of three kinds of names and overrides a callback for each
 * kind. The setting also picks the words in the description and the finding, and the version in
 * which the check is stored.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports names of one kind that are not UTF-8.
class GOVCheckNameEncoding final : public GOVClass<GOVCheckNameEncoding, GOVDefaultCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // The values are stored by Fields, which uses the first and last as bounds, and they index a
  // table of words, so their order matters.
  enum NameType : std::int32_t { kFontNames, kSeparationNames, kStructureTypes };

  explicit GOVCheckNameEncoding(NameType type = kFontNames);
  GString GetDescription() const override;
  static bool IsUTF8(const GBuffer& name);

  void CheckDocument(GODocument& document) override;
  void CheckElement(GOElement& element) override;
  void CheckTextBase(GOTextBase& text) override;

 private:
  void Fields(GOVFields& f) override { f.Choice("NameType", 1, type_, kFontNames, kStructureTypes); }
  // Version 2 is needed just for structure types; the other two kinds are written as version 1.
  std::int32_t WriteVersion(std::int32_t) const override { return type_ == kStructureTypes ? 2 : 1; }
  void CreateMessages() override;

  static inline const GText kName{494469, "Check encoding of name objects"};
  static inline const GText kDescription{494470, "Check encoding of %1"};
  static inline const GText kFinding{4310225, "%NameType% encoding must be UTF-8"};

  NameType type_;
};
