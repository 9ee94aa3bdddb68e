#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document by its PDF version, and all that it holds.
class GOVSelectByPDFVersion final : public GOVClass<GOVSelectByPDFVersion, GOVDocumentAnswer> {
 public:
  // A version of PDF by its own number, or by that of the viewer that came with it.
  enum Version : std::int32_t {
    kAcrobat21 = 1,
    kAcrobat3,
    kAcrobat4,
    kAcrobat5,
    kPDF11,
    kPDF12,
    kPDF13,
    kPDF14,
    kPDF15,
    kAcrobat6,
    kPDF16,
    kAcrobat7,
    kPDF17,
    kAcrobat8,
  };
  static bool IsKnown(Version version) { return version >= kAcrobat21 && version <= kAcrobat8; }
  static bool IsOfViewer(Version version) {
    return version <= kAcrobat5 || version == kAcrobat6 || version == kAcrobat7 || version == kAcrobat8;
  }
  static std::int32_t GetMinor(Version version);  // 3 for an unknown one
  // How many editions of the settings came before the first that knew it.
  static std::int32_t GetSettingsAge(Version version);
  // Whether the document's version stands so to that one.
  static bool Compare(const GODocument& document, GComparatorBase::Operator op, Version version);

  explicit GOVSelectByPDFVersion(Version version = kPDF13, GComparatorBase::Operator op = GComparatorBase::LessOrEqual);
  bool Judge(GODocument& document) override {
    return Compare(document, static_cast<GComparatorBase::Operator>(operator_), version_);
  }
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override {
    f("Version", 1, version_);
    f("Operator", 2, operator_);
  }
  std::int32_t WriteVersion(std::int32_t) const override { return 1 + GetSettingsAge(version_); }

  static inline const GText kName{492890, "Select by PDF version"};
  static inline const GText kDescription{492893, "Select by %1"};
  static inline const GText kOfViewer{471610, "Acrobat version"};
  static inline const GText kOfPDF{471611, "PDF version"};

  Version version_;
  std::int32_t operator_;  // a GComparatorBase::Operator, but a plain number as a parameter
};
