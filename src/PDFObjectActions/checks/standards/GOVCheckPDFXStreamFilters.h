#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document that, when the run ends, has a stream with a filter that the standard does not allow.
class GOVCheckPDFXStreamFilters final : public GOVClass<GOVCheckPDFXStreamFilters, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckPDFXStreamFilters(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001);
  GString GetDescription() const override;
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("PDFXVersion", 1, standard_); }
  void CreateMessages() override;

  static inline const GText kName{433215, "Check if compression filters are PDF/X compliant"};
  static inline const GText kDescription{433216, "Check if compression filters are %1 compliant"};
  static inline const GText kFinding{4310245, "Non- %PDFXVersion% compliant compression filters have been found"};

  GOPDFXSupport::StandardCode standard_;
};
