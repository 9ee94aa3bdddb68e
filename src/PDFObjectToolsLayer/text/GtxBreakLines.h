#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// What a glyph is to the breaking of lines.
enum class GtxBreakKind : std::uint8_t {
  kCharacter,
  kWordBreak,  // a line may end behind it
  kSpace,      // the same, and at the end of a line it takes no room
};

// The 18 characters that end a word, the space among them.
bool GtxIsWordBreak(std::uint16_t unit);

struct GtxBreakGlyph {
  double advance;
  GtxBreakKind kind;
  double spacing = 0;  // behind it; at the end of a line it takes no room
};

// Where each line ends: the index behind its last glyph. Each line takes as many words as it holds; a word that is
// wider than a line is split, and each line has at least one glyph.
std::vector<std::size_t> GtxBreakLines(const std::vector<GtxBreakGlyph>& glyphs, double width);
