/*
 * Turns each visited text into a record with its matrix to the page, the box around its characters
 * and their least size, but not the characters themselves. ReadChars walks the same glyphs again
 * with the stored matrix, so its boxes agree with those measured here. It also returns characters
 * without an area, which the measuring skips.
 */
#include "PDFObjectActions/support/collectors/GOVCollectChars.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

// Without an area where the font doesn't state one.
GRect GetBoxOnPage(const GOTextIterator& glyph, const GMatrix& toPage) {
  GRect box = glyph.GetGlyphBox().value_or(GRect());
  return box.Transform(glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()).Then(toPage));
}

}  // namespace

GOVCollectChars::GOVCollectChars(GTable<GOCollectedText>& texts)
    : GOVCollector(GOVKinds::kAllContents), texts_(texts) {}

void GOVCollectChars::VisitText(GOText& text) {
  GOCollectedText collected{&text, text.GetFont().Get(), text.GetMatrix().Then(GOContextStack::GetUserMatrix()), {}};
  for (GOTextIterator glyph(text); glyph.Next();) {
    const GRect box = GetBoxOnPage(glyph, collected.toPage);
    if (!GOCollectedChar::HasArea(box)) continue;
    const GSize size{box.GetWidth(), box.GetHeight()};
    GSize& smallest = collected.smallest;
    // Width and height are taken apart, so 5 x 10 and 8 x 2 give 5 x 2. The box is empty only
    // before the first character that counts.
    smallest = collected.box.IsEmpty()
                   ? size
                   : GSize{std::min(smallest.width, size.width), std::min(smallest.height, size.height)};
    collected.box.AddRect(box);
  }
  texts_.Append(collected);
}

GTable<GOCollectedChar> GOCollectedText::ReadChars() const {
  GTable<GOCollectedChar> chars;
  for (GOTextIterator glyph(*text); glyph.Next();) chars.Append({GetBoxOnPage(glyph, toPage), glyph.GetCharCode()});
  return chars;
}
