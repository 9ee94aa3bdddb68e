// The number functions of GBuffer. None of them follows the host's locale.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <limits>
#include <string>

#include <locale.h>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"

namespace {

// Indexed by the number of fraction digits, which therefore has to lie between 0 and 16.
constexpr double kPowersOfTen[] = {1e0, 1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7, 1e8,
                                   1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15, 1e16};

locale_t PlainLocale() {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  return plain;
}

// Turns an infinity into the largest finite double of the same sign; a NaN passes unchanged.
double WithoutInfinity(double value) {
  constexpr double kLargest = std::numeric_limits<double>::max();
  return std::isinf(value) ? std::copysign(kLargest, value) : value;
}

template <class T>
GBuffer FromInteger(T value) {
  // The longest 64-bit value, with its sign, takes 20 characters, so the conversion cannot run out
  // of room.
  char text[24];
  const char* end = std::to_chars(text, std::end(text), value).ptr;
  return GBuffer(std::string_view(text, static_cast<std::size_t>(end - text)));
}

// The value as whole number and fraction digits, rounded half up by the fraction alone.
struct Decimal {
  // Expects a finite value that is not negative and 0 to 16 digits; callers add the sign.
  Decimal(double value, std::int32_t digits) {
    double fraction = std::modf(value, &whole);
    const double scale = kPowersOfTen[digits];
    fraction = std::floor(fraction * scale + 0.5);
    // The fraction rounded up to a whole: 2.999 with 2 digits gives 100 of 100, which becomes 3
    // and no fraction.
    if (fraction >= scale) {
      fraction -= scale;
      whole += 1;
    }
    decimals = std::to_string(static_cast<std::uint64_t>(fraction));
    // Restores leading zeros, so 0.05 with 2 digits gives "05" and not "5". The minimum keeps the
    // unsigned subtraction from wrapping when digits is 0.
    decimals.insert(0, static_cast<std::size_t>(digits) - std::min(decimals.size(), static_cast<std::size_t>(digits)),
                    '0');
    // For zeros alone the search gives npos, and npos + 1 is 0, so the whole text goes.
    decimals.erase(decimals.find_last_not_of('0') + 1);
  }
  void AppendTo(std::string& out) const {
    char text[320];  // the largest double has 309 digits
    out.append(text, std::to_chars(text, std::end(text), whole, std::chars_format::fixed, 0).ptr);
    if (!decimals.empty()) out.append(1, '.').append(decimals);
  }

  double whole;
  std::string decimals;  // without trailing zeros
};

GBuffer NotANumber(double value) { return GBuffer(std::signbit(value) ? "-nan" : "nan"); }

// Reads as far as the digits go, so "12abc" gives 12 and text without a number gives 0. T has to
// be unsigned: "-5" wraps around and becomes -5 again when the caller casts it to the signed type.
template <class T>
T ReadInteger(std::string_view text) {
  text = text.substr(0, text.find('\0'));
  std::size_t at = 0;
  while (at < text.size() && IsWhiteSpace(static_cast<std::uint8_t>(text[at]))) ++at;
  const bool negative = at < text.size() && text[at] == '-';
  if (negative || (at < text.size() && text[at] == '+')) ++at;
  T value = 0;  // unsigned: too large numbers wrap
  for (; at < text.size() && text[at] >= '0' && text[at] <= '9'; ++at)
    value = value * 10 + static_cast<T>(text[at] - '0');
  return negative ? 0 - value : value;
}

}  // namespace

GBuffer GBuffer::FromLong(std::int32_t value) { return FromInteger(value); }
GBuffer GBuffer::FromULong(std::uint32_t value) { return FromInteger(value); }
GBuffer GBuffer::FromInt64(std::int64_t value) { return FromInteger(value); }

void GBuffer::AssignLongDigits(std::int32_t value, std::int32_t digits) {
  // Widened first, because the smallest 32-bit value has no positive counterpart in 32 bits.
  std::string text = std::to_string(std::abs(static_cast<std::int64_t>(value)));
  if (digits == 0 && value == 0) text.clear();
  if (static_cast<std::int64_t>(text.size()) < digits)
    text.insert(0, static_cast<std::size_t>(digits) - text.size(), '0');
  // The sign does not count as a digit: -5 with 3 digits gives "-005".
  if (value < 0) text.insert(0, 1, '-');
  AssignData(text.data(), text.size());
}

GBuffer GBuffer::FromDouble(double value) {
  GBuffer result;
  result.AssignDouble(value, 6);
  return result;
}

void GBuffer::AssignDouble(double value, std::int32_t digits) {
  if (std::isnan(value)) {
    *this = NotANumber(value);
    return;
  }
  const Decimal decimal(std::fabs(WithoutInfinity(value)), std::clamp(digits, 0, 16));
  std::string text;
  // No minus when rounding leaves nothing: -0.0000001 with 6 digits gives "0".
  if (value < 0 && (decimal.whole != 0 || !decimal.decimals.empty())) text = "-";
  decimal.AppendTo(text);
  AssignData(text.data(), text.size());
}

// Writes sizes from 0.001 up to 1e5 plainly and others with an exponent of at least two digits:
// 2500000 gives "2.5e06" and 0.00025 gives "2.5e-04". Zero takes the plain way, as it has no
// logarithm.
void GBuffer::AssignDoubleAuto(double value) {
  const double size = std::fabs(WithoutInfinity(value));
  if (std::isnan(value) || value == 0 || (size >= 0.001 && size < 1e5)) {
    AssignDouble(value, 15);
    return;
  }
  int exponent = static_cast<int>(std::floor(std::log10(size)));
  // The power is taken of the positive exponent, since negative powers of ten have no exact binary
  // form.
  const long double scale = std::pow(10.0L, std::abs(exponent));
  long double exact = exponent < 0 ? size * scale : size / scale;
  // The logarithm may round up to the next whole number just below a power of ten, which leaves a
  // mantissa under 1.
  if (exact < 1) exact *= 10, --exponent;
  const double mantissa = static_cast<double>(exact);
  Decimal decimal(mantissa, 15);
  // Rounding to 15 digits can carry 9.99… up to 10; the mantissa then shrinks and the exponent
  // grows by one.
  if (decimal.whole >= 10) decimal = Decimal(mantissa / 10, 15), ++exponent;
  std::string text = value < 0 ? "-" : "";
  decimal.AppendTo(text);
  text += exponent < 0 ? "e-" : "e";
  if (std::abs(exponent) < 10) text += '0';
  text += std::to_string(std::abs(exponent));
  AssignData(text.data(), text.size());
}

GBuffer GBuffer::FromDoubleFormat(double value, const GBuffer& format) {
  // Changes the locale of this thread only, and it has to be put back before returning.
  const locale_t host = uselocale(PlainLocale());
  const char* pattern = format.CStr();
  value = WithoutInfinity(value);
  // The first call only measures; a negative result, which reports an error, counts as no text.
  std::string text(static_cast<std::size_t>(std::max(std::snprintf(nullptr, 0, pattern, value), 0)), '\0');
  std::snprintf(text.data(), text.size() + 1, pattern, value);
  uselocale(host);
  // Turns "1.500" into "1.5" and "2.00" into "2". With an exponent the last zeros may belong to
  // it, as in "1.5e+10", so such text stays.
  if (text.find('.') != std::string::npos && text.find_first_of("eE") == std::string::npos) {
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
  }
  return FromStdString(text);
}

// Stops at the limits where ToInt32 wraps: "99999999999" gives 2147483647. Text without a number
// gives 0.
std::int32_t GBuffer::ToLong() const {
  std::string_view text = View().substr(0, View().find('\0'));
  text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
  // from_chars takes no plus sign. In "+-5" it is left standing, so that this reads as 0 and not
  // as -5.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  std::int32_t value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc::result_out_of_range) return value;
  return text.starts_with('-') ? std::numeric_limits<std::int32_t>::min() : std::numeric_limits<std::int32_t>::max();
}

std::int32_t GBuffer::ToInt32() const { return static_cast<std::int32_t>(ReadInteger<std::uint32_t>(View())); }
std::int64_t GBuffer::ToInt64() const { return static_cast<std::int64_t>(ReadInteger<std::uint64_t>(View())); }

double GBuffer::ToDouble() const {
  std::string_view text = View();
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc::result_out_of_range) return value;
  // from_chars leaves value alone when out of range, so strtod_l tells the cases apart: "1e999"
  // becomes the largest double, a tiny number zero or nearly so. The copy supplies the terminator
  // it needs.
  return WithoutInfinity(
      strtod_l(std::string(text.data(), end).c_str(), nullptr, PlainLocale()));  // too large or small
}
