#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "FontLayer/fonts/GFTableReader.h"

// The forms of glyphs for vertical text, from the table GSUB.
class GFVerticalGSUB {
 public:
  GFVerticalGSUB() = default;
  explicit GFVerticalGSUB(GFTableReader table);

  bool IsEmpty() const { return forms_.empty(); }
  // The glyph itself when it has no other form.
  std::int32_t GetVerticalGlyph(std::int32_t gid) const;
  // The glyph that this one is the vertical form of; -1 for all others.
  std::int32_t GetHorizontalGlyph(std::int32_t gid) const;

 private:
  // False when more was read than any honest table holds: the parts of a damaged one may overlap without end.
  bool Step() { return --stepsLeft_ >= 0; }
  void AddLookup(GFTableReader lookup);
  void AddSubstitutions(GFTableReader subtable);

  std::int64_t stepsLeft_ = 1'000'000;
  using Pairs = std::vector<std::pair<std::int32_t, std::int32_t>>;  // sorted by the first
  Pairs forms_, sources_;
};
