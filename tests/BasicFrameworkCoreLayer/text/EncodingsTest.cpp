/*
 * Checks how text passes between byte encodings and Unicode, how codes relate to glyph names, and
 * what becomes of bytes and characters that one side lacks. The helpers turn UTF-16 literals into
 * buffers and back, so that the tables of cases can state both sides of a conversion. Simple
 * encodings and multi-byte ones run through the same tables, each case with the result code it
 * must return. The default encoding and the C locale are state of the whole process, so the tests
 * that change them put them back at their end.
 */
#include <clocale>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// The size is given in bytes, two for each UTF-16 unit, so a character outside the BMP takes four.
GBuffer Units(std::u16string_view text) {
  return GBuffer::FromData(text.data(), static_cast<std::int32_t>(2 * text.size()));
}

std::u16string ToUnits(const GBuffer& buffer) {
  std::u16string text;
  for (std::int32_t i = 0; i < buffer.GetUnitCount(); ++i) text += static_cast<char16_t>(buffer.GetUnit(i));
  return text;
}

// These are set before main runs, so the system encoding is obtained before a test changes the
// locale.
const GEncoding* const kASCII = GASCIIEncoding::GetInstance();
const GEncoding* const kMacRoman = GMacRomanEncoding::GetInstance();
const GEncoding* const kMacExpert = GMacExpertEncoding::GetInstance();
const GEncoding* const kPDFDoc = GPDFDocEncoding::GetInstance();
const GEncoding* const kStandard = GStandardEncoding::GetInstance();
const GEncoding* const kWinAnsi = GWinAnsiEncoding::GetInstance();
const GEncoding* const kUTF8 = GUTF8Encoding::GetInstance();
const GEncoding* const kUnicode = GUnicodeEncoding::GetInstance();
const GEncoding* const kSystem = GPlatformEncoding::GetSystemEncoding();
const GEncoding* const kJapanese = GPlatformEncoding::GetMacJapaneseEncoding();

TEST(Encodings, ReadBytes) {
  const struct {
    const GEncoding* encoding;
    // A literal is split after an escape such as \xF7 when a hex digit follows, because the escape
    // would take in that digit too. Texts with a zero byte carry their length, since a plain
    // literal would end there.
    std::string_view bytes;
    std::u16string_view text;
    // 1 is a complete conversion, 2 one with codes that have no proper counterpart, and 4 a
    // malformed sequence. Malformed UTF-8 still gives text, its stray bytes read as in WinAnsi: E2
    // 82 without a third byte becomes U+00E2 U+201A. Malformed Japanese gives an empty text.
    int result;
  } cases[] = {
      {kASCII, "A\x07\x06\x80", u"A\u0007@@", 2},
      {kASCII, "", u"", 1},
      {kStandard, "'\x60\xA9\xC1", u"\u2019\u2018'`", 1},
      {kStandard, "a\x80", u"a@", 2},
      {kWinAnsi, "\x7F\xA0\xAD\x80\xE9\t", u"\u2022 -\u20AC\u00E9\t", 1},
      {kWinAnsi, "\x01", u"@", 2},
      {kMacRoman, "\x8E\xDB\x01\xCA", u"\u00E9\u00A4\u0001 ", 1},
      {kMacRoman, "\xF0", u"@", 2},
      {kMacExpert, "\x61 \x2F\x56", u"\uF761 \u2044\uFB00", 1},
      {kPDFDoc,
       "6\xF7"
       "2 \x8A \x87 \xA0 \x18\n",
       u"6\u00F72 \u2212 \u2044 \u20AC \u02D8\n", 1},
      {kPDFDoc, "\xAD\x7F", u"@@", 2},
      {kUTF8, "A\xC3\xA9", u"A\u00E9", 1},
      {kUTF8, {"A\0B", 3}, {u"A\0B", 3}, 2},
      {kUTF8,
       "A\x80"
       "B",
       u"A\u20ACB", 4},
      {kUTF8, "x\xE2\x82", u"x\u00E2\u201A", 4},
      {kUTF8, "\xF0\x9F\x98\x80!", u"\U0001F600!", 1},
      {kUTF8, "\xED\xA0\xBD\xED\xB8\x80", u"\U0001F600", 1},  // each half for itself, as older files have it
      {kUTF8, "\xF0\x82\x82\xAC", u"\u00F0\u201A\u201A\u00AC", 4},
      {kUTF8, "\xF4\x90\x80\x80", u"\u00F4\u2022\u20AC\u20AC", 4},
      {kUTF8, "\xEF\xBB\xBF", u"\uFEFF", 1},
      {kSystem, "\xE2\x82\xAC", u"\u20AC", 1},
      {kJapanese,
       "\x82\xA0"
       "a",
       u"\u3042a", 1},
      {kJapanese, "a\x82", u"", 4},
  };
  for (const auto& c : cases) {
    // The old content must vanish even when the conversion fails, as the empty text expected for
    // the Japanese "a\x82" shows.
    GBuffer units("old");
    EXPECT_EQ(c.encoding->ToUnicode(GBuffer(c.bytes), units), c.result) << c.encoding->GetName().View() << c.bytes;
    EXPECT_EQ(ToUnits(units), c.text) << c.encoding->GetName().View() << c.bytes;
  }
}

TEST(Encodings, WriteText) {
  const struct {
    const GEncoding* encoding;
    std::u16string_view text;
    // Each character that the encoding lacks becomes one '@', also when it is a surrogate pair of
    // two units. A lone surrogate becomes '@' as well.
    std::string_view bytes;
    int result;
  } cases[] = {
      {kASCII, u"A\u00E9\u0006", "A@@", 2},
      {kStandard, u"\u2019'", "'\xA9", 1},
      {kWinAnsi, u"10\u00A0% \u2022 - \u00AD", "10\xA0% \x95 - \xAD", 1},
      {kWinAnsi, u"a\u3042b", "a@b", 2},
      {kMacRoman, u"10\u00A0% \u00E9", "10\xCA% \x8E", 1},
      {kMacRoman, u"\u2260\u20AC", "@@", 2},
      {kPDFDoc, u"6\u00F72 \u2212 \u2044\u20AC",
       "6\xF7"
       "2 \x8A \x87\xA0",
       1},
      {kPDFDoc, u"a\u00A0\u00AD", "a@@", 2},
      {kUTF8, u"\u007F\u00FF\u20AC\U0001F600", "\x7F\xC3\xBF\xE2\x82\xAC\xF0\x9F\x98\x80", 1},
      {kUTF8, u"a\xD83D", "a@", 2},
      {kUTF8, u"\xDE00z", "@z", 2},
      {kSystem, u"\u00E9", "\xC3\xA9", 1},
      {kJapanese, u"\u3042b\u00E9c\U0001F600",
       "\x82\xA0"
       "b@c@",
       2},
  };
  for (const auto& c : cases) {
    GBuffer bytes("old");
    EXPECT_EQ(c.encoding->ConvertFrom(Units(c.text), *kUnicode, bytes), c.result) << c.encoding->GetName().View();
    EXPECT_EQ(bytes, c.bytes) << c.encoding->GetName().View();
  }
}

// Compares the Unicode text and not the bytes, because several codes may share a character:
// WinAnsi reads 0xA0 as a plain space, which may be written as 0x20 and still reads as a space.
TEST(Encodings, EveryCodeComesBack) {
  for (const GEncoding* encoding : {kASCII, kStandard, kWinAnsi, kMacRoman, kMacExpert, kPDFDoc}) {
    int read = 0;
    for (int code = 0; code < 256; ++code) {
      // The explicit length of one keeps the byte for code 0, which a C string would lose.
      const GBuffer byte(std::string(1, static_cast<char>(code)));
      GBuffer units, back, again;
      if (encoding->ToUnicode(byte, units) != GEncoding::kComplete) continue;
      ++read;
      ASSERT_EQ(encoding->ConvertFrom(units, *kUnicode, back), GEncoding::kComplete) << code;
      ASSERT_EQ(encoding->ToUnicode(back, again), GEncoding::kComplete) << code;
      EXPECT_EQ(units, again) << encoding->GetName().View() << code;
    }
    // Codes without a complete reading are skipped above, so this lower bound keeps the test from
    // passing with next to nothing read.
    EXPECT_GE(read, 121) << encoding->GetName().View();
  }
}

TEST(Encodings, ConvertThroughUnicodeInTwoSteps) {
  GBuffer out;
  // 0x8E is U+00E9 in MacRoman, and that is 0xE9 in WinAnsi.
  EXPECT_EQ(kMacRoman->ToWinAnsi(GBuffer("\x8E"), out), 1);
  EXPECT_EQ(out, "\xE9");
  // The first step is complete here and the loss comes in the second, as U+00E9 exists but ASCII
  // lacks it; this gives 3, not 2.
  EXPECT_EQ(kWinAnsi->ToASCII(GBuffer("a\xE9"), out), 3);
  EXPECT_EQ(out, "a@");
  EXPECT_EQ(kUTF8->ToPDFDoc(GBuffer("\xE2\x88\x92"), out), 1);
  EXPECT_EQ(out, "\x8A");
  EXPECT_EQ(kUTF8->ToMacRoman(GBuffer("a\x80"), out), 4);
  EXPECT_EQ(out, "\x8A");  // untouched
}

// One byte that neither has a place in Unicode must not cost the rest of the text.
TEST(Encodings, AnUnknownByteCostsOnlyItself) {
  GBuffer out;
  // 0x8E arrives as 0xE9, while 0xF0 is already lost on the way to Unicode and leaves one '@'.
  EXPECT_EQ(kWinAnsi->ConvertFrom(GBuffer("caf\x8E\xF0"), *kMacRoman, out), 2);
  EXPECT_EQ(out, "caf\xE9@");
  // ConvertFrom empties its output on malformed input, whereas ToMacRoman in the test above leaves
  // the earlier bytes standing.
  EXPECT_EQ(kWinAnsi->ConvertFrom(GBuffer("a\x80"), *kUTF8, out), 4);
  EXPECT_EQ(out, "");
}

TEST(Encodings, GlyphNamesCarryWhatUnicodeCannot) {
  GSimpleEncoding from(GBuffer("From")), to(GBuffer("To"));
  from.AddRef(), to.AddRef();
  from.SetGlyphName(1, GBuffer("logo"));
  from.SetGlyphNameAndUnicode(2, GBuffer("A"), 'A');
  from.SetGlyphNameAndUnicode(3, GBuffer("A"), 'A');
  from.SetUnicode(4, 'B');
  to.SetGlyphName(7, GBuffer("logo"));
  to.SetGlyphNameAndUnicode(8, GBuffer("A"), 'A');
  GBuffer out;
  // The codes are matched by glyph name: 1 goes to 7 through "logo" although neither side gives it
  // a Unicode value, and 2 and 3 both go to 8.
  EXPECT_EQ(to.ConvertFrom(GBuffer("\x01\x02\x03"), from, out), 1);
  EXPECT_EQ(out, "\x07\x08\x08");
  // One code without a glyph name sends the whole text through Unicode, so even "logo", which
  // passed by name above, becomes '@'.
  EXPECT_EQ(to.ConvertFrom(GBuffer("\x01\x02\x04"), from, out), 2);  // B has no glyph name
  EXPECT_EQ(out, "@\x08@");
  // Codes 2 and 3 both stand for 'A'; writing picks 2, the one set first.
  EXPECT_EQ(from.FromUnicode(Units(u"AA"), out), 1);
  EXPECT_EQ(out, "\x02\x02");

  GBuffer name;
  EXPECT_FALSE(from.GetGlyphName(GCharCode(std::uint8_t{4}), name));
  // From here on code 4 counts as having a name, though an empty one, so the return value and an
  // empty name say different things.
  from.SetCode(4, GBuffer(), GCharCode(), true);
  EXPECT_TRUE(from.GetGlyphName(GCharCode(std::uint8_t{4}), name));
  EXPECT_TRUE(name.IsEmpty());
  EXPECT_FALSE(from.HasCode(5));
  // The four bytes hold the units 0066 and 0069, so a single code reads as the two characters
  // "fi".
  from.SetCode(5, GBuffer("f_i"), GCharCode(0x00660069, 4), false);
  EXPECT_EQ(from.ToUnicode(GBuffer("\x05\x02"), out), 1);
  EXPECT_EQ(ToUnits(out), u"fiA");
}

TEST(Encodings, KnowGlyphNames) {
  const struct {
    const GEncoding* encoding;
    // `back` differs from `code` where codes share a name: 0x81 and 0x95 are both "bullet" in
    // WinAnsi, and the name leads to 0x95.
    std::string_view code, name, back;
  } cases[] = {
      {kASCII, "A", "A", "A"},
      {kASCII, "\xE9", "", ""},
      {kWinAnsi, "\x81", "bullet", "\x95"},
      {kWinAnsi, "\xA0", "space", " "},
      {kWinAnsi, "\t", "", ""},
      {kMacRoman, "\xCA", "space", " "},
      {kMacRoman, "\xDE", "fi", "\xDE"},
      {kMacExpert, "\x61", "Asmall", "\x61"},
      {kMacExpert, "A", "", ""},
      {kPDFDoc, "\x18", "breve", "\x18"},
      {kPDFDoc, "\x87", "fraction", "\x87"},
      {kPDFDoc, "\xA0", "Euro", "\xA0"},
      {kUTF8, "\xC3\xA9", "eacute", "\xC3\xA9"},
      {kUTF8, "ab", "", ""},
      {kSystem, "\xE2\x82\xAC", "Euro", "\xE2\x82\xAC"},
      {kJapanese, "\x82\xA0", "ahiragana", "\x82\xA0"},
      {kUnicode, "\x27\x01", "UPPER BLADE SCISSORS", "\x27\x01"},
      {kUnicode, {"\0A", 2}, "A", {"\0A", 2}},
  };
  for (const auto& c : cases) {
    GBuffer name("old");
    GCharCode code{GBuffer(c.code)};
    EXPECT_EQ(c.encoding->GetGlyphName(code, name), !c.name.empty()) << c.encoding->GetName().View() << c.name;
    EXPECT_EQ(name, c.name);
    // `code` still holds the code from above, so an unknown name must empty it rather than leave
    // it alone.
    c.encoding->GetCodeForGlyphName(GBuffer(c.name), code);
    EXPECT_EQ(code.View(), c.back) << c.encoding->GetName().View() << c.name;
  }
  GCharCode code;
  kASCII->GetCodeForGlyphName(GBuffer("eacute"), code);
  EXPECT_TRUE(code.IsEmpty());
  // The trailing space must count, since "Euro" alone is a known name.
  kUnicode->GetCodeForGlyphName(GBuffer("Euro "), code);
  EXPECT_TRUE(code.IsEmpty());

  GTable<GBuffer> names;
  GUnicodeEncoding::GetInstance()->GetGlyphNames(GCharCode(std::uint16_t{0x2701}), names);
  ASSERT_EQ(names.GetCount(), 2);
  EXPECT_EQ(names[1], "a1");
  // A code of three bytes has no names, and the two names from the call before must go.
  GUnicodeEncoding::GetInstance()->GetGlyphNames(GCharCode(0x010041, 3), names);
  EXPECT_TRUE(names.IsEmpty());
}

TEST(Encodings, SubstituteCharacters) {
  const GUnicodeEncoding* unicode = GUnicodeEncoding::GetInstance();
  const struct {
    // A `to` of 0 means that there is no substitute; the code then stays empty and its number is
    // 0.
    std::uint16_t from, to;
  } cases[] = {{0x00A0, 0x20}, {0x2160, 'I'}, {0x2F00, 0x4E00}, {0x3131, 0x1100},
               {0xFE4F, '_'},  {0x41, 0},     {0xFFFF, 0}};
  for (const auto& c : cases) {
    GCharCode code;
    EXPECT_EQ(unicode->GetSubstituteCode(GCharCode(c.from), code), c.to != 0) << c.from;
    EXPECT_EQ(code.ToNumber(), c.to);
  }
  GCharCode code;
  // The length belongs to the code: 0xA0 as one byte finds nothing, though 0x00A0 as two bytes
  // does.
  EXPECT_FALSE(unicode->GetSubstituteCode(GCharCode(std::uint8_t{0xA0}), code));
}

// The last case grows from two units to four, because Unicode bars U+1D15E from composition and
// normalizing leaves it decomposed.
TEST(Encodings, ComposeUnicode) {
  const struct {
    std::u16string_view in, out;
  } cases[] = {{u"e\u0301", u"\u00E9"},
               {u"", u""},
               {u"\u00E9\u3042", u"\u00E9\u3042"},
               {u"\U0001D15E", u"\U0001D157\U0001D165"}};
  for (const auto& c : cases) {
    GBuffer units = Units(c.in);
    GPlatformEncoding::GetSystemEncoding()->Normalize(units);
    EXPECT_EQ(ToUnits(units), c.out);
  }
  // The length is in bytes and ends at a zero unit; on a little-endian machine a search for a zero
  // byte would stop after one.
  EXPECT_EQ(kUnicode->CStringLength(reinterpret_cast<const char*>(u"AB")), 4);
}

TEST(Encodings, TheDefaultIsASCIIUntilChanged) {
  EXPECT_EQ(GEncoding::GetDefault(), kASCII);
  GEncoding::SetDefault(kUTF8);
  EXPECT_EQ(GString("\xC3\xA9").ToUTF8(), "\xC3\xA9");
  // Null brings ASCII back, which the tests that run later rely on.
  GEncoding::SetDefault(nullptr);
  EXPECT_EQ(GEncoding::GetDefault(), kASCII);
  EXPECT_FALSE(kASCII->HasName(GBuffer("asciiencoding")));
}

// The names are those of 8-bit locales, for machines that have them.
TEST(Encodings, FollowNoLocale) {
  for (const char* name : {"C", "C.utf8", "tr_TR.ISO-8859-9", "ja_JP.EUC-JP", "de_DE.ISO-8859-1"}) {
    // setlocale returns null for a locale that the machine lacks, and that one is skipped.
    if (!std::setlocale(LC_ALL, name)) continue;
    GString text = GString::FromUTF8("TITLE \u0130\u00C9");
    EXPECT_EQ(text.ToBuffer(kSystem), "TITLE \u0130\u00C9") << name;
    EXPECT_EQ(GString(GBuffer("\u3042"), kSystem), GString(GBuffer("\x82\xA0"), kJapanese)) << name;
    // Only the ASCII letters change; under a Turkish locale the C functions could treat 'I'
    // differently.
    text.ToLower();
    EXPECT_EQ(text.ToUTF8(), "title \u0130\u00C9") << name;
    // By code point U+00E4 would come after 'b', so -1 shows a linguistic order.
    EXPECT_EQ(GString::CompareLocalized(GString::FromUTF8("\u00E4"), GString("b"), false), -1) << name;
  }
  // "C" is the locale in which every C program starts.
  std::setlocale(LC_ALL, "C");
}

}  // namespace
