#include "PDFObjectActions/support/annotations/GOVFieldFormat.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr std::string_view kFormatNumber = "AFNumber_Format", kFormatPercent = "AFPercent_Format";

struct Separators {
  std::string_view group, point;
};
constexpr Separators kSeparators[] = {{",", "."}, {"", "."}, {".", ","}, {"", ","}, {"'", "."}};

enum NegativeStyle { kMinus, kRed, kParentheses, kRedParentheses };

std::string ReadEscape(std::string_view digits) {
  std::uint16_t unit = 0;
  const char* const end = digits.data() + digits.size();
  if (digits.size() != 4 || std::from_chars(digits.data(), end, unit, 16).ptr != end) return {};
  return GString::GStringFromDataEncoding(&unit, sizeof unit, GUnicodeEncoding::GetInstance()).ToUTF8();
}

// Of a script that is one call with literals only; texts come without their quotes.
bool ReadCall(std::string_view script, std::string_view function, std::vector<std::string>& arguments) {
  constexpr std::string_view kBlanks = " \t\r\n;";
  while (!script.empty() && kBlanks.find(script.front()) != script.npos) script.remove_prefix(1);
  while (!script.empty() && kBlanks.find(script.back()) != script.npos) script.remove_suffix(1);
  if (!script.starts_with(function)) return false;
  script.remove_prefix(function.size());
  if (script.size() < 2 || script.front() != '(' || script.back() != ')') return false;
  script = script.substr(1, script.size() - 2);
  arguments.assign(1, "");
  char quote = 0;
  for (std::size_t i = 0; i < script.size(); ++i) {
    const char byte = script[i];
    if (quote != 0 && byte == '\\') {
      const std::string character =
          script.substr(i + 1).starts_with('u') ? ReadEscape(script.substr(i + 2, 4)) : std::string();
      if (character.empty()) return false;
      arguments.back() += character;
      i += 5;
    } else if (byte == quote) {
      quote = 0;
    } else if (quote != 0) {
      arguments.back() += byte;
    } else if (byte == '"' || byte == '\'') {
      quote = byte;
    } else if (byte == ',') {
      arguments.emplace_back();
    } else if (byte == '(' || byte == ')') {
      return false;
    } else if (kBlanks.find(byte) == kBlanks.npos) {
      arguments.back() += byte;
    }
  }
  return quote == 0;
}

// People write either sign before the decimals.
bool ReadNumber(std::string text, double& number) {
  std::ranges::replace(text, ',', '.');
  const char* const end = text.data() + text.size();
  return std::from_chars(text.data(), end, number).ptr == end && !text.empty() && std::isfinite(number);
}

bool ReadIndex(const std::string& text, std::int32_t count, std::int32_t& index) {
  const char* const end = text.data() + text.size();
  return std::from_chars(text.data(), end, index).ptr == end && !text.empty() && index >= 0 && index < count;
}

std::string WriteNumber(double number, std::int32_t decimals, const Separators& separators) {
  std::array<char, 512> digits;
  const auto end = std::to_chars(digits.begin(), digits.end(), number, std::chars_format::fixed, decimals).ptr;
  std::string text(digits.begin(), end);
  const std::size_t point = std::min(text.find('.'), text.size());
  if (point < text.size()) text.replace(point, 1, separators.point);
  for (std::size_t at = point; at > 3;) text.insert(at -= 3, separators.group);
  return text;
}

}  // namespace

std::optional<GOVShownValue> GOVFormatFieldValue(const GString& script, const GString& value) {
  constexpr std::int32_t kMaxDecimals = 20;
  const std::string call = script.ToUTF8();
  std::vector<std::string> arguments;
  const bool isPercent = ReadCall(call, kFormatPercent, arguments);
  if (!isPercent && !ReadCall(call, kFormatNumber, arguments)) return {};
  if (value.IsEmpty()) return GOVShownValue();

  arguments.resize(6);
  double number = 0;
  std::int32_t decimals = 0, separators = 0, negative = kMinus;
  if (!ReadNumber(value.ToUTF8(), number) || !ReadIndex(arguments[0], kMaxDecimals, decimals) ||
      !ReadIndex(arguments[1], std::size(kSeparators), separators) ||
      (!isPercent && !ReadIndex(arguments[2], kRedParentheses + 1, negative))) {
    return {};
  }
  if (isPercent) number *= 100;
  const std::string& sign = isPercent ? "%" : arguments[4];
  const bool isSignFirst = arguments[isPercent ? 2 : 5] == "true";
  std::string text = WriteNumber(std::abs(number), decimals, kSeparators[separators]);
  text = isSignFirst ? sign + text : text + sign;
  if (number >= 0) return GOVShownValue{GString::FromUTF8(text)};
  if (negative == kMinus) text = "-" + text;
  if (negative == kParentheses || negative == kRedParentheses) text = "(" + text + ")";
  return GOVShownValue{GString::FromUTF8(text), negative == kRed || negative == kRedParentheses};
}
