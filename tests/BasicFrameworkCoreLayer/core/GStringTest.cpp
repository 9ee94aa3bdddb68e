/*
 * Checks that a GString behaves as text whatever encoding its bytes are in. Strings are made from
 * UTF-8 literals, changed or combined, and mostly compared as UTF-8 again, while GetEncoding and
 * GetBytes show when the inner form has changed. Operations that need characters or mix encodings
 * move to the Unicode encoding; an empty string made without one has a null encoding.
 */
#include "BasicFrameworkCoreLayer/core/GString.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

GString Utf8(std::string_view utf8) { return GString::FromUTF8(utf8); }

const GEncoding* const kWide = GUnicodeEncoding::GetInstance();

TEST(GString, EqualTextsAreEqualInAnyEncoding) {
  // inEightBits tells whether the three single-byte encodings can hold the text. An "e" with a
  // combining accent cannot be held, as conversion does not join the two into one character.
  const struct {
    const char* utf8;
    bool inEightBits;
  } cases[] = {{"abc", true},
               {"caf\u00E9", true},
               {"cafe\u0301", false},
               {"6\u00F72 \u2212 10 % \U0001F600", false},
               {"", true}};
  for (const auto& c : cases) {
    const GString text = Utf8(c.utf8);
    // The casts give the braced list one element type, as the instances have different classes.
    for (const GEncoding* encoding : {static_cast<const GEncoding*>(GWinAnsiEncoding::GetInstance()),
                                      static_cast<const GEncoding*>(GMacRomanEncoding::GetInstance()),
                                      static_cast<const GEncoding*>(GPDFDocEncoding::GetInstance()), kWide,
                                      static_cast<const GEncoding*>(GPlatformEncoding::GetSystemEncoding())}) {
      GBuffer bytes;
      const bool whole = text.ConvertTo(bytes, encoding) == GEncoding::kComplete;
      const bool wide = encoding == kWide || encoding == GPlatformEncoding::GetSystemEncoding();
      EXPECT_EQ(whole, c.inEightBits || wide) << c.utf8 << encoding->GetName().View();
      // An incomplete conversion holds another text, so there is nothing to compare.
      if (!whole) continue;
      const GString other(bytes, encoding);
      EXPECT_EQ(text, other) << c.utf8 << encoding->GetName().View();
      // Equal strings need equal hashes although their bytes differ, or hashed lookups would miss
      // them.
      EXPECT_EQ(text.Hash(), other.Hash());
      EXPECT_FALSE(text < other || other < text);
    }
    EXPECT_NE(text, text + Utf8("!"));
  }
}

TEST(GString, KeepsOrConvertsItsEncoding) {
  const GString kept = GString::GStringFromCStringEncoding("abc", GASCIIEncoding::GetInstance());
  EXPECT_EQ(kept.GetEncoding(), GASCIIEncoding::GetInstance());
  EXPECT_EQ(kept.GetBytes(), "abc");
  // The last argument decides between keeping the given encoding and converting; three characters
  // then take 6 bytes.
  const GString converted = GString::GStringFromCStringEncoding("abc", GASCIIEncoding::GetInstance(), false);
  EXPECT_EQ(converted.GetEncoding(), kWide);
  EXPECT_EQ(converted.GetBytes().GetLength(), 6);
  EXPECT_EQ(kept, converted);

  GBuffer out("old");
  // Even an empty source replaces the old content of the output.
  EXPECT_EQ(GString().ConvertTo(out, kWide), GEncoding::kComplete);
  EXPECT_TRUE(out.IsEmpty());
  EXPECT_EQ(GString().Hash(), 0u);

  GString cleared = kept;
  cleared.Clear();
  EXPECT_EQ(cleared.GetEncoding(), nullptr);
  EXPECT_EQ(GString::GStringFromCStringEncoding(nullptr, kWide), GString());
  // The end has to be sought as a 16-bit zero: on a little-endian machine the second byte of "a"
  // is already zero.
  EXPECT_EQ(GString::GStringFromCStringEncoding(reinterpret_cast<const char*>(u"a\u00E9"), kWide), Utf8("a\u00E9"));
}

TEST(GString, JoinsAcrossEncodings) {
  const GString ascii("abc");
  const GString win(GBuffer("\xE9"), GWinAnsiEncoding::GetInstance());
  EXPECT_EQ((ascii + win).ToUTF8(), "abc\u00E9");
  // Neither encoding is kept when they differ; the result becomes Unicode. An empty side does not
  // count, so below the other side's encoding stays.
  EXPECT_EQ((ascii + win).GetEncoding(), kWide);
  EXPECT_EQ((ascii + ascii).GetBytes(), "abcabc");
  EXPECT_EQ((GString() + win).GetEncoding(), GWinAnsiEncoding::GetInstance());
  EXPECT_EQ((win + GString()).GetEncoding(), GWinAnsiEncoding::GetInstance());
  GString doubled = win;
  // Source and target are the same object, so the append must not read from a buffer it has just
  // moved or extended.
  doubled += doubled;
  EXPECT_EQ(doubled.GetBytes(), "\xE9\xE9");
  doubled.MakeUnicode();
  doubled += doubled;
  EXPECT_EQ(doubled.ToUTF8(), "\u00E9\u00E9\u00E9\u00E9");
}

TEST(GString, FindsAndReplaces) {
  const GString abc("abcabc");
  EXPECT_EQ(abc.Find(GString("b")), 1);
  // Searching converts the string in place although it is const, so its bytes change under a
  // caller who only called Find.
  EXPECT_EQ(abc.GetEncoding(), kWide);
  EXPECT_EQ(abc.Find(GString("b"), 2), 4);
  // Position 7 lies past the end of six characters and finds nothing.
  EXPECT_EQ(abc.Find(GString("b"), 7), -1);
  EXPECT_EQ(abc.Find(GString("")), 0);
  EXPECT_EQ(abc.FindChar('c', 3), 5);
  EXPECT_EQ(abc.FindLastChar('a'), 3);
  // For a backward search the second argument is the last position looked at: from 2 the nearest
  // "a" is at 0.
  EXPECT_EQ(abc.FindLastChar('a', 2), 0);
  const std::uint16_t set[] = {'a', 'b'};
  EXPECT_EQ(abc.FindFirstNotOf(set, 2), 2);
  EXPECT_EQ(abc.FindFirstOf(set, 2, 2), 3);
  // With an empty set each position qualifies, so the start comes back, even beyond the end.
  EXPECT_EQ(abc.FindFirstNotOf(set, 0, 9), 9);
  // U+6100 U+0061 holds the bytes of "a" also at an odd place
  EXPECT_EQ(Utf8("\u6100a").Find(GString("a")), 1);

  // Inserted text is not searched again, or "a" to "aa" would never end. An empty search text
  // replaces nothing, although Find reports it at 0.
  const struct {
    const char *text, *from, *to, *result;
    int start;
    bool found;
  } cases[] = {
      {"aXa", "a", "aa", "aaXaa", 0, true}, {"aXa", "a", "aa", "aXaa", 1, true},
      {"aXa", "", "b", "aXa", 0, false},    {"aXa", "b", "c", "aXa", 0, false},
      {"aXa", "aXa", "", "", 0, true},      {"\u00E9t\u00E9", "\u00E9", "e", "ete", 0, true},
  };
  for (const auto& c : cases) {
    GString text = Utf8(c.text);
    EXPECT_EQ(text.Replace(c.start, Utf8(c.from), Utf8(c.to)), c.found) << c.text;
    EXPECT_EQ(text.ToUTF8(), c.result);
  }
  GString chars("a.b.c");
  EXPECT_TRUE(chars.ReplaceChar(2, '.', '/'));
  EXPECT_EQ(chars.ToUTF8(), "a.b/c");
  EXPECT_FALSE(chars.ReplaceChar(0, 'x', 'y'));
}

TEST(GString, CutsAndInserts) {
  const GString text("abcd");
  // A count of -1 means up to the end. Too large counts are cut, while other negative values or a
  // start outside the text give an empty string.
  const struct {
    int start, count;
    const char* result;
  } cases[] = {{1, -1, "bcd"}, {1, 10, "bcd"}, {1, 0, ""},  {1, 2, "bc"},
               {4, 1, ""},     {5, 1, ""},     {0, -2, ""}, {-1, 2, ""}};
  for (const auto& c : cases) EXPECT_EQ(text.Mid(c.start, c.count).ToUTF8(), c.result) << c.start << ' ' << c.count;

  GString changed = text;
  changed.Insert(2, Utf8("\u00E9"));
  changed.InsertChar(5, '!');
  // The text has six characters by now, so 7 is past the end and the call changes nothing; 5 was
  // just the end and appended.
  changed.InsertChar(7, '?');
  EXPECT_EQ(changed.ToUTF8(), "ab\u00E9cd!");
  changed.Remove(1, 2);
  // "acd!" loses everything from position 2, as the count is cut to what is there; position 9 then
  // removes nothing.
  changed.Remove(2, 100);
  changed.Remove(9, 1);
  EXPECT_EQ(changed.ToUTF8(), "ac");

  GString mixed = Utf8("aZ\u00DF\u00E9");
  // Only the letters A to Z change case; others stay as they are.
  mixed.ToUpper();
  EXPECT_EQ(mixed.ToUTF8(), "AZ\u00DF\u00E9");
  mixed.ToLower();
  EXPECT_EQ(mixed.ToUTF8(), "az\u00DF\u00E9");
}

TEST(GString, FillsPlaceholders) {
  // Each "%s" takes the next argument, independent of numbered ones: in "%s %2 %s %s" they take a
  // and b, and the third stays as written. A number without an argument stays too.
  const struct {
    const char *text, *result;
  } cases[] = {
      {"%2 of %1", "b of a"},
      {"%s and %s", "a and b"},
      {"%s %2 %s %s", "a b b %s"},
      {"%3", "%3"},
      {"100%", "100%"},
      {"%1%1", "aa"},
      {"%%1", "%a"},
      {"\u00E9 %1", "\u00E9 a"},
      {"%0 %x", "%0 %x"},
      {"", ""},
  };
  for (const auto& c : cases) {
    GString text = Utf8(c.text);
    text.Format2(GString("a"), GString("b"));
    EXPECT_EQ(text.ToUTF8(), c.result);
  }
  GString text("%1 %2");
  text.Format2(GString("%2"), GString("b"));
  EXPECT_EQ(text.ToUTF8(), "%2 b");  // what was filled in is no placeholder
}

}  // namespace
