#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports trap networks that PDF/X does not allow: in a document that is not trapped, with substituted fonts, or for
// other inks than those of the output.
class GOVCheckPDFXTrapnet final : public GOVClass<GOVCheckPDFXTrapnet, GOVDefaultCheck>,
                                  public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckPDFXTrapnet(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001);
  std::int32_t GetReportDataVersion() const override { return 2; }
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override { f("CheckPDFX3", 1, asksOutputIntent_); }
  void InterpretEntry(GOVOldEntry& entry) override;

  bool asksOutputIntent_;  // else the output is CMYK
};
