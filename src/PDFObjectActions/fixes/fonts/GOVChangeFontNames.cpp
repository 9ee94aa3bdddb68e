/*
 * Rewrites font names that are not UTF-8, directly in the dictionaries of the fonts. Embedded
 * fonts are done at the text that uses them, and marked ones again at the end of the document.
 * Fonts that are not embedded wait until then, because only after the last text is it known
 * whether a visible one shares their dictionary.
 */
#include "PDFObjectActions/fixes/fonts/GOVChangeFontNames.h"

#include "PDFObjectActions/checks/document/GOVCheckNameEncoding.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"

namespace {

bool WriteNamesInUTF8(const GADict& dict) {
  bool changed = false;
  for (const GInternedName& key : {"BaseFont"_name, "FontName"_name, "Name"_name}) {
    const GAObject name = dict.Get(key);
    if (!name.Is(kGAName)) continue;
    const GBuffer& bytes = GAName::FromObject(name).GetName().GetText();
    // A plain name such as Arial passes as it is. Names written below pass too, so a second call
    // changes nothing and later texts in the font report nothing.
    if (GOVCheckNameEncoding::IsUTF8(bytes)) continue;
    dict.Put(key, GAName(dict.GetDoc(), GBuffer::FromStdString(GODecodeFontName(bytes).ToUTF8())));
    changed = true;
  }
  return changed;
}

// In its place: the text keeps its font, and others that share the dictionary need the same.
bool WriteNamesInUTF8(const GOFontResource& font) {
  bool changed = WriteNamesInUTF8(font.GetDictionary());
  if (const auto* const composite = dynamic_cast<const GOType0FontResource*>(&font))
    changed |= WriteNamesInUTF8(composite->GetDescendantFont());
  const GAObject descriptor = font.GetFontDescriptor();
  // The old result comes last on purpose: put first, it would skip the descriptor whenever another
  // dictionary had changed.
  return (descriptor.Is(kGADict) && WriteNamesInUTF8(GADict::FromObject(descriptor))) || changed;
}

}  // namespace

GOVChangeFontNames::GOVChangeFontNames()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kFont,
                .kinds = kGOVAllTexts | GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangeFontNames::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  if (!font->IsEmbedded()) {
    if (GOVIsUnseenText(text)) {
      // Only a candidate so far, as a later text may still show the same dictionary.
      unseen_->emplace(font->GetCreationNumber(), font);
    } else {
      shown_->insert(font->GetDictionary());
    }
    return kUnchanged;
  }
  // A marked font gets its subset later, so its names are checked once more at the end, without a
  // second finding.
  if (font->IsMarked()) unfinished_->emplace(font->GetCreationNumber(), font);
  if (!WriteNamesInUTF8(*font)) return kUnchanged;
  Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}

GOVEdit::Result GOVChangeFontNames::ChangeEndVisitDocument(GODocument&) {
  for (const auto& [number, font] : *unfinished_) {
    Guard([&font = font] { WriteNamesInUTF8(*font); });
  }
  Result result = kUnchanged;
  for (const auto& [number, font] : *unseen_) {
    // On a Chinese system, viewers find a font that is not embedded by its old name.
    if (shown_->contains(font->GetDictionary()) || !WriteNamesInUTF8(*font)) continue;
    SeparateFinding().Value("FontName", GOVGetFontName(*font));
    result = kChanged;
  }
  return result;
}
