#include "PDFObjectActions/fixes/fonts/GOVChangeFontWidths.h"

#include <vector>

#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"

GOVChangeFontWidths::GOVChangeFontWidths()
    : GOVClass({.id = 4508,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kFont | GOVCertify::kGeometry,
                .kinds = kGOVAllTexts}) {}

bool GOVChangeFontWidths::HasWrongWidths(const GOFontResource& font) {
  if (!font.IsEmbedded() || font.IsVertical() || !font.HasFont()) return false;
  if (font.GetFontKind() == GOFontResource::kType0) {
    for (GFCMapCIDIterator i(static_cast<const GOType0FontResource&>(font).GetCMap()); i.Next();) {
      if (GOVHasWrongWidth(font, i.GetCode())) return true;
    }
  } else {
    for (int code = 0; code <= UINT8_MAX; ++code) {
      if (GOVHasWrongWidth(font, GCharCode(static_cast<std::uint8_t>(code)))) return true;
    }
  }
  return false;
}

GSharedObject<GOFontResource> GOVChangeFontWidths::Correct(const GOFontResource& font) {
  if (!HasWrongWidths(font)) return {};
  if (font.IsMarked()) {
    Failure(kBeingSubset);
    return {};
  }
  const GSharedObject<GOFontResource> copy = GOVCopyFont(font);
  if (const auto* composite = dynamic_cast<const GOType0FontResource*>(copy.Get())) {
    GOWriteCIDWidths(composite->GetDescendantFont(), *composite->GetCompositeEncoding());
  } else {
    GOWriteSimpleWidths(copy->GetDictionary(), *static_cast<const GOSimpleFontResource&>(*copy).GetSimpleEncoding());
  }
  copy->ResetCaches();
  return copy;
}

GOVEdit::Result GOVChangeFontWidths::ChangeTextBase(GOTextBase& text) {
  struct Growth {
    std::int32_t string, end;
    double amount;
  };
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  const GSharedObject<GOFontResource> corrected = corrected_->Get(*font, [&] { return Correct(*font); });
  if (!corrected) return kUnchanged;

  std::vector<Growth> growths;
  for (GOTextIterator glyph(text); glyph.Next();) {
    const GCharCode& code = glyph.GetCharCode();
    const double amount = corrected->GetDisplacement(code).x - font->GetDisplacement(code).x;
    if (!GDoubleEqual(amount, 0))
      growths.push_back({glyph.GetStringIndex(), glyph.GetByteOffset() + code.GetLength(), amount});
  }
  // From the end, since each may cut its string in two.
  for (auto i = growths.rbegin(); i != growths.rend(); ++i) text.InsertAdjustmentAt(i->string, i->end, i->amount);
  text.SetFont(corrected);
  return Changed();
}

const GOVRegistration<GOVChangeFontWidths> kRegisterChangeFontWidths;
