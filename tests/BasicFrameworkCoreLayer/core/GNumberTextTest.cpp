/*
 * Checks how numbers become text and text becomes numbers, in buffers and strings. The tables
 * cover rounding, exponents, limits and malformed input, and the last test repeats a few
 * conversions under locales that write a decimal comma.
 */
#include <clocale>
#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GString.h"

namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();
constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

std::string Fixed(double value, int digits) {
  GBuffer text;
  text.AssignDouble(value, digits);
  return text.ToStdString();
}

TEST(GNumberText, WritesFixedNotation) {
  const struct {
    double value;
    // The most decimals to write. Trailing zeros are dropped, a negative count acts as 0, and a
    // value that rounds to zero loses its minus sign.
    int digits;
    const char* text;
  } cases[] = {
      {2, 6, "2"},
      {1.5, 6, "1.5"},
      {0.1234567, 6, "0.123457"},
      {0.1234565, 6, "0.123457"},  // half up, where printf has ...56
      {0.9999996, 6, "1"},
      {1.05, 6, "1.05"},
      {-0.0000001, 6, "0"},
      {-1.5, 6, "-1.5"},
      {1e20, 6, "100000000000000000000"},
      {3.14159, 2, "3.14"},
      {2.5, 0, "3"},
      {2.5, -1, "3"},
      {0.5, 40, "0.5"},
      {kNaN, 6, "nan"},
      {-kNaN, 6, "-nan"},
  };
  for (const auto& c : cases) EXPECT_EQ(Fixed(c.value, c.digits), c.text);
  // Asking for 40 decimals gives no more than the zero, the point and 16 digits.
  EXPECT_LE(Fixed(1.0 / 3, 40).size(), 18u);

  // Infinity is written as the largest finite double, which has 309 digits.
  const std::string largest = Fixed(kInfinity, 6);
  EXPECT_EQ(largest.size(), 309u);
  EXPECT_TRUE(largest.starts_with("17976931348623157"));
  EXPECT_EQ(Fixed(-kInfinity, 6), "-" + largest);
}

// Plain notation ends below 100000, so 99999 stays and 1e5 becomes 1e05. At the small end 0.001 is
// plain and 0.0001 is not. Exponents have at least two digits and no plus sign.
TEST(GNumberText, ChoosesExponentsForLargeAndSmallNumbers) {
  const struct {
    double value;
    const char* text;
  } cases[] = {
      {123456, "1.23456e05"},
      {1e10, "1e10"},
      {0.0001, "1e-04"},
      {0.5, "0.5"},
      {0, "0"},
      {-0.0, "0"},
      {99999, "99999"},
      {1e5, "1e05"},
      {0.001, "0.001"},
      {-2.5e-7, "-2.5e-07"},
      {9.99999999999999999e22, "1e23"},
      {1e300, "1e300"},
      {5e-324, "4.940656458412465e-324"},
  };
  for (const auto& c : cases) {
    GString text;
    text.AssignDoubleAuto(c.value);
    EXPECT_EQ(text.ToUTF8(), c.text);
  }
}

// Trailing zeros go only when they are decimals at the end of the text: 2.50 becomes 2.5, but 100,
// the exponent of 1.5e+10 and the 2.50 before a unit stay whole.
TEST(GNumberText, FormatsKeepTheirExponent) {
  const struct {
    const char* format;
    double value;
    const char* text;
  } cases[] = {
      {"%.2f", 2.5, "2.5"},        {"%f", 2.5, "2.5"},          {"%f", 100, "100"},  {"%.0f", 100, "100"},
      {"%g", 1.5e10, "1.5e+10"},   {"%g", 1.2e-10, "1.2e-10"},  {"%.15g", 20, "20"}, {"%.15g", 0.1, "0.1"},
      {"%e", 1.5, "1.500000e+00"}, {"%.2f mm", 2.5, "2.50 mm"}, {"", 1, ""},
  };
  for (const auto& c : cases) EXPECT_EQ(GBuffer::FromDoubleFormat(c.value, GBuffer(c.format)), c.text);
  // The value alone needs 309 characters, far more than its format suggests.
  EXPECT_EQ(GBuffer::FromDoubleFormat(1e308, GBuffer("%f")).GetLength(), 309);
  EXPECT_EQ(GBuffer::FromDoubleFormat(kInfinity, GBuffer("%f")).GetLength(), 309);
}

TEST(GNumberText, WritesIntegers) {
  // Written as a subtraction because 2147483648 does not fit an int, so the literal would have a
  // wider type.
  EXPECT_EQ(GBuffer::FromLong(-2147483647 - 1), "-2147483648");
  EXPECT_EQ(GBuffer::FromULong(4294967295u), "4294967295");
  EXPECT_EQ(GBuffer::FromInt64(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
  const struct {
    // digits is the least number of digits, the sign not counted. Zero with no digits asked for
    // gives an empty text.
    int value, digits;
    const char* text;
  } cases[] = {{7, 3, "007"}, {-7, 3, "-007"}, {1234, 3, "1234"}, {0, 1, "0"}, {0, 0, ""}};
  for (const auto& c : cases) {
    GBuffer text;
    text.AssignLongDigits(c.value, c.digits);
    EXPECT_EQ(text, c.text);
  }
}

TEST(GNumberText, ReadsIntegers) {
  const struct {
    const char* text;
    // The two differ in what they skip and in overflow: own passes over a backspace but not a form
    // feed, C the reverse. 4294967297 is 2^32 + 1, which own wraps to 1 and C's rules cut to the
    // largest value.
    std::int32_t own, c;  // our reader, and the one that follows C's atol
  } cases[] = {
      {" \b-42abc", -42, 0}, {"\f5", 0, 5},   {"+7", 7, 7},
      {"+-7", 0, 0},         {"", 0, 0},      {"- 3", 0, 0},
      {"x1", 0, 0},          {"\r\n8", 8, 8}, {"4294967297", 1, 2147483647},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(GBuffer(c.text).ToInt32(), c.own) << c.text;
    EXPECT_EQ(GBuffer(c.text).ToLong(), c.c) << c.text;
    // The wide string must read the same as the bytes.
    EXPECT_EQ(GString(c.text).MakeUnicode().ToInt(), c.own) << c.text;
  }
  EXPECT_EQ(GBuffer("-9223372036854775808").ToInt64(), std::numeric_limits<std::int64_t>::min());
  EXPECT_EQ(GBuffer("-9999999999").ToLong(), std::numeric_limits<std::int32_t>::min());
  // A zero byte ends the number even inside the buffer. The literal is split because \03 would be
  // read as one octal escape.
  EXPECT_EQ(GBuffer(std::string_view("12\0"
                                     "3",
                                     4))
                .ToInt32(),
            12);
}

TEST(GNumberText, ReadsDoubles) {
  // A comma or a bare e ends the number, so -2,5 is -2 and 1e is 1. A leading space gives 0, and a
  // value too large becomes the largest finite double.
  const struct {
    const char* text;
    double value;
  } cases[] = {
      {"1.5e3", 1500}, {"abc", 0}, {"+.5", 0.5}, {"5.", 5},     {"-2,5", -2},
      {" 1", 0},       {"", 0},    {"1e", 1},    {"1e-400", 0}, {"-1e400", -std::numeric_limits<double>::max()},
  };
  for (const auto& c : cases) EXPECT_EQ(GBuffer(c.text).ToDouble(), c.value) << c.text;
}

TEST(GNumberText, IgnoresTheHostsLocale) {
  for (const char* name : {"de_DE.UTF-8", "de_DE.utf8", "fr_FR.UTF-8"}) {
    // setlocale returns null for a locale the machine does not have, so the test uses those it
    // finds.
    if (!std::setlocale(LC_ALL, name)) continue;
    EXPECT_EQ(GBuffer::FromDouble(1.5), "1.5");
    EXPECT_EQ(GBuffer::FromDoubleFormat(1.5, GBuffer("%.1f")), "1.5");
    EXPECT_EQ(GBuffer("1.5").ToDouble(), 1.5);
  }
  // The locale belongs to the whole process, so later tests need the one a C program starts with.
  std::setlocale(LC_ALL, "C");
}

}  // namespace
