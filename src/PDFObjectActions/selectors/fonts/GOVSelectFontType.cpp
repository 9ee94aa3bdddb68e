/*
 * Judges fonts by the kind in their dictionary, and composite ones also by the kind of their base
 * font; the narrower selectors add the name, the flags and the shapes of the letters.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/fonts/GOVLetterShapes.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"

GOVSelectFontType::GOVSelectFontType(Type type) : GOVClass({.id = 1238, .name = kName}), type_(type) { Ready(); }

bool GOVSelectFontType::IsOfType(const GOFontResource& font, Type type) {
  // The cast holds only as long as the first five types keep the numbers of FontKind.
  if (type < kCompositeType1) return static_cast<Type>(font.GetFontKind()) == type;
  return font.GetFontKind() == GOFontResource::kType0 &&
         GOVGetBaseFontKind(font) == (type == kCompositeType1 ? GOFontResource::kType1 : GOFontResource::kTrueType);
}

bool GOVSelectFontStandard14::Judge(const GOFontResource& font) const {
  return font.GetFontKind() == GOFontResource::kType1 && GOIsStandardFontName(GOVGetFontName(font));
}

bool GOVSelectFontCanBeEmulated::Judge(const GOFontResource& font) const {
  const GOFontResource::FontKind kind = font.GetFontKind();
  // The letters are compared last, once the kind and the flag already fit.
  return (kind == GOFontResource::kType1 || kind == GOFontResource::kTrueType) &&
         font.HasFlags(GOFontResource::kNonsymbolic) && !GOVDrawsOtherSigns(font);
}

const GOVRegistration<GOVSelectFontType> kRegisterSelectFontType;
const GOVRegistration<GOVSelectFontStandard14> kRegisterSelectFontStandard14;
const GOVRegistration<GOVSelectFontCanBeEmulated> kRegisterSelectFontCanBeEmulated;
