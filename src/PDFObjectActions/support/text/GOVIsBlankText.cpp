/*
 * Tells whether a text shows nothing, from the meaning of its codes and, where the font brings its
 * own glyphs, also from the extent of what they draw. The test for unseen text adds the elements
 * that are painted invisibly.
 */
#include "PDFObjectActions/support/text/GOVIsBlankText.h"

#include <optional>

#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "PDFObjectLayer/elements/GOText.h"

bool GOVHasOnlyBlanks(const GOTextBase& text) {
  constexpr std::int32_t kBlank = 2;
  const GOFontResource& font = *text.GetFont();
  const bool hasGlyphs = font.GetFontKind() == GOFontResource::kType3 || font.IsEmbedded();
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  // This looks for one code that is not blank, so a text without codes passes.
  return !GOVAnyCode(text, [&](const GCharCode& code) {
    return hasGlyphs ? encoding->IsWhitespaceCode(code) != kBlank : !encoding->IsBlankInAnyFont(code);
  });
}

bool GOVIsBlankText(const GOElement& element) {
  constexpr double kNoise = 0.0001;
  const auto* const text = dynamic_cast<const GOText*>(&element);
  // The font has to be checked before GOVHasOnlyBlanks, which dereferences it.
  if (!text || !text->GetFont() || text->GetGlyphCount() == 0 || !GOVHasOnlyBlanks(*text)) return false;
  const GOFontResource& font = *text->GetFont();
  if (font.GetFontKind() != GOFontResource::kType3 && !font.IsEmbedded()) return true;
  const std::optional<GQuad> drawn = text->GetExtentQuad();
  // A code for white space may still draw something in such a font, so both sides of the extent
  // have to be almost 0.
  return drawn && drawn->GetBounds().GetWidth() < kNoise && drawn->GetBounds().GetHeight() < kNoise;
}

bool GOVIsUnseenText(GOTextBase& text) {
  auto* const element = dynamic_cast<GOElement*>(&text);
  return element && GOVIsUnseenText(*element);
}

bool GOVIsUnseenText(GOElement& element) {
  return element.IsKind(GOObjectKind::kText) && (GOVSelectInvisible::IsInvisible(element) || GOVIsBlankText(element));
}
