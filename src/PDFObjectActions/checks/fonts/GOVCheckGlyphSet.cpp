#include "PDFObjectActions/checks/fonts/GOVCheckGlyphSet.h"

#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"

void GOVCheckGlyphSet::CheckFontOfText(GOTextBase& text, GOFontResource& font) {
  if (subsets_->met.insert(font.GetCreationNumber()).second && (font.IsMarked() || font.IsSubset()))
    subsets_->fonts.Append(text.GetFont());
}

void GOVCheckGlyphSet::CheckCollectedFonts() {
  for (const GSharedObject<GOFontResource>& font : subsets_->fonts) {
    Guard([&] {
      GText fault;
      if (const auto* type1 = dynamic_cast<const GOType1FontResource*>(font.Get())) fault = CheckCharSet(*type1);
      if (font->GetFontKind() == GOFontResource::kType0) fault = CheckCIDSet(static_cast<GOType0FontResource&>(*font));
      if (fault) SeparateFinding(fault).Value("FontName", NameOf(*font));
    });
  }
}

GText GOVCheckGlyphSet::CheckCharSet(const GOType1FontResource& font) const {
  const auto names = font.GetCharSet();
  if (!names) return mustHaveList_ ? kNoCharSet : GText();
  const std::int32_t mode = font.GetSimpleEncoding()->GetGlyphLookupMode();
  for (const GBuffer& name : *names) {
    if (std::int32_t glyph; !font.GetFontRef().GetGlyphIDByName(name, mode, glyph)) return kWrongCharSet;
  }
  return {};
}

GText GOVCheckGlyphSet::CheckCIDSet(const GOType0FontResource& font) const {
  const auto cids = font.GetCIDSet();
  if (!cids) return mustHaveList_ ? kNoCIDSet : GText();
  const GFFont program = font.GetFontRef();
  const auto encoding = font.GetCompositeEncoding();
  for (const std::int32_t cid : *cids) {
    std::int32_t glyph = 0;
    if (cid != 0 && !encoding->GetGlyphIDForCID(cid, glyph)) return kWrongCIDSet;
    if (glyph != 0 && program.GetGlyph(glyph) == program.GetGlyph(0)) return kWrongCIDSet;  // it does not load
  }
  return {};
}

const GOVRegistration<GOVCheckGlyphSet> kRegisterCheckGlyphSet;
