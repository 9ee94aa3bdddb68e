#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document that, when the run ends, does not say that it meets exactly this level of PDF/A.
class GOVCheckPDFAVersionKey final : public GOVClass<GOVCheckPDFAVersionKey, GOVDefaultCheck> {
 public:
  explicit GOVCheckPDFAVersionKey(GOPDFXSupport::PDFALevel level = GOPDFXSupport::kPDFA1b);
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("Version", 1, level_); }
  void CreateMessages() override;

  static inline const GText kName{473700, "Check PDF/A version key"};
  static inline const GText kFinding{4310800, "PDF/A version is not %PDFATargetVersion%"};

  GOPDFXSupport::PDFALevel level_;
};
