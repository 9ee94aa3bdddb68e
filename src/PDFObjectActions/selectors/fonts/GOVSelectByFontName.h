#pragma once

#include "PDFObjectActions/support/fonts/GOVFontSelect.h"

// Selects texts whose font, without its subset tag, has this name, or one that the expression matches as a whole.
class GOVSelectByFontName final : public GOVClass<GOVSelectByFontName, GOVFontSelect> {
 public:
  explicit GOVSelectByFontName(const GString& name = GString("Courier"), bool isRegularExpression = false);
  GString GetDescription() const override { return kDescription.Format(name_); }
  bool Judge(const GOFontResource& font) const override;

 private:
  void Fields(GOVFields& f) override {
    f("FontName", 1, name_);
    f("RegularExpression", 2, isRegularExpression_, 2);
  }

  static inline const GText kName{410135, "Select fonts by name"};
  static inline const GText kDescription{410136, "Select font %1"};

  GString name_;
  bool isRegularExpression_;
};

// Selects texts in one of the old screen fonts that are named after cities. It has no ID: its check makes it.
class GOVSelectCityFonts final : public GOVClass<GOVSelectCityFonts, GOVFontSelect> {
 public:
  bool Judge(const GOFontResource& font) const override;
};
