/*
 * Checks the GString functions that work on whole texts: trimming, splitting, replacing, quoting,
 * comparing, and choosing an encoding. The cases are tables of UTF-8 literals, and outputs often
 * start with "old" to prove that a function replaces what it finds there. The encoding tests run
 * both ways: bytes to the encoding that explains them, and text to the first encoding that can
 * hold it.
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GScrambleStream.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

GString Text(std::string_view utf8) { return GString::FromUTF8(utf8); }

TEST(GStringText, Trims) {
  const struct {
    // Space, tab, backspace, vertical tab and line ends are trimmed, but a form feed is kept and
    // stops the trimming.
    const char *text, *left, *right;
  } cases[] = {{" \t\b a b\r\n", "a b\r\n", " \t\b a b"}, {"\f a", "\f a", "\f a"}, {" \v ", "", ""}, {"", "", ""}};
  for (const auto& c : cases) {
    GString left = Text(c.text), right = Text(c.text);
    left.TrimLeft();
    right.TrimRight();
    EXPECT_EQ(left.ToUTF8(), c.left);
    EXPECT_EQ(right.ToUTF8(), c.right);
    // A string trimmed to nothing also gives up its encoding.
    EXPECT_EQ(left.GetEncoding() == nullptr, left.IsEmpty());
  }
}

TEST(GStringText, SplitsAndJoins) {
  const struct {
    // The column all keeps empty pieces, filled drops them. An empty separator does not split.
    const char *text, *separator, *all, *filled;
  } cases[] = {{"a,,b", ",", "a||b", "a|b"},
               {"a,b,", ",", "a|b|", "a|b"},
               {"", ",", "", ""},
               {"aXYb", "XY", "a|b", "a|b"},
               {"abc", "", "abc", "abc"},
               {",", ",", "|", ""},
               {"\u00E9-\u3042", "-", "\u00E9|\u3042", "\u00E9|\u3042"}};
  for (const auto& c : cases) {
    for (const bool keepEmpty : {true, false}) {
      GTable<GString> pieces{GString("old")};
      Text(c.text).Split(Text(c.separator), pieces, keepEmpty);
      GString joined;
      GString::Join(pieces, GString("|"), joined);
      EXPECT_EQ(joined.ToUTF8(), keepEmpty ? c.all : c.filled) << c.text;
    }
  }
  GTable<GString> pieces;
  GString().Split(GString(","), pieces, true);
  // Joining hides the difference between one empty piece and none, so the counts are checked here.
  EXPECT_EQ(pieces.GetCount(), 1);
  GString().Split(GString(","), pieces, false);
  EXPECT_EQ(pieces.GetCount(), 0);
}

TEST(GStringText, ReplacesInTurn) {
  GString text("aba");
  // Each pair works on the result of the one before: "aba" becomes "aabaa", then "aab" is replaced
  // and "aa" remains. The pair with an empty search text is passed over.
  text.ReplaceAll({{GString("a"), GString("aa")}, {GString("aab"), Text("\u00E9")}, {GString(""), GString("x")}});
  EXPECT_EQ(text.ToUTF8(), "\u00E9aa");
}

TEST(GStringText, Quotes) {
  // Line ends of different kinds all become one escape, and CR with LF counts as a pair in either
  // order: LF CR, CR LF and LF make three.
  const struct {
    const char *text, *quoted;
  } cases[] = {
      {"a\tb\r\nc\"d\\", R"("a\tb\nc\"d\\")"}, {"\n\r\r\n\n", R"("\n\n\n")"}, {"\u00E9", "\"\u00E9\""}, {"", "\"\""}};
  for (const auto& c : cases) {
    GString text = Text(c.text);
    text.Quote();
    EXPECT_EQ(text.ToUTF8(), c.quoted);
  }
}

TEST(GStringText, ComparesForPeople) {
  // Letters decide first, and accent and case only between texts that are otherwise equal: "ABC"
  // stands before "abd", and the shorter word with the umlaut before "Apfelsine".
  const char* const ordered[] = {"", "10 a", "abc", "ABC", "abd", "\u00C4pfel", "Apfelsine", "z", "\u3042"};
  for (int i = 0; i < 9; ++i) {
    for (int j = 0; j < 9; ++j) {
      const int order = GString::CompareLocalized(Text(ordered[i]), Text(ordered[j]), true);
      // Each pair is compared in both directions, and the result has to be exactly -1, 0 or 1.
      EXPECT_EQ(order, i < j ? -1 : i > j) << ordered[i] << ' ' << ordered[j];
    }
  }
  EXPECT_EQ(GString::CompareLocalized(GString("abc"), GString("ABC"), false), 0);
  // Ignoring case does not ignore accents.
  EXPECT_NE(GString::CompareLocalized(GString("a"), Text("\u00E4"), false), 0);
  EXPECT_TRUE(GString::EqualsIgnoreCase(GString("File.PDF"), Text("fILE.pdf")));
  // EqualsIgnoreCase folds only the ASCII letters, unlike the localized comparison.
  EXPECT_FALSE(GString::EqualsIgnoreCase(Text("\u00E9"), Text("\u00C9")));
}

TEST(GStringText, ReadsScrambledTexts) {
  GBuffer scrambled, digits;
  GMemoryOutStream memory(scrambled);
  // The temporary stream is destroyed at the end of this statement, before its output is read.
  GEncryptOutStream(memory).WriteView("Gr\u00FCn");
  HexEncodeBuffer(scrambled, digits);
  EXPECT_EQ(DecodeScrambledHexText(GString(digits, GASCIIEncoding::GetInstance())).ToUTF8(), "Gr\u00FCn");
  EXPECT_TRUE(DecodeScrambledHexText(GString()).IsEmpty());
}

const GEncoding* const kUnicode = GUnicodeEncoding::GetInstance();
const GEncoding* const kWinAnsi = GWinAnsiEncoding::GetInstance();
const GEncoding* const kUTF8 = GUTF8Encoding::GetInstance();
const GEncoding* const kJapanese = GPlatformEncoding::GetMacJapaneseEncoding();

TEST(GStringText, FindsTheEncodingOfBytes) {
  using Candidates = GTable<const GEncoding*>;
  // An encoding mark is obeyed before the candidates, unless the bytes after it do not fit.
  // Otherwise candidates are tried in order and the first that can read all bytes wins: E9 74 E9
  // is no UTF-8 and falls to the second. Without candidates, zeros at alternating places reveal
  // 16-bit text. Language escapes, closing zeros and an odd last byte are dropped. A null text
  // means that nothing fits and the output is cleared.
  const struct {
    // The length is given where bytes contain zeros, as a plain literal would end at the first.
    std::string_view bytes;
    Candidates candidates;
    const char* text;
    const GEncoding* encoding;
  } cases[] = {
      {{"\xFE\xFF\0A\0B", 6}, {}, "AB", kUnicode},
      {{"\xFF\xFE"
        "A\0B\0\0\0",
        8},
       {kWinAnsi},
       "AB",
       kUnicode},
      {{"\xFE\xFF\0\x1B\0e\0n\0\x1B\0H\0i", 14}, {}, "Hi", kUnicode},
      {"\xEF\xBB\xBF\xC3\xA9\xF0\x9F\x98\x80", {kWinAnsi}, "\u00E9\U0001F600", kUnicode},
      {"\xEF\xBB\xBF\xC3", {kWinAnsi}, "\u00EF\u00BB\u00BF\u00C3", kWinAnsi},  // a mark that tells a lie
      {{"\xFE\xFF\0A\0", 5}, {}, "A", kUnicode},
      {{"AB\0\0", 4}, {}, "AB", GASCIIEncoding::GetInstance()},
      {{"A\0B\0", 4}, {}, "AB", kUnicode},
      {{"\0A\0B", 4}, {}, "AB", kUnicode},
      {{"\0A\0B", 4}, {kWinAnsi, kUnicode}, "AB", kUnicode},
      {{"\0A\0B", 4}, {kWinAnsi}, nullptr, nullptr},
      {"caf\xE9", {}, "caf\u00E9", kWinAnsi},
      {"caf\xE9\x01", {}, "caf\u00C8\u0001", GMacRomanEncoding::GetInstance()},
      {"\xC3\xA9", {kUTF8, kWinAnsi}, "\u00E9", kUTF8},
      {"\xE9t\xE9", {kUTF8, kWinAnsi}, "\u00E9t\u00E9", kWinAnsi},
      {"\x82\xA0", {GASCIIEncoding::GetInstance(), kJapanese}, "\u3042", kJapanese},
      {"", {}, "", GASCIIEncoding::GetInstance()},
  };
  for (const auto& c : cases) {
    GString text("old");
    EXPECT_EQ(GString::FromBytesDetectEncoding(GBuffer(c.bytes), text, c.candidates), c.text != nullptr) << c.bytes;
    EXPECT_EQ(text.ToUTF8(), c.text ? c.text : "") << c.bytes;
    EXPECT_EQ(text.GetEncoding(), c.encoding) << c.bytes;
  }
}

TEST(GStringText, ConvertsToTheFirstEncodingThatHoldsIt) {
  const struct {
    const char* text;
    // An empty table stands for a built-in order that ends with UTF-8, which is why the Japanese
    // letter succeeds there with three bytes but fails with a single eight-bit candidate.
    GTable<const GEncoding*> candidates;
    std::string_view bytes;
    bool found;
  } cases[] = {{"abc", {}, "abc", true},
               {"\u00E9", {}, "\xE9", true},
               {"\u00C8\u0001", {}, "\xE9\x01", true},
               {"\u3042", {kWinAnsi, kJapanese}, "\x82\xA0", true},
               {"\u3042", {}, "\xE3\x81\x82", true},
               {"\u3042", {kWinAnsi}, "", false}};
  for (const auto& c : cases) {
    GBuffer bytes("old");
    EXPECT_EQ(Text(c.text).ConvertToFirstEncoding(bytes, c.candidates), c.found) << c.text;
    // A failed conversion also clears the old bytes.
    EXPECT_EQ(bytes, c.bytes) << c.text;
  }
}

}  // namespace
