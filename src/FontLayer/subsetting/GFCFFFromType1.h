#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "FontLayer/fonts/GFFont.h"
#include "FontLayer/subsetting/GFCFF.h"
#include "FontLayer/subsetting/GFReport.h"

// Makes a CFF program of a Type 1 font: the same glyphs, names, widths and numbers, drawn without hints and with the
// accents drawn out.
class GFCFFFromType1 {
 public:
  explicit GFCFFFromType1(const GFFontType1& font) : font_(font) {}
  // Null, and an error in the report, when the font has no glyph that can be drawn or takes endless time over them.
  // With `isWanted`, the other glyphs are empty.
  std::unique_ptr<GFCFF> Convert(GFReport& report, const std::function<bool(std::int32_t)>& isWanted = nullptr) const;

 private:
  GFFontType1 font_;
};

// The font itself when it is a CFF font, a converted one for a Type 1 font; 700624 for others.
GFFontCFF GFConvertType1ToCFF(const GFFont& font);
