/*
 * Holds the fields of the embedding selectors and the judgement on whether an embedded font is
 * whole or a subset as demanded.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"

GOVSelectFontEmbedded::GOVSelectFontEmbedded(bool embedded) : GOVClass({.id = 1234}), embedded_(embedded) { Ready(); }

void GOVSelectFontEmbedded::Fields(GOVFields& f) {
  f("MustBeEmbedded", 1, embedded_, 2, true);
  if (f.IsWriting()) f(1, embedded_);  // in every version
}

bool GOVSelectFontComplSubset::Judge(const GOFontResource& font) const {
  // Type 3 fonts and those not embedded are left alone in both settings. If a subset is demanded,
  // an embedded font that is neither a subset nor marked gives false != true and is selected.
  return font.GetFontKind() != GOFontResource::kType3 && font.IsEmbedded() &&
         (font.IsSubset() || font.IsMarked()) != mustBeSubsetted_;
}

GOVSelectOpenTypeEmbedded::GOVSelectOpenTypeEmbedded(bool openType)
    : GOVClass({.id = 3302, .name = kName}), openType_(openType) {
  Ready();
}

const GOVRegistration<GOVSelectFontEmbedded> kRegisterSelectFontEmbedded;
const GOVRegistration<GOVSelectFontSubsetted> kRegisterSelectFontSubsetted;
const GOVRegistration<GOVSelectFontComplSubset> kRegisterSelectFontComplSubset;
const GOVRegistration<GOVSelectOpenTypeEmbedded> kRegisterSelectOpenTypeEmbedded;
