/*
 * Works in two phases: while texts are visited it only collects fonts, and at the end of the
 * document it compares each one's glyph list with its glyphs. The collected fonts are shared
 * between the phases through `subsets_`.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckGlyphSet.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"

void GOVCheckGlyphSet::CheckFontOfText(GOTextBase& text, GOFontResource& font) {
  // Every font goes into `met`, even one that is not collected, so each is considered only at its
  // first text. Marked fonts are taken even if they are not subsets yet.
  if (subsets_->met.insert(font.GetCreationNumber()).second && (font.IsMarked() || font.IsSubset()))
    subsets_->fonts.Append(text.GetFont());
}

void GOVCheckGlyphSet::CheckCollectedFonts() {
  for (const GSharedObject<GOFontResource>& font : subsets_->fonts) {
    Guard([&] {
      GText fault;
      if (const auto* type1 = dynamic_cast<const GOType1FontResource*>(font.Get())) fault = CheckCharSet(*type1);
      if (font->GetFontKind() == GOFontResource::kType0) fault = CheckCIDSet(static_cast<GOType0FontResource&>(*font));
      // An empty message stands for no fault.
      if (fault) SeparateFinding(fault).Value("FontName", NameOf(*font));
    });
  }
}

GText GOVCheckGlyphSet::CheckCharSet(const GOType1FontResource& font) const {
  // A missing list is a fault only where lists are required; a list that is there is tested in
  // either case.
  if (!font.GetCharSet()) return mustHaveList_ ? kNoCharSet : GText();
  return GOVListsMissingGlyph(font) ? kWrongCharSet : GText();
}

GText GOVCheckGlyphSet::CheckCIDSet(const GOType0FontResource& font) const {
  if (!font.GetCIDSet()) return mustHaveList_ ? kNoCIDSet : GText();
  return GOVListsMissingGlyph(font) ? kWrongCIDSet : GText();
}

const GOVRegistration<GOVCheckGlyphSet> kRegisterCheckGlyphSet;
