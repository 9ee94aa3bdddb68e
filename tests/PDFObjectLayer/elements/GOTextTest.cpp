/*
 * Checks text objects: where their glyphs stand, what box, baseline and ink they have, and how
 * changes, fonts and clipping reach them. LoadText puts content on a page with fonts of known
 * widths, so that positions can be worked out by hand; GOTextIterator then walks the glyphs one by
 * one. A change of the text state or a move begins a new text object, while plain show operators
 * in a row are gathered into one.
 */
#include "PDFObjectLayer/elements/GOText.h"

#include <cmath>

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "tests/PDFObjectLayer/TestVisitor.h"
#include "tests/PDFObjectLayer/shared/RoundTripTest.h"

namespace {

class GOTextTest : public RoundTripTest {
 protected:
  // F has the widths 250, 500 and 600 for the space, "A" and "B"; H and V take two bytes and are 500 wide.
  GOText& LoadText(const std::string& content) {
    // Code 32 gets 250 and the 32 codes up to "@" get 0; with "A" and "B" appended that makes the
    // 35 widths from FirstChar 32 to LastChar 66.
    std::string widths = "250";
    for (int code = '!'; code < 'A'; ++code) widths += " 0";
    // H and V share this description and differ only in their encoding, which makes one of them
    // write from left to right and the other downwards.
    const std::string composite =
        "/Subtype /Type0 /BaseFont /X /DescendantFonts [<< /Subtype /CIDFontType2 /BaseFont /X /DW 500"
        " /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >> >>]";
    Load(content,
         "/Font << /F << /Subtype /Type1 /BaseFont /Helvetica /FirstChar 32 /LastChar 66 /Widths [" + widths +
             " 500 600] >> /C << /Subtype /Type1 /BaseFont /Courier >> /S << /Subtype /Type1 /BaseFont /Symbol >>"
             " /H << /Encoding /Identity-H " +
             composite + " >> /V << /Encoding /Identity-V " + composite + " >> >>");
    return ObjectAt<GOText>(0);
  }
  // Where the glyphs of the page start; "|" ends a text.
  std::string GlyphOrigins() {
    std::ostringstream out;
    for (int i = 0; i < Page().GetContent()->GetObjectCount(); ++i) {
      // The sum with 0 keeps a negative zero from being written as "-0".
      for (GOTextIterator glyph(ObjectAt<GOText>(i)); glyph.Next();)
        out << glyph.GetGlyphMatrix().e + 0 << "," << glyph.GetGlyphMatrix().f + 0 << " ";
      out << "|";
    }
    return out.str();
  }
  static GQuad Square(double x, double y) {
    GQuad quad;
    GQuad::FromRect(quad, {x, y, x + 1, y + 1});
    return quad;
  }
};

TEST_F(GOTextTest, GlyphsStandWhereTheOperatorsPutThem) {
  // At size 10 an A moves by 5 and a B by 6. With 1 Tc 5 Tw 50 Tz the A takes (5 + 1) * 0.5 = 3
  // and the space (2.5 + 1 + 5) * 0.5 = 4.25, so the B stands at 7.25. TD also sets the leading to
  // 4, which the matrix doubles: the lines lie 8 apart. In V a glyph starts half its width to the
  // left and 0.88 of the size down, then moves down by 10; the second one is at -8.8 - 10 - 2.5 =
  // -21.3.
  const std::pair<const char*, const char*> cases[] = {
      {"(A) Tj (B) Tj", "0,0 5,0 |"},
      {"(A) Tj 2 Tc (BA) Tj", "0,0 |5,0 13,0 |"},
      {"(A) Tj [(A) 500 () 250 (B)] TJ (A) Tj", "0,0 |5,0 2.5,0 8.5,0 |"},
      {"1 Tc 5 Tw 50 Tz 3 Ts (A B) Tj", "0,3 3,3 7.25,3 |"},
      {"2 0 0 2 1 1 Tm 3 -4 TD (A) Tj T* (A) Tj (A) ' 1 2 ( A) \"", "7,-7 |7,-15 |7,-23 |7,-31 18,-31 |"},
      // A number at the end of an array counts at the size of its time, until the next move.
      {"[(A) -5000] TJ /F 20 Tf (B) Tj", "0,0 |55,0 |"},
      {"[(A) -5000] TJ /F 0 Tf (B) Tj /F 9 Tf (B) Tj", "0,0 |55,0 |55,0 |"},
      {"[(A) -5000] TJ 0 1 Td (B) Tj", "0,0 |0,1 |"},
      // Two bytes are no space; half a code shows .notdef.
      {"/H 10 Tf 9 Tw [<00200001> 250 <00> <0001>] TJ", "0,0 5,0 7.5,0 12.5,0 |"},
      {"/V 10 Tf [<0001> 250 <0001> 1000] TJ /V 20 Tf <0001> Tj", "-2.5,-8.8 -2.5,-21.3 |-5,-50.1 |"},
  };
  for (const auto& [content, origins] : cases) {
    LoadText(std::string("BT /F 10 Tf ") + content);  // and no ET
    EXPECT_EQ(GlyphOrigins(), origins) << content;
  }
}

TEST_F(GOTextTest, TheWalkDescribesEachGlyph) {
  GOTextIterator glyph(LoadText("BT /F 10 Tf [100 (A )] TJ ET"));
  ASSERT_TRUE(glyph.Next());
  GString text;
  EXPECT_TRUE(glyph.GetText(text));
  EXPECT_EQ(text.ToUTF8(), "A");
  // The number before a string belongs to its first glyph; the space that follows has none.
  EXPECT_EQ(glyph.GetDisplacement(), 100);
  EXPECT_EQ(glyph.GetGlyphWidth(), 0.5);
  EXPECT_GT(glyph.GetGlyphIndex(), 0);
  EXPECT_FALSE(glyph.GetGlyphOutline()->IsEmpty());
  ASSERT_TRUE(glyph.Next());
  EXPECT_EQ(glyph.GetDisplacement(), 0);
  EXPECT_EQ(glyph.GetByteOffset(), 1);
  // A space has an outline, only an empty one, so callers need not expect a null here.
  EXPECT_TRUE(glyph.GetGlyphOutline()->IsEmpty());
  EXPECT_FALSE(glyph.Next());
  // Asking again after the end must neither start over nor move the matrix.
  EXPECT_FALSE(glyph.Next());
  // The matrix ends up behind the last glyph: -1 for the number 100, 5 for the A and 2.5 for the
  // space.
  EXPECT_DOUBLE_EQ(glyph.GetTextMatrix().e, 6.5);

  GOTextIterator composite(LoadText("BT /H 10 Tf <00> Tj <00010002> Tj ET"));
  ASSERT_TRUE(composite.Next() && composite.Next() && composite.Next());
  // The lone byte was the first glyph, yet the error is still reported at the third: it sticks to
  // the walk.
  EXPECT_TRUE(composite.HasDecodingError());
  // The offset counts bytes within the string, not codes: the second code of the second string
  // starts at byte 2.
  EXPECT_EQ(std::tuple(composite.GetStringIndex(), composite.GetByteOffset(), composite.GetGlyphIndex()),
            std::tuple(1, 2, 2));
  EXPECT_EQ(GOText().GetGlyphCount(), 0);
}

TEST_F(GOTextTest, MissingOperandsAndFontsEndTheParse) {
  for (const auto& [content, code] :
       {std::pair("BT (A) Tj ET", GOCode::kNoFontSet), std::pair("BT 1 Td ET", GOCode::kWrongOperandCount)}) {
    try {
      LoadText(content);
      // Reached only when the load went through, as loading already parses the text.
      ADD_FAILURE() << content;
    } catch (const GException& failure) {
      EXPECT_EQ(failure.GetCode(), code);
    }
  }
}

TEST_F(GOTextTest, TheBoxIsThatOfGhostscript) {
  for (const char* content :
       {"2 0 0 2 20 30 cm BT /C 20 Tf 3 Ts 80 Tz [(Hg) -300 (A)] TJ ET", "BT /C 30 Tf 0 1 -1 0 90 20 Tm (Hg) Tj ET",
        "4 0 0 4 20 30 cm 1 j 2 w BT /C 1 Tf 20 0 0 20 0 0 Tm 1 Tr (Hg) Tj ET"}) {
    // The box is copied before Ask runs, so nothing is read from the text afterwards.
    const GRect box = LoadText(content).GetBoundingBox(kGOContentSpace);
    GRect ink;
    // sed strips the label and leaves the four numbers.
    std::istringstream(Ask("gs -q -sDEVICE=bbox -o - % 2>&1 | sed -n 's/.*HiResBoundingBox://p'")) >> ink.x0 >>
        ink.y0 >> ink.x1 >> ink.y1;
    for (const auto side : {&GRect::x0, &GRect::y0, &GRect::x1, &GRect::y1})
      EXPECT_NEAR(box.*side, ink.*side, 0.2) << content;
  }
}

TEST_F(GOTextTest, OnlyInkIsHit) {
  GOText& text = LoadText("BT /C 100 Tf (O) Tj ET");
  // The first square lies on the left side of the O, the second in its hollow.
  EXPECT_TRUE(text.Intersects(Square(6, 28)));
  EXPECT_FALSE(text.Intersects(Square(30, 28)));
  text.SetFillMode(kGONoFill);
  EXPECT_FALSE(text.Intersects(Square(30, 28)));
  GQuad crossing;
  // Reaches from outside across the left side of the letter into the hollow, so it touches the
  // outline even without paint.
  GQuad::FromRect(crossing, {-50, -50, 30, 28});
  EXPECT_TRUE(text.Intersects(crossing)) << "text that nobody sees still lies where it is";
  text.SetStroked(true);
  // A stroke 50 wide covers 25 on each side of the outline and so fills the hollow.
  text.SetLineWidth(50);
  EXPECT_TRUE(text.Intersects(Square(30, 28)));
}

TEST_F(GOTextTest, SizesAndBaseline) {
  GOText& text = LoadText("2 0 0 2 1 0 cm BT /F 10 Tf 3 0 0 3 5 5 Tm (AB) Tj ET");
  // The size 10 times 3 from the text matrix times 2 from the page.
  EXPECT_EQ(text.GetRenderedFontSize(), 60);
  EXPECT_NEAR(text.GetRenderedCapHeight(), 43, 2);
  // The text matrix does not scale the pen: the default width 1 is only doubled by cm.
  EXPECT_DOUBLE_EQ(text.GetTransformedLineWidth(), 2);
  const double width = text.GetBoundingBox(kGOContentSpace).GetWidth();
  text.SetRenderedFontSize(30);
  EXPECT_DOUBLE_EQ(text.GetBoundingBox(kGOContentSpace).GetWidth(), width / 2);
  GPoint start, end;
  ASSERT_TRUE(text.GetBaseline(start, end));
  // The text origin (5, 5) doubled and moved by 1.
  EXPECT_EQ(start, (GPoint{11, 10}));
  // At the halved size the 1.1 em of "AB" are 33 wide, and 11 + 33 = 44.
  EXPECT_DOUBLE_EQ(end.x, 44);

  ASSERT_TRUE(LoadText("BT /V 10 Tf <00010001> Tj ET").GetBaseline(start, end));
  // The baseline of vertical text begins at the text origin, not at the shifted origin of the
  // first glyph, and runs straight down by 10 per glyph.
  EXPECT_NEAR(std::fabs(start.x) + std::fabs(start.y) + std::fabs(end.x), 0, 1e-9);
  EXPECT_DOUBLE_EQ(end.y, -20);
}

TEST_F(GOTextTest, ChangesReachOneTextAndItsContent) {
  GOText& text = LoadText("BT /F 10 Tf (AAB) Tj 0 9 Td (B) Tj ET");
  GOCloneStrategyShallow strategy;
  const auto copy = GOClone(text, strategy);
  copy->SetFontSize(5);
  EXPECT_EQ(text.GetGlyphCount(), 3);
  // The copy took another size, but neither the text nor the page may notice.
  EXPECT_FALSE(Page().GetContent()->IsModified());

  // The first number is the string, the second the byte in it: the calls make 1 (A) 2 (AB) 3, and
  // the append adds 4 (B). String 4 is new and comes last. Removing string 1 drops AB and its 2;
  // the neighbours 3 and 4 are written as one 7, and (B) and (AA) as one string.
  text.InsertAdjustmentAt(0, 0, 1);
  text.InsertAdjustmentAt(0, 1, 2);
  text.InsertAdjustmentAt(1, 2, 3);
  text.AppendStringAfterAdjustment("B", 4);
  text.SetString(4, "AA");
  text.RemoveStringAt(1);
  text.SetFontSize(20);
  EXPECT_EQ(text.GetGlyphCount(), 4);
  EXPECT_TRUE(Page().GetContent()->IsModified());
  // The second text keeps size 10 and its place, though it took both from the same operators as
  // the first.
  EXPECT_EQ(OneLine(Rewrite()),
            "q 0 g BT 0 Tr /F 20 Tf 1 0 0 1 0 0 Tm [1(A)7(BAA)] TJ ET BT /F 10 Tf 1 0 0 1 0 9 Tm [(B)] TJ ET Q");
}

TEST_F(GOTextTest, TakesAnotherFontOrSaysWhyNot) {
  GOText& text = LoadText("BT /F 100 Tf (AAAB) Tj /C 9 Tf (A) Tj /S 9 Tf (a) Tj ET");
  const auto first = text.GetFont(), courier = ObjectAt<GOText>(1).GetFont();
  GOTextBase::FontError error;
  // The Symbol font has no code for the Latin letters of this text.
  EXPECT_FALSE(text.ReplaceFont(ObjectAt<GOText>(2).GetFont(), error));
  EXPECT_EQ(GOTextBase::GetFontErrorText(error).ToUTF8(), "Could not convert unicode to char codes");
  // Courier is 600 wide throughout, while the A of F is 500, so this call refuses where
  // ReplaceFont below accepts.
  EXPECT_FALSE(text.ReplaceFontFull(courier, false, true, error));
  EXPECT_EQ(error, GOTextBase::kWidthChanged);
  // A refused replacement must leave no trace, in the font or in the content.
  EXPECT_EQ(text.GetFont(), first);
  EXPECT_FALSE(Page().GetContent()->IsModified());
  EXPECT_TRUE(text.ReplaceFont(courier, error));
  EXPECT_EQ(text.GetFont(), courier);

  GString shown;
  EXPECT_TRUE(GOText(GString("Hi"), courier).GetUnicodeText(shown));
  EXPECT_EQ(shown.ToUTF8(), "Hi");
}

TEST_F(GOTextTest, TextClipsAddUp) {
  LoadText("BT /C 100 Tf 4 Tr (O) Tj 7 Tr (O) Tj ET BT 0 Tr (A) Tj ET");
  // The O in mode 7 only clips and is no object of its own; the O in mode 4 is filled as well.
  ASSERT_EQ(Page().GetContent()->GetObjectCount(), 2);
  // Clips of a text object take effect at its ET, so the first O is not cut by itself.
  EXPECT_FALSE(ObjectAt<GOText>(0).GetClipping());
  const auto& group = dynamic_cast<GOTextClippingGroup&>(*ObjectAt<GOText>(1).GetClipping());
  // Both letters count, and the area is their union: the second O starts at 60, so x = 66 is on
  // its left side, while x = 30 is in the hollow of the first.
  EXPECT_EQ(group.GetCount(), 2);
  EXPECT_GT(group.GetBounds(kGOContentSpace).GetWidth(), 100);
  EXPECT_TRUE(GOClippingObject::IntersectsClipArea(Square(66, 28), &group));
  EXPECT_FALSE(group.IntersectsRegion(Square(30, 28), true));
  EXPECT_FALSE(GOTextClippingGroup().Intersects(Square(0, 0)));
}

TEST_F(GOTextTest, APageIsVisitedWithoutKeepingIt) {
  struct : TestVisitor {
    void VisitText(GOText& text) override { starts.push_back(text.GetTextMatrix().e); }
    std::vector<double> starts;
  } visitor;
  visitor.GetProcessingStrategy().AddObjectTypes(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents));
  // Objects are handed out as the page is parsed; a visitor must not keep them.
  visitor.GetProcessingStrategy().SetParseWhileVisiting(true);
  LoadText("BT /F 10 Tf (A) Tj 0 g (B) Tj 0 g (A) Tj ET");
  // LoadText has already loaded the content, which has to go first, or the visit would use it and
  // the last check would prove nothing.
  Page().ReleaseCaches();
  Page().Accept(visitor);
  EXPECT_EQ(visitor.starts, (std::vector<double>{0, 5, 11}));
  EXPECT_FALSE(Page().GetLoadedContent());
}

}  // namespace
