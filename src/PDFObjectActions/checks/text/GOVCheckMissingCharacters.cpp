/*
 * Asks first whether the font of a text can be read and then whether it has the glyphs for the
 * text's codes. A corrupt font ends the check before any code is judged. Otherwise Judge names the
 * finding for a code, and FindFault returns the one to report.
 */
#include "PDFObjectActions/checks/text/GOVCheckMissingCharacters.h"

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "FontLayer/encodings/GFEncoding.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectLayer/elements/GOElement.h"

GOVCheckMissingCharacters::GOVCheckMissingCharacters(bool checkRemovedBySubsetting, bool onlyToRender)
    : GOVClass({.id = 4324, .name = kName}),
      checkRemovedBySubsetting_(checkRemovedBySubsetting),
      onlyToRender_(onlyToRender) {
  Ready();
}

const GText* GOVCheckMissingCharacters::Judge(const GOFontResource& font, const GCharCode& code) const {
  // CheckFontOfText has already reported embedded fonts without a program, so those that return
  // here aren't embedded.
  if (!font.HasFont()) return nullptr;
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  const std::int32_t state = encoding->CheckGlyph(code);
  if (state == GFEncoding::kGlyphMissing) return &kMissing;
  if (state != GFEncoding::kGlyphPresent || !checkRemovedBySubsetting_) return nullptr;
  const GFGlyphRef glyph = encoding->GetGlyph(code);
  // Whitespace and glyph 0 may rightly have no outline. A space therefore passes, while a letter
  // with an empty outline is taken as removed.
  const bool mayBeEmpty = encoding->IsWhitespaceCode(code) != 0 || glyph == font.GetFontRef().GetGlyph(0);
  return !mayBeEmpty && glyph.GetOutline().IsEmpty() ? &kRemoved : nullptr;
}

void GOVCheckMissingCharacters::CheckFontOfText(GOTextBase& text, GOFontResource& font) {
  if (font.GetFontKind() == GOFontResource::kType3) return;
  if (corrupt_->Get(font, [&] { return font.IsEmbedded() && !font.HasFont(); })) return Report(kCorrupt, font);
  // A text that isn't a GOElement gives null and is checked even if onlyToRender_ is set.
  auto* const element = onlyToRender_ ? dynamic_cast<GOElement*>(&text) : nullptr;
  if (element && GOVSelectInvisible::IsInvisible(*element)) return;
  if (const GText* fault = faults_->FindFault(text, [&](const GCharCode& code) { return Judge(font, code); }))
    Report(*fault, font);
}

const GOVRegistration<GOVCheckMissingCharacters> kRegisterCheckMissingCharacters;
