#pragma once

#include "PDFObjectActions/support/fonts/GOVFontSelect.h"

// Selects texts whose font's licence forbids one of the given uses.
class GOVSelectFontLicense final : public GOVClass<GOVSelectFontLicense, GOVFontSelect> {
 public:
  enum Use : std::uint32_t { kEmbed = 1, kSubset = 2, kOutline = 4, kPreviewAndPrint = 8, kAllUses = 15 };

  explicit GOVSelectFontLicense(std::uint32_t uses = kAllUses);
  // By the embedding flags of the program in use; nothing without one.
  static std::uint32_t GetForbiddenUses(const GOFontResource& font);
  // Its check has the same fields.
  static void UseFields(GOVFields& f, std::uint32_t& uses);
  bool Judge(const GOFontResource& font) const override { return (GetForbiddenUses(font) & uses_) != 0; }

 private:
  void Fields(GOVFields& f) override { UseFields(f, uses_); }

  static inline const GText kName{473335, "Select fonts by license"};

  std::uint32_t uses_;
};
