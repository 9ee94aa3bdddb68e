/*
 * Declares a check that holds just a PDF/A level and adds no test of its own for a font, since the
 * selector made in FieldsChanged does the judging.
 */
#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports texts in a TrueType font whose encoding PDF/A does not allow.
class GOVCheckFontEncoding final : public GOVClass<GOVCheckFontEncoding, GOVFontCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckFontEncoding(GOPDFXSupport::PDFALevel level = GOPDFXSupport::kPDFA1b);

 private:
  void Fields(GOVFields& f) override { f("PDFAVersion", 1, level_, 2, GOPDFXSupport::kPDFA1b); }
  void FieldsChanged() override;

  static inline const GText kName{433360, "Check TrueType font encoding according to PDF/A"};
  static inline const GText kFinding{4310455,
                                     "Font encoding of TrueType font %[]FontName% is not compatible with PDF/A"};

  // After a change to this, FieldsChanged has to run, or the selector goes on judging by the
  // earlier level.
  GOPDFXSupport::PDFALevel level_;
};
