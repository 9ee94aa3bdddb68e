#include "PDFObjectActions/support/text/GOVIsBlankText.h"

#include <optional>

#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "PDFObjectLayer/elements/GOText.h"

bool GOVIsBlankText(const GOElement& element) {
  constexpr double kNoise = 0.0001;
  constexpr std::int32_t kBlank = 2;
  const auto* const text = dynamic_cast<const GOText*>(&element);
  if (!text || !text->GetFont() || text->GetGlyphCount() == 0) return false;
  const GSharedObject<GFEncoding> encoding = text->GetFont()->GetEncoding();
  if (GOVAnyCode(*text, [&](const GCharCode& code) { return encoding->IsWhitespaceCode(code) != kBlank; }))
    return false;
  const std::optional<GQuad> drawn = text->GetExtentQuad();
  return drawn && drawn->GetBounds().GetWidth() < kNoise && drawn->GetBounds().GetHeight() < kNoise;
}

bool GOVIsUnseenText(GOTextBase& text) {
  auto* const element = dynamic_cast<GOElement*>(&text);
  return element && GOVIsUnseenText(*element);
}

bool GOVIsUnseenText(GOElement& element) {
  return element.IsKind(GOObjectKind::kText) && (GOVSelectInvisible::IsInvisible(element) || GOVIsBlankText(element));
}
