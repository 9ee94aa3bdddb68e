/*
 * Reports a text if one of its codes leads to the .notdef glyph in a kind of font that was chosen.
 * For a code IsExamined looks at the settings first, and ShowsNotdef asks the encoding only if
 * they include the font. One finding covers the text, however many codes fail.
 */
#include "PDFObjectActions/checks/text/GOVCheckInvalidCharacters.h"

#include "FontLayer/encodings/GFEncodingSimple.h"

GOVCheckInvalidCharacters::GOVCheckInvalidCharacters(bool type1, bool compositeType1, bool trueType,
                                                     bool compositeTrueType)
    : GOVClass({.id = 4407, .name = kName, .finding = kFinding}),
      type1_(type1),
      compositeType1_(compositeType1),
      trueType_(trueType),
      compositeTrueType_(compositeTrueType) {
  Ready();
}

bool GOVCheckInvalidCharacters::ShowsNotdef(const GOFontResource& font, const GCharCode& code) {
  const GOFontResource::FontKind kind = font.GetFontKind();
  if (kind != GOFontResource::kType1 && kind != GOFontResource::kTrueType && kind != GOFontResource::kType0)
    return false;
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  if (encoding->CheckGlyph(code) != GFEncoding::kGlyphPresent) return false;
  // Type 1 glyphs are told apart by name, and only a name from the encoding's differences counts.
  // The codes have one byte here, so the first is the whole code.
  if (kind == GOFontResource::kType1) {
    GBuffer name;
    return static_cast<const GFEncodingSimple&>(*encoding).GetDifferenceGlyphName(code.Data()[0], name) &&
           name == ".notdef";
  }
  std::int32_t glyph;
  // Glyph 0 is .notdef in these fonts. The variable has no value until GetGlyphID succeeds, so the
  // order of the two tests matters.
  return encoding->GetGlyphID(code, glyph) && glyph == 0;
}

bool GOVCheckInvalidCharacters::IsExamined(const GOFontResource& font) const {
  const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
  // A composite font goes by the font beneath it: Type 0 over TrueType follows compositeTrueType_,
  // not trueType_.
  switch (GOVGetBaseFontKind(font)) {
    case GOFontResource::kType1:
      return isComposite ? compositeType1_ : type1_;
    case GOFontResource::kTrueType:
      return isComposite ? compositeTrueType_ : trueType_;
    default:
      return false;
  }
}

void GOVCheckInvalidCharacters::CheckFontOfText(GOTextBase& text, GOFontResource& font) {
  if (invalid_->FindFault(text, [&](const GCharCode& code) { return IsExamined(font) && ShowsNotdef(font, code); }))
    LogInstance();
}

const GOVRegistration<GOVCheckInvalidCharacters> kRegisterCheckInvalidCharacters;
