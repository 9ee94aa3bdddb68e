/*
 * Tests the codes of a text for wrong widths, but not in vertical fonts or where a substitute is
 * in use, since its glyphs tell nothing about the widths in the dictionary.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectFontWidths.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"

bool GOVSelectFontWidths::SelectTextBase(GOTextBase& text) {
  const GOFontResource* font = text.GetFont().Get();
  return font && wrong_->FindFault(text, [font](const GCharCode& code) {
    return !font->IsVertical() && font->HasFont() && font->GetFontSourceKind() != GOFontResource::kSourceSubstitute &&
           GOVHasWrongWidth(*font, code);
  });
}

const GOVRegistration<GOVSelectFontWidths> kRegisterSelectFontWidths;
