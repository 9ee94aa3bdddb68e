#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <tuple>

#include "renderer/coverage/GprOutline.h"

class GOTextBase;
class GOTextIterator;

// The flattened outlines of the glyphs of one rendering, for each font, code and rough size.
class GprGlyphCache {
 public:
  struct Glyph {
    GprOutline outline;  // in glyph space
    GRect bounds;
  };

  // Calls `use` for each glyph that is not blank, with the matrix from it to the text's own space; the glyph is valid
  // until the next one. `scale` tells the pixels in a unit of that space. A glyph without an outline throws
  // GprCode::kMissingGlyphs, or as `missing` says.
  enum Missing { kFails, kBecomesFrame };
  void ForEachGlyph(const GOTextBase& text, double scale, Missing missing,
                    const std::function<void(const Glyph&, const GMatrix&)>& use);

 private:
  using Key = std::tuple<std::uint32_t, std::uint32_t, std::int32_t, std::int32_t>;
  const Glyph& Find(const GOTextBase& text, const GOTextIterator& glyph, std::int32_t sizeClass, Missing missing);

  std::map<Key, Glyph> glyphs_;
  std::size_t pointCount_ = 0;
  Glyph frame_;
};
