/*
 * Declares a document check with the standard as its one setting. Fields exchanges that setting
 * with the stored form, CreateMessages puts it into the texts, and CheckEndVisitDocument tests
 * against it, so all three must agree on standard_.
 */
#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document that, when the run ends, does not say that it meets the standard.
class GOVCheckPDFXVersionKey final : public GOVClass<GOVCheckPDFXVersionKey, GOVDefaultCheck> {
 public:
  explicit GOVCheckPDFXVersionKey(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001);
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override {
    f("Version", 1, standard_);
    // This depends on the order of the enumerators: a standard placed at or after kPDFX4 meets the
    // condition for version 2.
    f.Since(2, standard_ >= GOPDFXSupport::kPDFX4);
  }
  void CreateMessages() override;
  // The stored text takes the place of %1, so an entry that holds "PDF/X-3" reads "PDF/X version
  // is not PDF/X-3".
  void InterpretEntry(GOVOldEntry& entry) override { entry.Put(kReadout.Format(entry.GetSystemText(kOldVersionTag))); }

  static inline const GText kName{492590, "Check PDF/X version key"};
  static inline const GText kNoVersion{4310955, "PDF/X version is empty, should be %PDFXTargetVersion%"};
  static inline const GText kOtherVersion{4310954, "PDF/X version is %PDFXVersion%, not %PDFXTargetVersion%"};
  static inline const GText kOtherConformance{4310950,
                                              "%PDFXTargetVersion% conformance is not %PDFXTargetConformance%"};
  static inline const GText kAOrB{4310951, "A or B"};
  static inline const GText kConformanceKey{
      4310952, "PDF/X conformance key GTS_PDFXConformance not allowed for %PDFXTargetVersion%"};
  static inline const GText kWrongEncoding{4310953, "Wrong encoding for PDF/X version key string"};
  static inline const GText kReadout{308466, "PDF/X version is not %1"};
  static constexpr std::int32_t kOldVersionTag = 16;

  GOPDFXSupport::StandardCode standard_;
};
