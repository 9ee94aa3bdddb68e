#include "PDFObjectActions/support/collectors/GOVCollectChars.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

GOVCollectChars::GOVCollectChars(GTable<GOCollectedText>& texts)
    : GOVCollector(GOVKinds::kAllContents), texts_(texts) {}

void GOVCollectChars::VisitText(GOText& text) {
  GOCollectedText collected{&text, text.GetFont().Get(), false, {}};
  const GMatrix toPage = text.GetMatrix().Then(GOContextStack::GetUserMatrix());
  for (GOTextIterator glyph(text); glyph.Next();) {
    GRect box = glyph.GetGlyphBox();
    box.Transform(glyph.GetFontMatrix()).Transform(glyph.GetGlyphMatrix()).Transform(toPage);
    collected.chars.Append({box, glyph.GetCharCode()});
  }
  texts_.Append(std::move(collected));
}
