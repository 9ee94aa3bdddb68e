#pragma once

#include "PDFObjectActions/support/fonts/GOVFontSelect.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

// Selects texts in a TrueType font whose encoding a standard, from PDF/X-4 on, does not allow.
class GOVSelectPDFX4TrueTypeFont final : public GOVClass<GOVSelectPDFX4TrueTypeFont, GOVFontSelect> {
 public:
  explicit GOVSelectPDFX4TrueTypeFont(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX4);
  bool Judge(const GOFontResource& font) const override;

 private:
  void Fields(GOVFields& f) override { f("PDFXVersion", 1, standard_, 2, GOPDFXSupport::kPDFX4); }

  static inline const GText kName{494340, "Select non-PDF/X-4 compliant TrueType fonts"};

  GOPDFXSupport::StandardCode standard_;
};
