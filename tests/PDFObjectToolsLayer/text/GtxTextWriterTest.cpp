/*
 * Tests how text becomes lines on a page: where lines break, in which order letters are written
 * when they run from the right, when a font has to join them, and what ends up in the document.
 * The first tests work on plain strings. Those on TextWriter start from an empty page, measure
 * text, place the result and then look at the page's objects or at what Poppler's tools read from
 * the saved file.
 */
#include "PDFObjectToolsLayer/text/GtxTextWriter.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectToolsLayer/text/GtxBreakLines.h"
#include "PDFObjectToolsLayer/text/GtxFontSubsets.h"
#include "PDFObjectToolsLayer/text/GtxJoinedLine.h"
#include "PDFObjectToolsLayer/text/GtxWritingOrder.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"

namespace {

TEST(GtxBreakLines, EndsLinesBehindWordsAndSplitsOnlyWideOnes) {
  // A space at the end of a line takes no room: "one two " is 8 characters but fits 7. A word is
  // split only if it is wider than a whole line, and then starts on a new one, as in "ab
  // |abcd|efgh |i". A width of 0 still gives one character per line.
  constexpr struct {
    const char* text;
    double width;  // in characters
    const char* lines;
  } kRows[] = {{"one two three", 7, "one two |three"},
               {"one two three", 3, "one |two |thr|ee"},
               {"well-known fact", 6, "well-|known |fact"},
               {"abcdefgh", 3, "abc|def|gh"},
               {"ab abcdefgh i", 4, "ab |abcd|efgh |i"},
               {"   a", 2, "   |a"},
               {"", 2, ""},
               {"ab", 0, "a|b"}};
  for (const auto& row : kRows) {
    const std::string text = row.text;
    std::vector<GtxBreakGlyph> glyphs;
    for (const char c : text) {
      glyphs.push_back({1, c == ' '            ? GtxBreakKind::kSpace
                           : GtxIsWordBreak(c) ? GtxBreakKind::kWordBreak
                                               : GtxBreakKind::kCharacter});
    }
    std::string lines;
    std::size_t start = 0;
    // Ends are exclusive indices of glyphs and, with one glyph per character, of the string too.
    // Text behind the last end would be absent from `lines`, so the comparison covers it as well.
    for (const std::size_t end : GtxBreakLines(glyphs, row.width)) {
      lines += (start > 0 ? "|" : "") + text.substr(start, end - start);
      start = end;
    }
    EXPECT_EQ(lines, row.lines);
  }
}

class TextWriter : public ContentTest {
 protected:
  TextWriter() {
    // The font is asked for by name and created in the loaded document, so installing and loading
    // both come before it.
    InstallLibraryFonts();
    Load("");
    font_ = GOObjectFactory::GetInstance()->CreateFontResourceByName(GString("NimbusSans-Regular"), Doc(), {});
  }

  GtxTextWriter::Font font_;
};

TEST(GtxWritingOrder, TurnsStretchesRoundAndJoinsLetters) {
  // A Hebrew stretch is turned round with its brackets mirrored, while the digits of 12 keep their
  // order. In the last row four Arabic letters become three joined forms, since lam and alef share
  // one.
  constexpr struct {
    const char16_t *read, *written;
  } kRows[] = {{u"cafe\u0301 (1)", u"caf\u00E9 (1)"},
               {u"a \u05D0\u05D1(\u05D2) 12.pdf", u"a 12 (\u05D2)\u05D1\u05D0.pdf"},
               // Fonts draw the points of a Hebrew letter over what follows them.
               {u"\u05D1\u05B0\u05D0", u"\u05D0\u05B0\u05D1"},
               {u"\u0628\u0628\u0644\u0627 x", u"\uFEFC\uFE92\uFE91 x"}};
  for (const auto& [read, written] : kRows) {
    const GtxWritingOrder order(read);
    std::u16string line;
    // Positions count in GetText and not in `read`, because composing can shorten the text: e and
    // its accent become one, so 9 units become 8. The stretches are appended in the order in which
    // they stand from left to right.
    for (const auto& [start, end, isFromRight] : order.GetStretches(0, order.GetText().size()))
      line += GtxWritingOrder::Write(order.GetText().substr(start, end - start), isFromRight);
    EXPECT_TRUE(line == written);
  }
  // The first letter sets the direction of the whole line. After Hebrew the "!" goes to the far
  // left; after Latin it stays at the right end.
  EXPECT_EQ(GtxWritingOrder::WriteLine(GString::FromUTF8("שלום, Ana!")).ToUTF8(), "!Ana ,םולש");
  EXPECT_EQ(GtxWritingOrder::WriteLine(GString::FromUTF8("Ana, שלום!")).ToUTF8(), "Ana, םולש!");
  // A soft hyphen within the line is not written.
  EXPECT_EQ(GtxWritingOrder::WriteLine(GString::FromUTF8("co\u00ADop")).ToUTF8(), "coop");
}

TEST(GtxWritingOrder, LeavesToTheFontWhatLettersOneByOneMisspell) {
  // Hindi consonants alone can be written one by one, but the short i has to move before its
  // letter. Plain Arabic joins through the forms that Unicode has for its letters; a mark over a
  // letter, or a letter without such forms, needs the font.
  constexpr struct {
    const char* text;
    bool needsFont;
  } kRows[] = {{"café", false}, {"वचन", false}, {"हि", true},     {"שלום", false},
               {"شادی", false}, {"محمّد", true}, {"سلێمانی", true}};  // the last is Kurdish
  for (const auto& [text, needsFont] : kRows)
    EXPECT_EQ(GtxWritingOrder::NeedsJoiningFont(GString::FromUTF8(text)), needsFont) << text;
}

TEST_F(TextWriter, ShowsEveryAlphabetOfItsFontWithinItsColumn) {
  constexpr double kLeft = 20, kRight = 120, kTop = 190, kSize = 10, kGap = 2;
  const std::string words = "Zażółć gęślą jaźń Ελλάδα Россия";
  GtxTextWriter writer(font_, kSize, kGap, GOColor::Gray(0));
  // The words need two lines in the 100 units, and "\r\n" counts as one break before the third.
  // The gap lies only between lines, so the height is 3 * 10 + 2 * 2 = 34.
  const GtxTextWriter::Lines lines = writer.Measure(GString::FromUTF8(words + "\r\n\xF0\x9F\x98\x80"), kRight - kLeft);
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(writer.GetHeight(lines), 3 * kSize + 2 * kGap);
  writer.Place(lines, kLeft, kRight, kTop, GtxTextWriter::Alignment::kCenter, *Page().GetContent());
  GtxFontSubsets subsets;
  // Collecting reads the text that was just placed, so it comes after Place, and the subsets are
  // applied before the file is saved.
  subsets.Collect(*Page().GetContent(), 0);
  Page().UpdateContent(true);
  subsets.Apply();

  const std::string file = Save(*document_).GetNative();
  ExpectSound(GPathName(file));
  // Line ends are squeezed to spaces, so that wrapping doesn't matter. The emoji, which the font
  // lacks, comes out as "?".
  EXPECT_EQ(Run("pdftotext " + file + " - | tr -s '\\n\\f ' ' '"), words + " ? ");
  // Counted from the end, past the two fields of the object ID, these columns say embedded, subset
  // and with a Unicode map. A single line means a single font.
  EXPECT_EQ(Run("pdffonts " + file + " | awk 'NR > 2 { print $(NF - 4), $(NF - 3), $(NF - 2) }'"), "yes yes yes\n");
  // Prints the words that begin left of 20 or end right of 120, so no output means that all are
  // inside the column.
  EXPECT_EQ(
      Run("pdftotext -bbox " + file +
          " - | sed -n 's/.*xMin=\"\\([^\"]*\\)\".*xMax=\"\\([^\"]*\\)\".*/\\1 \\2/p' | awk '$1 < 20 || $2 > 120'"),
      "");
}

// The font knows how: the short i stands before its letter, and the letters of "ksha" are one glyph.
TEST_F(TextWriter, JoinsAndOrdersTheLettersOfHindi) {
  InstallFontFolder("/usr/share/fonts/truetype/lohit-devanagari");
  const GString first = GString::FromUTF8("हि"), joined = GString::FromUTF8("क्ष");
  const auto font = GOObjectFactory::GetInstance()->CreateFontResourceByName(GString("Lohit-Devanagari"), Doc(),
                                                                             {.text = first + joined});
  ASSERT_TRUE(font);
  const auto ordered = GtxJoinLine(first, font, 20), single = GtxJoinLine(joined, font, 20);
  ASSERT_TRUE(ordered.size() == 1 && single.size() == 1);
  GString written;
  // The text of the object follows the order of its glyphs, so the vowel sign comes out before the
  // letter it was typed behind.
  EXPECT_TRUE(ordered.front()->GetUnicodeText(written));
  EXPECT_EQ(written.ToUTF8(), "िह");
  EXPECT_EQ(single.front()->GetGlyphCount(), 1);
  const auto alone = GtxJoinLine(GString::FromUTF8("ि"), font, 20);
  ASSERT_EQ(alone.size(), 1u);
  // Shapers commonly put such a circle under a sign without a letter, which would make two glyphs.
  EXPECT_EQ(alone.front()->GetGlyphCount(), 1);  // without a dotted circle

  GtxTextWriter writer(font, 20, 0, GOColor::Gray(0));
  const GtxTextWriter::Line line = writer.MeasureLine(joined);
  writer.PlaceLine(line, {5, 5}, 0, *Page().GetContent());
  ASSERT_EQ(Page().GetContent()->GetObjectCount(), 1);
  EXPECT_EQ(dynamic_cast<GOText&>(Page().GetContent()->GetObjectAt(0)).GetGlyphCount(), 1);
  EXPECT_LT(line.width, 20);
  // They don't come apart beside text from the right, nor at the end of a line.
  const auto& runs = writer.MeasureLine(GString::FromUTF8("שלום") + joined).runs;
  EXPECT_TRUE(std::ranges::any_of(runs, [](const auto& run) { return !run.joined.empty(); }));
  // Just too narrow for both syllables. A break between single characters could leave the second
  // letter here without its sign; the first line has to hold one whole syllable instead.
  const double width = writer.MeasureLine(first + first).width * 0.95;
  EXPECT_EQ(writer.Measure(first + first, width).front().runs.front().joined, u"हि");
}

}  // namespace
