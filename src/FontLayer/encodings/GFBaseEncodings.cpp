/*
 * Fills three built-in encodings from the character tables of the core layer and holds one
 * instance of each in a shared pointer of this file. The getters return plain pointers, which keep
 * nothing alive, so they serve only while the instance is held.
 */
#include "FontLayer/encodings/GFBaseEncodings.h"

#include "BasicFrameworkCoreLayer/text/CharacterTables.h"

namespace {

GSharedObject<const GFEncodingBaseSymbol> symbol;
GSharedObject<const GFEncodingBaseZapfDingbats> zapfDingbats;
GSharedObject<const GSimpleEncoding> macRomanTT;

}  // namespace

GFEncodingBaseSymbol::GFEncodingBaseSymbol() : GSimpleEncoding(GBuffer::FromLiteral("SymbolEncoding")) {
  SetCodes(CharacterTables::kSymbolGlyphs, nullptr);
}

const GFEncodingBaseSymbol* GFEncodingBaseSymbol::GetInstance() { return symbol.Get(); }
void GFEncodingBaseSymbol::SetInstance(const GFEncodingBaseSymbol* encoding) {
  symbol = GSharedObject<const GFEncodingBaseSymbol>(encoding);
}

GFEncodingBaseZapfDingbats::GFEncodingBaseZapfDingbats()
    : GSimpleEncoding(GBuffer::FromLiteral("ZapfDingbatsEncoding")) {
  SetCodes(CharacterTables::kZapfDingbatsGlyphs, nullptr);
}

const GFEncodingBaseZapfDingbats* GFEncodingBaseZapfDingbats::GetInstance() { return zapfDingbats.Get(); }
void GFEncodingBaseZapfDingbats::SetInstance(const GFEncodingBaseZapfDingbats* encoding) {
  zapfDingbats = GSharedObject<const GFEncodingBaseZapfDingbats>(encoding);
}

// Fills a local object and publishes it at the end, so the getter does not show a half-filled
// encoding.
void GFCreateMacRomanEncodingTT() {
  constexpr int kEuro = 219;
  const auto encoding = GMakeShared<GSimpleEncoding>(GBuffer::FromLiteral("MacRomanEncodingTT"));
  for (int code = 0; code < 256; ++code) {
    const std::uint8_t byte = static_cast<std::uint8_t>(code);
    // Skips the tables for this code; their entry would otherwise overwrite the Euro sign.
    if (code == kEuro) {
      encoding->SetGlyphNameAndUnicode(byte, GBuffer::FromLiteral("Euro"), 0x20AC);
      continue;
    }
    // A zero in either table means that it has nothing for the code. Name and character are set
    // independently, so a code may get just one of them.
    if (const int glyph = CharacterTables::kMacRomanGlyphs[code]) {
      encoding->SetGlyphName(byte, GBuffer::FromLiteral(CharacterTables::GlyphName(glyph)));
    }
    if (const std::uint16_t unit = CharacterTables::kMacRomanUnits[code]) encoding->SetUnicode(byte, unit);
  }
  macRomanTT = encoding;
}

const GSimpleEncoding* GFGetMacRomanEncodingTT() { return macRomanTT.Get(); }
void GFReleaseMacRomanEncodingTT() { macRomanTT.Reset(); }
