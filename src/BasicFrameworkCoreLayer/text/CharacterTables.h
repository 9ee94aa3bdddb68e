#pragma once

#include <cstdint>

// The character data behind the encodings, as plain constants: nothing is built or relocated at start.
namespace CharacterTables {

// Every glyph name that stands for one character, ordered by character, the preferred name first.
constexpr int kGlyphCount = 4574;
extern const char kGlyphNames[];  // each ends with a zero byte
extern const std::uint16_t kGlyphNameOffsets[kGlyphCount];
extern const std::uint16_t kGlyphUnits[kGlyphCount];

// Characters and what to try where a font lacks them, in ascending order.
constexpr int kSubstituteCount = 365;
extern const std::uint16_t kSubstitutes[kSubstituteCount][2];

// The fixed single-byte sets by code: the glyph's place in the list and, where the set has its own, the character.
// 0 stands for none.
extern const std::uint16_t kStandardGlyphs[256];
extern const std::uint16_t kMacRomanGlyphs[256];
extern const std::uint16_t kWinAnsiGlyphs[256];
extern const std::uint16_t kPDFDocGlyphs[256];
extern const std::uint16_t kMacExpertGlyphs[256];
extern const std::uint16_t kSymbolGlyphs[256];
extern const std::uint16_t kZapfDingbatsGlyphs[256];
extern const std::uint16_t kMacRomanUnits[256];
extern const std::uint16_t kWinAnsiUnits[256];
extern const std::uint16_t kPDFDocUnits[256];

inline const char* GlyphName(int index) { return kGlyphNames + kGlyphNameOffsets[index]; }

}  // namespace CharacterTables
