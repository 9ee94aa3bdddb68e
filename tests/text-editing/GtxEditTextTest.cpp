#include "text-editing/edit/GtxEditText.h"

#include <sstream>

#include "PDFObjectActions/fixes/text/GOVChangeSplitText.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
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
  static void Insert(GtxEditText& text, const std::string& words, std::int32_t at, GtxPageEdits& edits) {
    for (const char c : words) EXPECT_TRUE(text.InsertCharacter(GString(std::string(1, c).c_str()), at++, edits));
  }
  // "first line|second line"
  std::string GetText() {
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
    ASSERT_EQ(glyphs.CountKinds(kGtxLineBreak), 1);
    GtxPageEdits edits;
    Insert(*text, "new ", 5, edits);  // before "two"
    EXPECT_EQ(text->GetCaret(), 9);
    text->Reflow(edits);
    EXPECT_EQ(glyphs.CountKinds(kGtxLineBreak), 1);
    const std::vector<GQuad> lines = text->GetRangeQuads(0, glyphs.GetLast());
    ASSERT_EQ(lines.size(), 2u);
    edits.Apply();
    text->ClearText(edits);
    edits.Apply();
    EXPECT_EQ(GetText(), "one new two|three four five") << angle;
  }
}

TEST_F(EditText, DeletingMovesWhatFollowsAndRefusesUnknownCharacters) {
  Open("20 100 Td (abc def ghi) Tj", 0);
  const auto text = Edit(GtxLayoutKind::kLine, GtxAlignment::kRight, 0);
  const GPoint end = text->GetGlyphs()[text->GetGlyphs().GetLast() - 1].end;
  GtxPageEdits edits;
  EXPECT_FALSE(text->InsertCharacter(GString::FromUTF8("日"), 1, edits));
  text->DeleteGlyphs(5, 8, edits);
  text->Reflow(edits);
  EXPECT_NEAR(text->GetGlyphs()[text->GetGlyphs().GetLast() - 1].end.x, end.x, 0.01);
  edits.Apply();
  EXPECT_EQ(GetText(), "abc ghi");
}

}  // namespace
