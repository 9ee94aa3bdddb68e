#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "FontLayer/fonts/GFFont.h"
#include "FontLayer/subsetting/GFReport.h"

// Makes a bare CFF program with some glyphs of a CFF, OpenType or Type 1 font. Glyphs keep their numbers, since simple
// fonts find them by name and composite ones by number in one and the same program.
class GFSubsetterCFF {
 public:
  GFSubsetterCFF(const GFFont& font, const std::string& name) : font_(font), name_(name) {}
  // Adds the parts that the glyphs are put together from to them.
  bool Write(std::set<std::int32_t>& glyphs, GBuffer& out, GFReport& report) const;

 private:
  GFFont font_;
  std::string name_;
};
