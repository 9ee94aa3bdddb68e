#pragma once

#include "PDFObjectActions/support/GOVTextCompare.h"
#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document whose title, author or another of the six texts about it compares so with a given text.
class GOVCheckInfoString final : public GOVClass<GOVCheckInfoString, GOVDefaultCheck>,
                                 public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // With an empty text the first and the third mean "is empty", the others "is not empty".
  enum Operation : std::int32_t { kEquals = 1, kDoesNotEqual, kContains, kDoesNotContain };
  enum Kind : std::int32_t { kGeneral, kPDFWriter };

  GOVCheckInfoString(GOVMetadataSource::InfoType type, Operation operation, bool matchCase, const GString& text,
                     GOVMetadataSource::Location readFrom = GOVMetadataSource::kMostRecent, bool useRegex = false);
  // The entry contains the text.
  GOVCheckInfoString(Kind kind, GOVMetadataSource::InfoIndex index, const GString& text, bool matchCase);
  GString GetDescription() const override;
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;
  void ReadFields(GOVFields& f);
  void FieldsChanged() override;
  std::int32_t VariantID() const override { return kind_ == kPDFWriter ? 1160 : 1159; }
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  static GString DescribeStoredEntry(const GOVOldEntry& entry);
  const GText& GetComparator() const;

  Kind kind_ = kGeneral;
  GOVMetadataSource::InfoType type_;
  Operation operation_;
  bool matchCase_;
  GString text_;
  GOVMetadataSource::Location readFrom_;
  bool useRegex_;
};
