/*
 * Deletes CIDSet and CharSet from the descriptor of a text's embedded font, directly in the
 * document, and reports the font's name. The text itself isn't touched.
 */
#include "PDFObjectActions/fixes/fonts/GOVChangeRemoveGlyphSets.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/elements/GOTextBase.h"

namespace {

// In its place: no text looks different, and other fonts that share the descriptor need the list no more.
bool RemoveGlyphSets(const GOFontResource& font) {
  const GAObject entry = font.GetFontDescriptor();
  if (!entry.Is(kGADict)) return false;
  const GADict descriptor = GADict::FromObject(entry);
  // Either entry is enough. Later texts with the same descriptor find neither and come back
  // unchanged, so that the removal is reported once.
  if (!(descriptor.Contains("CIDSet"_name) || descriptor.Contains("CharSet"_name)) || !font.IsEmbedded()) return false;
  descriptor.Remove("CIDSet"_name);
  descriptor.Remove("CharSet"_name);
  return true;
}

}  // namespace

GOVChangeRemoveGlyphSets::GOVChangeRemoveGlyphSets()
    : GOVClass({.name = kName, .finding = kFinding, .certify = GOVCertify::kFont, .kinds = kGOVAllTexts}) {}

GOVEdit::Result GOVChangeRemoveGlyphSets::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font || !RemoveGlyphSets(*font)) return kUnchanged;
  Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}
