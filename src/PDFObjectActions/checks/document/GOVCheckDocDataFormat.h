/*
 * Declares a check for a required data format, binary by default, that a selector on the document
 * carries out. The description names the required format while the finding names the other one, so
 * the two must not share a word by mistake.
 */
#pragma once

#include "PDFObjectActions/selectors/document/GOVSelectByDocDataFormat.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports a document whose data are not in the required format.
class GOVCheckDocDataFormat final : public GOVClass<GOVCheckDocDataFormat, GOVFindSelected<GOVAt::kDocument>> {
 public:
  using Format = GOVSelectByDocDataFormat::Format;

  explicit GOVCheckDocDataFormat(Format required = Format::kBinary);
  GString GetDescription() const override {
    // Uses the required format as it is, unlike CreateMessages: with binary required this gives
    // "Check if data format is binary".
    return kDescription.Format(required_ == Format::kBinary ? kBinaryLabel : kASCIILabel);
  }

 private:
  // Binary and ASCII are the two ends of the choice; FieldsChanged takes whatever is not binary as
  // ASCII.
  void Fields(GOVFields& f) override { f.Choice("DocDataFormat", 1, required_, Format::kBinary, Format::kASCII); }
  void FieldsChanged() override;
  // A finding only arises for the format that is not required, so its word can be fixed from the
  // setting without looking at the document.
  void CreateMessages() override { Constant("DocFormat", required_ == Format::kBinary ? kASCII : kBinary); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{400465, "Check data format"};
  static inline const GText kDescription{400466, "Check if data format is %1"};
  static inline const GText kASCIILabel{400467, "ASCII"};
  static inline const GText kBinaryLabel{400468, "binary"};
  static inline const GText kFinding{4301013, "Document format is %DocFormat%"};
  static inline const GText kBinary{4300501, "binary"};
  static inline const GText kASCII{4300502, "ASCII"};
  static inline const GText kReadout{301013, "Document format is %1"};
  static inline const GText kOldBinary{300501, "binary"};
  static inline const GText kOldASCII{300502, "ASCII"};
  static constexpr std::int32_t kOldRequiredTag = 16;

  Format required_;
};
