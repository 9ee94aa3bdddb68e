/*
 * Takes embedded programs out of fonts, so that texts show with a font of the system.
 * ChangeTextBase keeps a plan for each font: where the codes mean the same without the program,
 * texts get a copy that is merely unembedded; where they may not, a replacer first tries to move
 * the text to the installed font. What comes of it picks one of the wordings in kUnembeddingWords.
 * InterpretRecord uses the same table to put readouts into old report entries.
 */
#include "PDFObjectActions/fixes/fonts/GOVUnEmbedFont.h"

#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/fonts/GFGlyphFinder.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/fonts/GOVLetterShapes.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"

namespace {

struct UnembeddingWords {
  std::int32_t id;
  GText done, notInstalled, unreliable, otherWidth, failed, readout;
};

// emulatable_ is the index, so the row with 1035 has to stay first, for false, and the one with
// 1037 second, for true. The flag picks the id and the wording; ChangeTextBase does the same work
// for both.
const UnembeddingWords kUnembeddingWords[] = {
    {1035,
     {4301060, "Unembedded font %[]FontName%"},
     {4301171, "Unembedded font %[]FontName% but found no matching system font"},
     {4301172, "Unembedded font %[]FontName% but the resulting encoding is not reliable"},
     {4301173, "Unembedded font %[]FontName% but the text width has changed"},
     {4301177, "Unembedding %[]FontName% failed: %ExtraInfo%"},
     {301060, "Unembedded font %1"}},
    {1037,
     {4301061, "Unembedded font %[]FontName% that can be emulated for viewing"},
     {4301174, "Unembedded font %[]FontName% that can be emulated for viewing, but found no matching system font"},
     {4301175,
      "Unembedded font %[]FontName% that can be emulated for viewing, but the resulting encoding is not reliable"},
     {4301176, "Unembedded font %[]FontName% that can be emulated for viewing, but the text width has changed"},
     {4301178, "Unembedding %[]FontName% that can be emulated for viewing failed: %ExtraInfo%"},
     {301061, "Unembedded font %1 that can be emulated for viewing"}}};

// The kind narrows the search to programs that can take the old one's place: a composite font over
// TrueType looks for kCIDFontType2, a simple one for kTrueType.
GOFontResourceKind GetKindToLookFor(const GOFontResource& font) {
  const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
  switch (GOVGetBaseFontKind(font)) {
    case GOFontResource::kType1:
      return isComposite ? GOFontResourceKind::kCIDFontType0 : GOFontResourceKind::kType1;
    case GOFontResource::kTrueType:
      return isComposite ? GOFontResourceKind::kCIDFontType2 : GOFontResourceKind::kTrueType;
    default:
      return GOFontResourceKind::kUndecided;
  }
}

// Names like "g17" mean nothing to other fonts.
bool HasGlyphNamesOfItsOwn(const GOFontResource& font) {
  if (!font.IsKind(GOObjectKind::kSimpleFontResource)) return false;
  const auto encoding = static_cast<const GOSimpleFontResource&>(font).GetSimpleEncoding();
  for (const auto& difference : encoding->GetDifferences()) {
    if (!difference.value.View().starts_with('.') &&  // ".notdef" and ".null" show nothing anywhere
        GFGetCharactersOfName(difference.value.View(), encoding->NamesDingbats()).IsEmpty())
      return true;
  }
  return false;
}

// Without a CMap and a table, the codes of a TrueType program are its own glyph numbers, whatever collection the font
// names.
bool HasGlyphNumbers(const GOFontResource& font) {
  if (font.GetFontKind() != GOFontResource::kType0 || GOVGetBaseFontKind(font) != GOFontResource::kTrueType)
    return false;
  const auto& composite = static_cast<const GOType0FontResource&>(font);
  std::string name;
  composite.GetCMap().GetCMapName(name);
  return GOIsIdentityCMapName(name) && !composite.GetCompositeEncoding()->IsIdentityCollection() &&
         !GOGetFontStream(composite.GetDescendantFont(), "CIDToGIDMap"_name).IsValid();
}

}  // namespace

GOVUnEmbedFont::GOVUnEmbedFont(bool emulatable)
    : GOVClass({.id = kUnembeddingWords[emulatable].id,
                .name = kName,
                .certify = GOVCertify::kFont | GOVCertify::kGeometry,
                .kinds = kGOVAllTexts}),
      emulatable_(emulatable) {
  Ready();
}

// A composite font needs a public collection, whose CIDs mean the same characters in other fonts.
// That is enough unless the program is TrueType; then the CMap must also be one that can be loaded
// by its name, and the codes must not be the program's own glyph numbers.
bool GOVUnEmbedFont::IsEncodingUnreliable(const GOFontResource& font) {
  if (font.GetFontKind() != GOFontResource::kType0)
    return GOVIsEncodedByProgram(font) || HasGlyphNamesOfItsOwn(font) || GOVDrawsOtherSigns(font);
  const auto encoding = static_cast<const GOType0FontResource&>(font).GetCompositeEncoding();
  if (!encoding->IsPublicCollection()) return true;
  if (GOVGetBaseFontKind(font) != GOFontResource::kTrueType) return false;
  if (HasGlyphNumbers(font)) return true;
  std::string name;
  encoding->GetCMap().GetCMapName(name);
  GFCMap predefined;
  return !GOObjectFactory::GetInstance()->LoadNamedCMap(GString::FromUTF8(name), predefined);
}

std::unique_ptr<GOVFontReplacer> GOVUnEmbedFont::MakeReplacer(const GOFontResource& font) const {
  const GString name = GOVGetProgramName(font);
  GFFont installed;
  // Glyph numbers without a ToUnicode map leave nothing to tell the characters by. A failing
  // replacer is returned, not null, because ChangeTextBase takes null to mean that the encoding is
  // reliable.
  if ((HasGlyphNumbers(font) && !font.GetEncoding()->HasToUnicodeCMap()) ||
      !GOObjectFactory::GetInstance()->FindFontByName(name, GetKindToLookFor(font), installed))
    return std::make_unique<GOVFailingFontReplacer>();
  return GOVFontReplacer::CreateForFontName(name, installed, false, GOVFontReplacer::kAnyEncoding, false,
                                            failIfUnsafe_);
}

const GSharedObject<GOFontResource>& GOVUnEmbedFont::GetUnembeddedFont(const GOFontResource& font, Plan& plan) {
  // Made at the first need, so a font whose texts were all replaced gets no copy. The plan takes
  // it after Unembed, so that a throw there leaves no half-made copy behind.
  if (!plan.copy) {
    const GSharedObject<GOFontResource> copy = GOVCopyFont(font);
    copy->Unembed();
    plan.copy = copy;
  }
  return plan.copy;
}

GOVEdit::Result GOVUnEmbedFont::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  // A Type 3 font draws its glyphs with content streams in its own dictionary, so there is no
  // program to take out.
  if (!font || font->GetFontKind() == GOFontResource::kType3 || !font->IsEmbedded()) return kUnchanged;
  Plan& plan = plans_->Get(*font, [&] {
    return Plan{GOVGetFontName(*font), IsEncodingUnreliable(*font) ? MakeReplacer(*font) : nullptr};
  });
  const UnembeddingWords& words = kUnembeddingWords[emulatable_];

  GString remark;
  const bool isReplaced = plan.replacer && plan.replacer->ReplaceFont(text, remark);
  const bool isUnsafe = plan.replacer && !isReplaced;
  const bool changesWidth = !remark.IsEmpty() && remark == GOTextBase::GetFontErrorText(GOTextBase::kWidthChanged);
  // The same remark counts in two ways: a text that was replaced with another width goes on and is
  // reported with otherWidth, while one that wasn't replaced because of its width is refused. Any
  // other refusal by the replacer stops the text just when failIfUnsafe_ is set; otherwise the
  // font is unembedded all the same and reported as unreliable.
  if (isUnsafe && (changesWidth || failIfUnsafe_)) {
    Failure(words.failed)
        .Value("ExtraInfo", (changesWidth ? kOtherWidth : kUnreliable).ToString())
        .Value("FontName", plan.name);
    return kUnchanged;
  }
  if (!isReplaced) text.SetFont(GetUnembeddedFont(*font, plan));
  // With the program gone, HasFont tells whether the system has a font to show the text with.
  const GText& done = text.GetFont()->HasFont() ? words.done : words.notInstalled;
  Finding(isUnsafe ? words.unreliable : changesWidth ? words.otherWidth : done).Value("FontName", plan.name);
  return kChanged;
}

bool GOVUnEmbedFont::InterpretRecord(GrReportDataV1& data) {
  GSet<GString> names;
  return GOVForEachOldEntry(data, GetVisitorID(), [&](GOVOldEntry& entry) {
    const GString name = GOVGetOldFontName(entry);
    // Many entries may name one font; its readout is put at the first of them.
    if (names.Add(name)) entry.AsFixed().PutAtObject(kUnembeddingWords[emulatable_].readout.Format(name), 1);
  });
}

const GOVRegistration<GOVUnEmbedFont> kRegisterUnEmbedFont([](auto add) {
  add(false);
  add(true);
});
