/*
 * Tells whether a text really paints with its fill and stroke colours. For most fonts the flags of
 * the text are the answer. Type 3 glyphs bring their own drawing operations, so the glyphs in use
 * are searched for marks in inherited colours, and the last such answer is kept in statics that
 * all instances share.
 */
#include "PDFObjectToolsLayer/colour/GOTextPaint.h"

#include <bitset>
#include <cstdint>
#include <tuple>

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"

namespace {

// Forms are read later than the glyph that draws them, so it can't know what they do.
bool FormsUseInherited(GOType3GlyphContent& glyph, bool isFill) {
  for (std::int32_t i = 0; i < glyph.GetObjectCount(); ++i) {
    if (!glyph.GetObjectAt(i).IsKind(GOObjectKind::kForm)) continue;
    auto& form = static_cast<GOForm&>(glyph.GetObjectAt(i));
    const GOGraphicsState state = form.GetInitialGraphicsState();
    // A form that starts with a colour set inside the glyph doesn't show the text's colour, so it
    // need not be read.
    if (!(isFill ? glyph.InheritsFill(state.GetFillColor()) : glyph.InheritsStroke(state.GetStrokeColor()))) continue;
    form.ReadContent();
    if (isFill ? form.UsesInheritedFill() : form.UsesInheritedStroke()) return true;
  }
  return false;
}

}  // namespace

GOTextPaint::GOTextPaint(const GOText& text) : isFilled(text.IsFilled()), isStroked(text.IsStroked()) {
  GOFontResource* const resource = text.GetFont().Get();
  if (!resource || !resource->IsKind(GOObjectKind::kType3FontResource) || (!isFilled && !isStroked)) return;
  // One visitor after the other asks about the same text.
  static std::tuple<std::uint32_t, std::uint32_t, bool, bool> lastText;
  static bool lastFilled, lastStroked;
  const std::tuple asked(text.GetCreationNumber(), resource->GetCreationNumber(), isFilled, isStroked);
  if (asked != lastText) {
    Look(text, static_cast<GOType3FontResource&>(*resource));
    // The key is stored after Look has returned, so an exception leaves the old key with its old
    // answer.
    lastText = asked, lastFilled = isFilled, lastStroked = isStroked;
  }
  isFilled = lastFilled, isStroked = lastStroked;
}

void GOTextPaint::Look(const GOText& text, GOType3FontResource& font) {
  // The flags start anew, so text that is only stroked can come out as filled if its glyphs fill.
  isFilled = isStroked = false;
  std::bitset<256> seen;
  for (GOTextIterator next(text); next.Next() && !(isFilled && isStroked);) {
    // Type 3 fonts have codes of one byte, so 256 bits cover them.
    const std::uint8_t code = next.GetCharCode().Data()[0];
    if (seen.test(code)) continue;
    seen.set(code);
    GOType3GlyphContent* const glyph = font.GetGlyphContentForCode(code);
    if (!glyph) continue;
    // A glyph that is only a shape is painted in the fill colour, even where it strokes its lines.
    isFilled |= glyph->IsShapeOnly() || glyph->UsesInheritedFill() || FormsUseInherited(*glyph, true);
    isStroked |= !glyph->IsShapeOnly() && (glyph->UsesInheritedStroke() || FormsUseInherited(*glyph, false));
  }
}
