/*
 * Replaces what other encodings or XML can't hold with U+FFFD. GMakeWhole works in place on UTF-16
 * units, GToXMLText on UTF-8 bytes, copying the good stretches between replacements.
 */
#include "BasicFrameworkCoreLayer/text/GXMLText.h"

#include <unicode/utf8.h>

#include <cstdint>
#include <utility>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// U8_NEXT gives a negative value for malformed bytes, which fails here like a forbidden control
// character.
bool IsXMLCharacter(UChar32 c) { return c >= ' ' ? c != 0xFFFE && c != 0xFFFF : c == '\t' || c == '\n' || c == '\r'; }

}  // namespace

GString GMakeWhole(const GString& text) {
  GBuffer units = text.ToUnicodeBuffer();
  const std::int32_t count = units.GetUnitCount();
  std::uint16_t* const unit = reinterpret_cast<std::uint16_t*>(units.GetWritable());
  const auto isHalf = [&](std::int32_t i, std::uint16_t kind) { return i < count && (unit[i] & 0xFC00) == kind; };
  for (std::int32_t i = 0; i < count; ++i) {
    if (isHalf(i, 0xD800) && isHalf(i + 1, 0xDC00)) {
      // A complete pair stays; skipping its second half keeps that from being taken for a lone
      // one.
      ++i;
    } else if (isHalf(i, 0xD800) || isHalf(i, 0xDC00)) {
      unit[i] = 0xFFFD;
    }
  }
  return GString(std::move(units), GUnicodeEncoding::GetInstance());
}

std::string GToXMLText(std::string_view text) {
  const auto* data = reinterpret_cast<const std::uint8_t*>(text.data());
  const auto length = static_cast<std::int32_t>(text.size());
  std::string result;
  std::int32_t copied = 0;
  for (std::int32_t next = 0; next < length;) {
    const std::int32_t start = next;
    UChar32 character;
    U8_NEXT(data, next, length, character);
    if (IsXMLCharacter(character)) continue;
    // For "a", byte 1, "b" this appends "a" and U+FFFD, then copied is 2 and the last append adds
    // "b".
    result.append(text, copied, start - copied).append("\uFFFD");
    copied = next;
  }
  return result.append(text, copied);
}
