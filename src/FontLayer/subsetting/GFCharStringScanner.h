#pragma once

#include <bitset>
#include <cstdint>
#include <string_view>
#include <vector>

#include "FontLayer/subsetting/GFCFF.h"

// Follows Type 2 charstrings as far as it takes to know which subroutines they call and of which accented parts a glyph
// is made.
class GFCharStringScanner {
 public:
  explicit GFCharStringScanner(const GFCFF& font);

  // Adds what the glyph needs.
  void Scan(std::size_t glyph);
  // False when a glyph computes what it calls, or does more than any honest one: all subroutines must stay then.
  bool IsComplete() const { return isComplete_; }
  const std::vector<bool>& GetUsedGlobalSubrs() const { return globalSubrs_; }
  const std::vector<bool>& GetUsedSubrs(std::size_t group) const { return subrs_[group]; }
  // Standard codes of the letter and the accent that the glyphs scanned are put together from; all, when that is not
  // known.
  std::bitset<256> GetParts() const { return isComplete_ ? parts_ : std::bitset<256>().set(); }

 private:
  bool Run(std::string_view code, std::size_t group, int depth);
  bool Call(const std::vector<std::string_view>& subrs, std::vector<bool>& used, std::size_t group, int depth);

  const GFCFF& font_;
  std::vector<bool> globalSubrs_;
  std::vector<std::vector<bool>> subrs_;
  std::bitset<256> parts_;
  std::vector<double> stack_;
  std::size_t stems_ = 0;
  std::int64_t budget_ = 50'000'000;  // bytes of all glyphs together
  bool isComplete_ = true;
};
