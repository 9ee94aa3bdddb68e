/*
 * These tests load a small page, change its text through a GtxEditText and check what the saved
 * page then holds or looks like. Open or Load writes the content stream, a split pass runs over
 * the page, and Edit gathers the page's texts, so the page must be ready before Edit is called.
 * Insertions and deletions change the editor's glyphs and are collected in a GtxPageEdits; Reflow
 * lays the lines out again, and Apply comes last. Glyph positions count from 1, so in "one two"
 * the "t" is 5. GetText and GetPicture save the document and let command-line tools read it back,
 * independently of the editor.
 */
#include "text-editing/edit/GtxEditText.h"

#include <sstream>

#include "PDFObjectActions/fixes/text/GOVChangeSplitText.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"

namespace {

constexpr const char* kHelvetica = "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >>";

class EditText : public ContentTest {
 protected:
  EditText() { InstallLibraryFonts(); }

  // On a page that the angle turns about its middle.
  void Open(const std::string& lines, double angle) {
    const GMatrix turn = GMatrix::TransformAboutPoint(GMatrix::Rotation(angle), {100, 100});
    std::ostringstream content;
    // Fixed notation is needed because PDF numbers have no exponents: at 180 degrees the sine
    // comes out near 1e-16 rather than 0, and the default format would write it with an "e".
    content << std::fixed << turn.a << ' ' << turn.b << ' ' << turn.c << ' ' << turn.d << ' ' << turn.e << ' ' << turn.f
            << " cm BT /F 10 Tf " << lines << " ET";
    Load(content.str(), kHelvetica);
    const auto document = GOContextGuard::GOContextGuardDocument(*document_);
    GOVChangeSplitInCharacters split;
    GOVNested::RunOnAll(split, Page());
  }
  std::unique_ptr<GtxEditText> Edit(GtxLayoutKind kind, GtxAlignment alignment, double angle) {
    return std::make_unique<GtxEditText>(GtxGatherTexts(Page()), GtxEditTextLayout::Create(kind, alignment, angle),
                                         Page().GetDefaultMatrix(), false);
  }
  // Feeds the words byte by byte, so they must be ASCII. Each character goes one position after
  // the last: "new " at 5 fills 5 to 8 and leaves the caret at 9.
  static void Insert(GtxEditText& text, const std::string& words, std::int32_t at, GtxPageEdits& edits) {
    for (const char c : words) EXPECT_TRUE(text.InsertCharacter(GString(std::string(1, c).c_str()), at++, edits));
  }
  // Gives a checksum of the page's grey pixels, so two pages that look the same give equal strings
  // whatever their content streams say. The content is updated first because the saved file is
  // what gets drawn.
  std::string GetPicture() {
    Page().UpdateContent(true);
    const std::string file = Save(*document_).GetNative();
    ExpectSound(GPathName(file));
    return Run("pdftoppm -r 72 -gray " + file + " | od -An -v -tu1 -w200 | cksum");
  }
  // "first line|second line"
  std::string GetText() {
    // The pipeline drops form feeds, trailing blanks and empty lines, then joins the lines with
    // "|", so an expected string shows where each line breaks.
    Page().UpdateContent(true);
    const std::string file = Save(*document_).GetNative();
    ExpectSound(GPathName(file));
    return Run("mutool draw -F text " + file +
               " 2> /dev/null | tr -d '\\f' | sed 's/ *$//' | grep . | paste -sd '|' | tr -d '\\n'");
  }
};

TEST_F(EditText, ACenteredParagraphTakesNewWordsAtAnyAngle) {
  for (const double angle : {0.0, 30.0, 180.0}) {
    Open("60 120 Td (one two three ) Tj 12 -12 Td (four five) Tj", angle);
    const auto text = Edit(GtxLayoutKind::kParagraph, GtxAlignment::kCenter, angle);
    const GtxGlyphs& glyphs = text->GetGlyphs();
    // Makes sure that both lines were gathered into one paragraph before anything is edited.
    ASSERT_EQ(glyphs.CountKinds(kGtxLineBreak), 1);
    GtxPageEdits edits;
    Insert(*text, "new ", 5, edits);  // before "two"
    EXPECT_EQ(text->GetCaret(), 9);
    text->Reflow(edits);
    EXPECT_EQ(glyphs.CountKinds(kGtxLineBreak), 1);
    // One quad comes back for each line the range touches, hence two for the whole text.
    const std::vector<GQuad> lines = text->GetRangeQuads(0, glyphs.GetLast());
    ASSERT_EQ(lines.size(), 2u);
    edits.Apply();
    // The page is read only after the editor's text was cleared and the edits applied a second
    // time, so the words already written must survive that. The first line has no room for "new",
    // so "three" has moved down.
    text->ClearText(edits);
    edits.Apply();
    EXPECT_EQ(GetText(), "one new two|three four five") << angle;
  }
}

TEST_F(EditText, WordsStayApartWhereALineEndedWithoutABlank) {
  // In each case "three" moves down and meets "four". The line break stood for a blank, so one
  // must appear between them, also after a comma; after a hyphen the parts join directly, as in
  // "three-four".
  const struct {
    std::string first, second, expected;
  } cases[] = {{"one two three", "four five", "one new two|three four five"},
               {"one two three,", "four five", "one new two|three, four five"},
               {"one two three-", "four", "one new two|three-four"}};
  for (const auto& [first, second, expected] : cases) {
    Open("60 120 Td (" + first + ") Tj 0 -12 Td (" + second + ") Tj", 0);
    const auto text = Edit(GtxLayoutKind::kParagraph, GtxAlignment::kLeft, 0);
    GtxPageEdits edits;
    Insert(*text, "new ", 5, edits);
    text->Reflow(edits);
    edits.Apply();
    EXPECT_EQ(GetText(), expected);
  }
  // The only blank is the one between the lines.
  Open("60 120 Td (one) Tj 0 -12 Td (two) Tj", 0);
  const auto text = Edit(GtxLayoutKind::kParagraph, GtxAlignment::kLeft, 0);
  // A wider box lets both words fit on one line, so Reflow alone has to turn the line break into a
  // blank.
  text->GetLayout().MoveBoxEdge(*text, GtxEditTextLayout::Edge::kRight, {100, 0});
  GtxPageEdits edits;
  text->Reflow(edits);
  edits.Apply();
  EXPECT_EQ(GetText(), "one two");
}

TEST_F(EditText, DeletingMovesWhatFollowsAndRefusesUnknownCharacters) {
  Open("20 100 Td (abc def ghi) Tj", 0);
  const auto text = Edit(GtxLayoutKind::kLine, GtxAlignment::kRight, 0);
  // Taken before the edit, as the glyph before GetLast is the last character. With right alignment
  // its end must stay where it is while the rest of the line closes up.
  const GPoint end = text->GetGlyphs()[text->GetGlyphs().GetLast() - 1].end;
  GtxPageEdits edits;
  // Helvetica has no such character, so the insertion is refused and must leave the text as it
  // was; the final "abc ghi" would show a stray glyph.
  EXPECT_FALSE(text->InsertCharacter(GString::FromUTF8("日"), 1, edits));
  // Both ends are included: 5 to 7 are "def" and 8 is the blank after it.
  text->DeleteGlyphs(5, 8, edits);
  text->Reflow(edits);
  EXPECT_NEAR(text->GetGlyphs()[text->GetGlyphs().GetLast() - 1].end.x, end.x, 0.01);
  edits.Apply();
  EXPECT_EQ(GetText(), "abc ghi");
}

// Each draws under the text "A" or "AB", which clips.
TEST_F(EditText, NewCharactersJoinTheClipOfTheirNeighbours) {
  // Text mode 7 paints nothing and only adds the letters to the clip, so these fills show just
  // inside them. A new character that missed the clip would be missing from the picture.
  const std::string draw = " 0 0 200 100 re f q 20 20 120 120 re W n 0 100 200 100 re f Q";
  const struct {
    const char* before;
    std::string text;
  } cases[] = {{"", "A"}, {"", "AB"}, {"15 15 100 180 re W n ", "A"}, {"15 15 100 180 re W n ", "AB"}};
  const auto write = [&](const char* before, const std::string& text) {
    return std::string(before) + "BT /F 60 Tf 7 Tr 10 80 Td (" + text + ") Tj ET" + draw;
  };
  for (const auto& [before, old] : cases) {
    // The page written with "ll" from the start is the measure; the edited page must give the same
    // checksum.
    Load(write(before, old + "ll"), kHelvetica);
    const std::string expected = GetPicture();
    Load(write(before, old), kHelvetica);
    const auto document = GOContextGuard::GOContextGuardDocument(*document_);
    GOVChangeSplitInCharacters split;
    GOVNested::RunOnAll(split, Page());
    const auto text = Edit(GtxLayoutKind::kLine, GtxAlignment::kLeft, 0);
    const std::int32_t end = text->GetGlyphs().GetLast();
    GtxPageEdits edits;
    // For "A", end is 2: the two "l" go to 2 and 3 and "M" to 4, which the next line deletes
    // again. A character added and removed before Apply must leave no trace in the clip.
    Insert(*text, "llM", end, edits);
    text->DeleteGlyphs(end + 2, end + 2, edits);
    text->Reflow(edits);
    edits.Apply();
    EXPECT_EQ(GetPicture(), expected) << before << old;
  }
}

TEST_F(EditText, TheFirstCharacterOfAPageTakesTheUsualLook) {
  Load("");
  const auto text = Edit(GtxLayoutKind::kLine, GtxAlignment::kLeft, 90);
  GtxPageEdits edits;
  // An empty page has no neighbour whose look could be taken, and makeText isn't set yet, so this
  // must fail.
  EXPECT_FALSE(text->InsertCharacter(GString("a"), 1, edits, &Page()));
  // The settings are shared by the whole process, so makeText is set back to null below, lest
  // later tests find it.
  auto& make = GtxDefaultTextSettings::Get().makeText;
  make = [](const GString& character, GOPage& page) {
    const GADoc& doc = page.GetDocument().GetGADocRefConst();
    auto made = std::make_unique<GOText>(
        character, GOObjectFactory::GetInstance()->CreateFontResourceByName(GString("NimbusSans-Regular"), doc, {}));
    made->SetFontSize(GtxDefaultTextSettings::Get().fontSize);
    return made;
  };
  EXPECT_TRUE(text->InsertCharacter(GString("a"), 1, edits, &Page()));
  make = nullptr;
  // Neither the page nor makeText is given now: with "a" in place, further characters must go in
  // without them.
  Insert(*text, "b c", 2, edits);
  text->Reflow(edits);
  edits.Apply();
  EXPECT_EQ(GetText(), "ab c");
  // "a" is glyph 1 and "c" glyph 4. At 90 degrees the line runs upwards, so x stays and y grows.
  EXPECT_NEAR(text->GetGlyphs()[4].start.x, text->GetGlyphs()[1].start.x, 0.01);
  EXPECT_GT(text->GetGlyphs()[4].start.y, text->GetGlyphs()[1].start.y + 10);
}

}  // namespace
