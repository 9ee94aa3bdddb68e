#include "PDFObjectToolsLayer/colour/GOTextPaint.h"

#include <bitset>
#include <cstdint>
#include <tuple>

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"

GOTextPaint::GOTextPaint(const GOText& text) : isFilled(text.IsFilled()), isStroked(text.IsStroked()) {
  GOFontResource* const resource = text.GetFont().Get();
  if (!resource || !resource->IsKind(GOObjectKind::kType3FontResource) || (!isFilled && !isStroked)) return;
  // One visitor after the other asks about the same text.
  static std::tuple<std::uint32_t, std::uint32_t, bool, bool> lastText;
  static bool lastFilled, lastStroked;
  const std::tuple asked(text.GetCreationNumber(), resource->GetCreationNumber(), isFilled, isStroked);
  if (asked != lastText) {
    Look(text, static_cast<GOType3FontResource&>(*resource));
    lastText = asked, lastFilled = isFilled, lastStroked = isStroked;
  }
  isFilled = lastFilled, isStroked = lastStroked;
}

void GOTextPaint::Look(const GOText& text, GOType3FontResource& font) {
  isFilled = isStroked = false;
  std::bitset<256> seen;
  for (GOTextIterator next(text); next.Next() && !(isFilled && isStroked);) {
    const std::uint8_t code = next.GetCharCode().Data()[0];
    if (seen.test(code)) continue;
    seen.set(code);
    const GOType3GlyphContent* const glyph = font.GetGlyphContentForCode(code);
    if (!glyph) continue;
    isFilled |= glyph->IsShapeOnly() || glyph->UsesInheritedFill();
    isStroked |= !glyph->IsShapeOnly() && glyph->UsesInheritedStroke();
  }
}
