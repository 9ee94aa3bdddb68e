/*
 * Converts one value among its possible types and holds the text helpers that this needs. The
 * conversions build on each other: truth comes from the integer, the integer of anything but a
 * text from the double, and GString from the UTF-16 text. Texts are read as numbers by one parser,
 * which takes either the whole trimmed text or nothing. No conversion here reports a failure: what
 * can't be read counts as 0.
 */
#include "VariablesCoreLayer/values/GvValue.h"

#include <unicode/locid.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// Answers nothing for an empty text, for one with a rest behind the number, such as "12abc", and
// for a number outside the range of the type.
template <class Number>
std::optional<Number> ParseWholeText(std::u16string_view text) {
  text = GvTrim(text);
  // std::from_chars takes no leading plus, so one is dropped here. In "+-5" it stays, so that the
  // text is refused instead of read as -5.
  if (text.starts_with(u'+') && !text.starts_with(u"+-")) text.remove_prefix(1);
  // This must come before the narrowing to char below, which could turn a foreign letter into a
  // digit: U+0131 would become 0x31, the digit 1.
  if (std::ranges::any_of(text, [](char16_t unit) { return unit > 0x7F; })) return std::nullopt;
  const std::string bytes(text.begin(), text.end());
  Number number;
  const auto result = std::from_chars(bytes.data(), bytes.data() + bytes.size(), number);
  if (result.ec != std::errc() || result.ptr != bytes.data() + bytes.size()) return std::nullopt;
  return number;
}

// 32 characters hold the longest case: an int64 takes up to 20, a double of 15 digits with sign,
// point and exponent up to 22. The end that std::to_chars reports is used unchecked, so a longer
// format needs a larger buffer.
template <class... Arguments>
std::u16string PrintNumber(Arguments... arguments) {
  char text[32];
  return std::u16string(text, std::to_chars(text, text + sizeof text, arguments...).ptr);
}

}  // namespace

GvValue::GvValue(const GString& text) {
  const GBuffer units = text.ToUnicodeBuffer();
  std::u16string copy(static_cast<std::size_t>(units.GetUnitCount()), u'\0');
  if (!copy.empty()) std::memcpy(copy.data(), units.GetData(), copy.size() * sizeof(char16_t));
  value_ = std::move(copy);
}

// Numbers go through the rounding of ToInt: 0.4 is false, 0.5 is true, and -0.5 is false as it
// rounds up to 0. Texts are only compared with the list, so "0.0" is true.
bool GvValue::ToBool() const {
  if (!IsText()) return ToInt() != 0;
  const std::u16string text = GvToLower(GvTrim(std::get<kText>(value_)));
  constexpr std::u16string_view kFalse[] = {u"", u"0", u"false", u"no", u"n", u"off"};
  return std::ranges::count(kFalse, text) == 0;
}

// A double of 2.5 gives 3 and -2.5 gives -2, but the text "2.5" gives 0. Values outside the range
// stop at its ends, as 3e9 does at 2147483647. NaN is caught first, because casting it to an
// integer is undefined.
std::int32_t GvValue::ToInt() const {
  using Limits = std::numeric_limits<std::int32_t>;
  const double number = IsText()
                            ? static_cast<double>(ParseWholeText<std::int64_t>(std::get<kText>(value_)).value_or(0))
                            : std::floor(ToDouble() + 0.5);
  return std::isnan(number) ? 0 : static_cast<std::int32_t>(std::clamp<double>(number, Limits::min(), Limits::max()));
}

double GvValue::ToDouble() const {
  switch (GetType()) {
    case kNone:
      return 0;
    case kBool:
      return std::get<kBool>(value_);
    case kInt32:
      return std::get<kInt32>(value_);
    case kInt64:
      return static_cast<double>(std::get<kInt64>(value_));
    case kDouble:
      return std::get<kDouble>(value_);
    default:
      return GvParseNumber(std::get<kText>(value_)).value_or(0);
  }
}

// With 15 digits the noise of binary fractions disappears: 0.1 + 0.2 prints as "0.3". NaN is
// spelled out here so that its sign bit can't show.
std::u16string GvValue::ToText() const {
  constexpr int kDigits = 15;
  switch (GetType()) {
    case kNone:
      return {};
    case kBool:
      return std::get<kBool>(value_) ? u"true" : u"false";
    case kInt32:
      return PrintNumber(std::get<kInt32>(value_));
    case kInt64:
      return PrintNumber(std::get<kInt64>(value_));
    case kDouble:
      return std::isnan(ToDouble()) ? u"nan" : PrintNumber(ToDouble(), std::chars_format::general, kDigits);
    default:
      return std::get<kText>(value_);
  }
}

GString GvValue::ToString() const {
  const std::u16string text = ToText();
  if (text.empty()) return GString();
  // The length is in bytes, two for each UTF-16 unit.
  return GString::GStringFromDataEncoding(text.data(), static_cast<std::int32_t>(text.size() * sizeof(char16_t)),
                                          GUnicodeEncoding::GetInstance());
}

std::optional<double> GvParseNumber(std::u16string_view text) { return ParseWholeText<double>(text); }

// Covers tab to carriage return and Unicode's separators, among them the no-break space.
bool GvIsSpace(char16_t unit) { return (unit >= '\t' && unit <= '\r') || (U_GET_GC_MASK(unit) & U_GC_Z_MASK) != 0; }

// The result is a view into the caller's characters and must not outlive them. The same holds for
// GvTrimBack.
std::u16string_view GvTrimFront(std::u16string_view text) {
  while (!text.empty() && GvIsSpace(text.front())) text.remove_prefix(1);
  return text;
}

std::u16string_view GvTrimBack(std::u16string_view text) {
  while (!text.empty() && GvIsSpace(text.back())) text.remove_suffix(1);
  return text;
}

std::u16string GvToLower(std::u16string_view text) {
  icu::UnicodeString lower(text.data(), static_cast<std::int32_t>(text.size()));
  lower.toLower(icu::Locale::getRoot());
  return lower.isEmpty() ? std::u16string()
                         : std::u16string(lower.getBuffer(), static_cast<std::size_t>(lower.length()));
}
