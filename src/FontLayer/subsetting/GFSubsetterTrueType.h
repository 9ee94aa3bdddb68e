#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "FontLayer/fonts/GFFont.h"
#include "FontLayer/subsetting/GFSubsetter.h"

// Makes a TrueType program with some glyphs of a font and the parts that they are composed of. Glyphs keep their
// numbers; the character maps and names are cut down to what is left.
class GFSubsetterTrueType {
 public:
  // A map of codes that is not empty takes the place of the font's own.
  GFSubsetterTrueType(const GFFontTrueType& font, const std::string& name, const GFCodeMap& codes = {})
      : font_(font), name_(name), codes_(codes) {}
  // Adds the parts that the glyphs are put together from to them.
  bool Write(std::set<std::int32_t>& glyphs, GBuffer& out, GFReport& report) const;

 private:
  GFFontTrueType font_;
  std::string name_;
  GFCodeMap codes_;
};
