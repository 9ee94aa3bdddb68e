/*
 * Checks the text helpers that work directly on buffers: number formatting, line ends, escapes,
 * trimming, splitting and Roman numerals. Tables pair an input with the exact expected text, and
 * output buffers often start with old content to show that it is replaced. Wide texts are buffers
 * of two-byte units, so their lengths in bytes are twice their lengths in units. The line end mode
 * is state kept outside the buffers and must be set before a text is normalized.
 */
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"

#include <cmath>
#include <cstdio>
#include <limits>
#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

// Copies the units in the machine's own byte order; the length passed on is in bytes.
GBuffer Wide(std::u16string_view text) {
  return GBuffer::FromData(text.data(), static_cast<std::int32_t>(2 * text.size()));
}

TEST(GBufferText, NumbersOfPDF) {
  const struct {
    double value;
    const char* text;
  } cases[] = {{0, "0"},
               {-0.0, "0"},
               {0.5, "0.5"},
               {1, "1"},
               {-2.25, "-2.25"},
               {1234.567891, "1234.56789"},
               {0.000012345678, "0.0000123456"},
               {12345.5, "12345.5"},
               {-0.000001, "-0.000001"},
               {1e-20, "0"},
               {0.0012, "0.00119999"},
               {0.0003, "0.000299999"},
               {-0.05, "-0.05"},
               {9999.99999, "9999.99999"},
               {9999.999999, "10000"},
               {99999.999999, "100000"},
               {-1234567.1234567, "-1234567.12346"},
               {2e-16, "0.0000000000000002"},
               {std::numeric_limits<double>::quiet_NaN(), "0"}};
  GBuffer out("old");
  for (const auto& c : cases) {
    FormatNumber(c.value, out);
    EXPECT_EQ(out, c.text);
  }
  // The buffer still holds the "0" of the NaN case. Appending keeps it, and the flag adds the
  // space behind the 3.
  AppendNumber(out, 3, true);
  EXPECT_EQ(out, "03 ");
  char digits[64];
  // Larger magnitudes are held at 1e50, whose 51 digits fit the array; 1e60 and infinity must
  // print the same digits.
  std::snprintf(digits, sizeof digits, "%1.0f", 1e50);
  FormatNumber(1e60, out);
  EXPECT_EQ(out, digits);
  FormatNumber(-std::numeric_limits<double>::infinity(), out);
  EXPECT_EQ(out, "-" + std::string(digits));
}

// Small numbers are cut after products that are not exact: their last digit may be one too low, never more.
TEST(GBufferText, SmallNumbersAreCutNotRounded) {
  GBuffer out;
  int cut = 0;
  for (int i = 1; i <= 9999; ++i) {
    const double value = i / 100000.0;
    FormatNumber(value, out);
    const double read = std::stod(out.ToStdString());
    // With six digits kept, one unit in the last place is at most 1e-5 of the value; the small
    // surplus allows for the inexact double arithmetic.
    EXPECT_NEAR(read, value, value * 1.0001e-5);
    if (read != value) ++cut;
  }
  // The exact number of values cut too low, out of 9999. Any change to the order or kind of the
  // products is likely to move it.
  EXPECT_EQ(cut, 654);
}

TEST(GBufferText, LineEnds) {
  const struct {
    bool cr, lf;
    const char* text;
  } cases[] = {{true, true, "a\r\nb\r\nc\r\nd\r\n\r\n"},
               {false, true, "a\nb\nc\nd\n\n"},
               {false, false, "abcd"},
               {true, false, "a\rb\rc\rd\r\r"}};
  for (const auto& c : cases) {
    // The mode is shared by the narrow and the wide function. In the input "\r\n" is one line end,
    // but the closing "\n\r" counts as two.
    SetLineEndMode(c.cr, c.lf);
    GBuffer text("a\r\nb\nc\rd\n\r");
    NormalizeLineEnds(text);
    EXPECT_EQ(text, c.text);
    GBuffer wide = Wide(u"a\r\nb\nc\rd\n\r");
    NormalizeLineEnds16(wide);
    std::u16string expected;
    for (const char* at = c.text; *at; ++at) expected += static_cast<char16_t>(*at);
    EXPECT_EQ(wide, Wide(expected));
  }
  // Depends on the last case of the table, which left the mode at a lone carriage return.
  EXPECT_EQ(GetLineEnd(), "\r");
}

TEST(GBufferText, WideTexts) {
  // Unlike in NormalizeLineEnds, "\n\r" is a single line end here, while "\r\r" remains two.
  GBuffer text = Wide(u"a\r\nb\n\rc\r\rd\t\"\\");
  EscapeTextUnits(text);
  EXPECT_EQ(text, Wide(u"a\\nb\\nc\\n\\nd\\t\\\"\\\\"));

  text = Wide(u"x\u001ben\u001bHi");
  RemoveLanguageEscape(text);
  EXPECT_EQ(text, Wide(u"xHi"));
  // An escape without its closing mark is text and stays.
  RemoveLanguageEscape(text = Wide(u"\u001bHi"));
  EXPECT_EQ(text, Wide(u"\u001bHi"));

  // The odd last byte has no partner and keeps its place.
  SwapByteOrder16(text = GBuffer("\1\2\3"));
  EXPECT_EQ(text, "\2\1\3");
  // With true, zeros are counted in two-byte units; with false, as below, in single bytes. A zero
  // inside the text stays.
  TrimTrailingZeros(text = Wide(std::u16string_view(u"a\u0100\0\0", 4)), true);
  EXPECT_EQ(text, Wide(u"a\u0100"));
  TrimTrailingZeros(text = GBuffer(std::string_view("a\0b\0\0", 5)), false);
  EXPECT_EQ(text, std::string_view("a\0b", 3));
}

TEST(GBufferText, TrimSplitJoin) {
  // Backspace and vertical tab count as white space, but form feed does not.
  const struct {
    const char *text, *leading, *trailing;
  } trims[] = {{" \t\r\n\v\ba b ", "a b ", " \t\r\n\v\ba b"}, {"\f ", "\f ", "\f"}, {"  ", "", ""}, {"", "", ""}};
  for (const auto& c : trims) {
    GBuffer text(c.text);
    EXPECT_EQ(TrimLeadingWhiteSpace(text), c.leading);
    EXPECT_EQ(TrimTrailingWhiteSpace(text = GBuffer(c.text)), c.trailing);
  }
  const struct {
    const char* text;
    bool keepEmpty;
    const char* joined;
  } splits[] = {{"a,,b", false, "a|b"}, {"a,,b", true, "a||b"}, {",a;", true, "|a|"}, {"", true, ""}, {";", false, ""}};
  for (const auto& c : splits) {
    GTable<GBuffer> pieces{GBuffer("old")};
    GBufferSplit(GBuffer(c.text), {',', ';'}, pieces, c.keepEmpty);
    GBuffer joined("old");
    JoinBuffers(pieces, GBuffer("|"), joined);
    EXPECT_EQ(joined, c.joined);
    // Joined text cannot tell one empty piece from no piece. With keepEmpty even an empty input
    // must give a piece.
    EXPECT_TRUE(!c.keepEmpty || pieces.GetCount() > 0);
  }
}

TEST(GBufferText, RomanNumerals) {
  const struct {
    std::uint32_t number;
    const char *upper, *lower;
  } cases[] = {{0, "", ""},
               {1994, "MCMXCIV", "mcmxciv"},
               {49, "XLIX", "xlix"},
               {4000, "MMMM", "mmmm"},
               {888, "DCCCLXXXVIII", "dccclxxxviii"}};
  for (const auto& c : cases) {
    GBuffer out;
    RomanNumeral(c.number, out);
    EXPECT_EQ(out, c.upper);
    RomanNumeralLower(c.number, out);
    EXPECT_EQ(out, c.lower);
  }
}

}  // namespace
