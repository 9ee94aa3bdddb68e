#include "PDFObjectActions/support/text/GOVIsBlankText.h"

#include <optional>
#include <string>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectLayer/elements/GOText.h"

bool GOVIsBlankText(const GOElement& element) {
  constexpr const char* kBlanks = " \t\u00A0";  // Qt calls the glyph of a blank a tab
  constexpr double kNoise = 0.0001;
  const auto* const text = dynamic_cast<const GOText*>(&element);
  GString characters;
  if (!text || !text->GetUnicodeText(characters)) return false;
  const std::string utf8 = characters.ToUTF8();
  if (utf8.empty() || utf8.find_first_not_of(kBlanks) != std::string::npos) return false;
  const std::optional<GQuad> drawn = text->GetExtentQuad();
  return drawn && drawn->GetBounds().GetWidth() < kNoise && drawn->GetBounds().GetHeight() < kNoise;
}

bool GOVIsUnseenText(GOTextBase& text) {
  auto* const element = dynamic_cast<GOElement*>(&text);
  return element && (GOVSelectInvisible::IsInvisible(*element) || GOVIsBlankText(*element));
}
