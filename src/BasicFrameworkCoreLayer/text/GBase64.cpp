#include "BasicFrameworkCoreLayer/text/GBase64.h"

#include <array>
#include <cstdint>

namespace {

constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
enum : std::uint8_t { kSpace = 64, kPadding, kNoDigit };

constexpr std::array<std::uint8_t, 256> MakeValues() {
  std::array<std::uint8_t, 256> values{};
  values.fill(kNoDigit);
  for (std::size_t i = 0; i < kDigits.size(); ++i) values[static_cast<std::uint8_t>(kDigits[i])] = i;
  for (const char space : std::string_view(" \t\r\n")) values[static_cast<std::uint8_t>(space)] = kSpace;
  values['='] = kPadding;
  return values;
}
constexpr auto kValues = MakeValues();

}  // namespace

std::string GEncodeBase64(std::string_view bytes, std::size_t lineLength) {
  const std::size_t bytesInLine = lineLength / 4 * 3;
  std::string text;
  text.reserve(bytes.size() / 3 * 4 + 4 + (bytesInLine ? bytes.size() / bytesInLine : 0));
  for (std::size_t at = 0; at < bytes.size(); at += 3) {
    if (bytesInLine && at > 0 && at % bytesInLine == 0) text += '\n';
    const std::size_t count = std::min<std::size_t>(3, bytes.size() - at);
    std::uint32_t group = 0;
    for (std::size_t i = 0; i < 3; ++i) group = group << 8 | (i < count ? static_cast<std::uint8_t>(bytes[at + i]) : 0);
    for (std::size_t i = 0; i < 4; ++i) text += i <= count ? kDigits[group >> (18 - 6 * i) & 63] : '=';
  }
  return text;
}

bool GDecodeBase64(std::string_view text, std::string& bytes) {
  bytes.clear();
  bytes.reserve(text.size() / 4 * 3 + 3);
  std::uint32_t group = 0;
  std::int32_t bits = 0;
  bool isPadded = false;
  for (const char character : text) {
    const std::uint8_t value = kValues[static_cast<std::uint8_t>(character)];
    if (value == kSpace) continue;
    if (value == kPadding) {
      isPadded = true;
      continue;
    }
    if (value == kNoDigit || isPadded) {
      bytes.clear();
      return false;
    }
    group = group << 6 | value;
    if ((bits += 6) >= 8) bytes += static_cast<char>(group >> (bits -= 8));
  }
  if (bits != 6) return true;
  bytes.clear();
  return false;
}
