#pragma once

#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document, and all that it holds, whose PDF/X output intent is for such colours.
class GOVSelectByOutputIntentCS final : public GOVClass<GOVSelectByOutputIntentCS, GOVDocumentAnswer> {
 public:
  explicit GOVSelectByOutputIntentCS(GOPDFXSupport::OutputColorSpace space = GOPDFXSupport::kCMYKOutput);
  // Whose output intent counts. Not stored.
  void SetStandard(GOPDFXSupport::StandardCode standard) { standard_ = standard; }
  bool Judge(GODocument& document) override;
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override {
    f.Choice("OutputIntentCS", 1, space_, GOPDFXSupport::kUndeterminedOutput, GOPDFXSupport::kRGBOutput);
  }

  static inline const GText kName{433265, "Select by color space in PDF/X Output Intent"};
  static inline const GText kDescription{433266, "Select if color space in PDF/X Output Intent is %1"};

  GOPDFXSupport::OutputColorSpace space_;
  GOPDFXSupport::StandardCode standard_ = GOPDFXSupport::kPDFX1a2001;
};
