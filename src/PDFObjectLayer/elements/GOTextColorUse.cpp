/*
 * Tells which colours of a text show: the rendering mode decides for ordinary fonts, and for Type
 * 3 fonts also what the glyphs draw.
 */
#include "PDFObjectLayer/elements/GOTextColorUse.h"

#include <bitset>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"

namespace {

// Needs a Type 3 font, which the caller has checked. Codes are single bytes there, so 256 bits are
// enough to look at a repeated glyph once.
bool HasGlyphThatStrokes(const GOText& text) {
  auto& font = static_cast<GOType3FontResource&>(*text.GetFont());
  std::bitset<UINT8_MAX + 1> seen;
  try {
    for (std::int32_t i = 0; i < text.GetStringCount(); ++i) {
      for (const char byte : text.GetString(i)) {
        const auto code = static_cast<std::uint8_t>(byte);
        if (seen.test(code)) continue;
        seen.set(code);
        const GOType3GlyphContent* const glyph = font.GetGlyphContentForCode(code);
        if (glyph && glyph->UsesInheritedStroke()) return true;
      }
    }
  } catch (const GAbortException&) {
    // An abort must reach the caller and not pass for an unreadable glyph.
    throw;
  } catch (const GException&) {
    return true;
  }
  return false;
}

}  // namespace

bool GOShowsDrawings(const GOText& text) {
  return text.GetFont() && text.GetFont()->GetFontKind() == GOFontResource::kType3;
}
bool GOTakesFillColor(const GOText& text) { return text.IsFilled() || (text.IsStroked() && GOShowsDrawings(text)); }
bool GOTakesStrokeColor(const GOText& text) {
  // Reading the glyphs comes last, when the mode and the font leave the answer open.
  return text.IsStroked() || (text.IsFilled() && GOShowsDrawings(text) && HasGlyphThatStrokes(text));
}
