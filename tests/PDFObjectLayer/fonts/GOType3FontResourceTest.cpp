/*
 * Builds small documents around a Type 3 font, whose glyphs are content streams, and checks what
 * the object layer reads from them and writes back after an edit. A test loads a page and either
 * queries the font directly or lets a collector walk the page and recolour glyph paths or text.
 * Edits reach the document only with UpdateContent, after which the text may refer to another font
 * object than before. Since the main font has no /Resources, names used in its glyphs come from
 * the page, so queries about glyph content mostly run under a page guard. Two tests also render
 * the saved file and compare one pixel.
 */
#include "PDFObjectLayer/fonts/GOType3FontResource.h"

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOType3FontResourceTest : public ContentTest {
 protected:
  // Codes a and b show a red square, c a shape, d the font's own a, e something damaged.
  GSharedObject<GOType3FontResource> LoadFont(const std::string& entries = "") {
    // The widths differ from the d0 and d1 operators on purpose: 1005 against 1000 for b, 499.5
    // against 500 for c. The font dictionary ends its /CharProcs with the given entries, so a test
    // decides what /bad is; without an entry, code e names a glyph that has no procedure. Streams
    // 14 and 16 are there in any case, for tests to point to.
    Load("BT /F 100 Tf (ac) Tj ET", "/Font << /F 10 0 R >> /ExtGState << /G << /LW 2 >> >>",
         "10 0 obj << /Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 1000 1000] "
         "/FirstChar 97 /LastChar 101 /Widths [1000 1005 500 0 0] /Encoding << /Differences [97 /red /red /shape /own "
         "/bad] >> "
         "/CharProcs << /red 11 0 R /shape 12 0 R /own 13 0 R " +
             entries + " >> /ToUnicode 15 0 R >> endobj " +
             StreamObject(11, "", "1000 0 d0 1 0 0 rg 0 0 900 900 re f") +
             StreamObject(12, "", "499.5 0 0 0 400 300 d1 /G gs 0 0 400 300 re f") +
             StreamObject(13, "", "0 0 d0 BT /F 1 Tf (a) Tj ET") + StreamObject(14, "", "7 0 d0 /Missing Do") +
             StreamObject(16, "", "500 0 -9999 -9999 9999 9999 d1 100 100 400 300 re f") +
             StreamObject(
                 15, "",
                 "/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /U def /CMapType 2 def "
                 "1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfchar <63> <0078> endbfchar endcmap end "
                 "end"));
    return GOObjectFactory::GetInstance()->GetFontResource<GOType3FontResource>(
        GADict::FromObject(Doc().GetObject(10)));
  }
};

// Paints the paths of coloured glyphs blue.
class GlyphPainter final : public GOVCollector {
 public:
  GlyphPainter() : GOVCollector(GOText::kTypes | GOPath::kTypes | GOType3FontResource::kTypes) {}
  // Runs ahead of the glyph's paths, so the flag set here holds for the VisitPath calls that
  // follow. A d1 glyph is only a shape that takes the colour of its text, and its paths must be
  // left as they are.
  void BeginType3GlyphContent(GOType3GlyphContent& glyph) override {
    ++glyphs;
    isColored = !glyph.IsShapeOnly();
  }
  void VisitPath(GOPath& path) override {
    // Keeps the colour space and replaces only the components, so the path needs a space with
    // three of them, as rg gives.
    if (paints && isColored) path.SetFillColor(GOColor(path.GetFillColor().GetColorSpace(), std::array{0.0, 0.0, 1.0}));
  }

  bool paints = true, isColored = false;
  int glyphs = 0;
};

TEST_F(GOType3FontResourceTest, GlyphsStateTheirWidthsAndBoxes) {
  const auto font = LoadFont();
  const auto page = GOContextGuard::GOContextGuardPage(&Page());
  // The box of c is what its d1 operator states. d0 has no box, so for a the font's /FontBBox
  // counts, although the glyph paints only 900 units each way.
  EXPECT_EQ(font->GetGlyphBounds('c'), (GRect{0, 0, 400, 300}));
  EXPECT_EQ(font->GetGlyphBounds('a'), (GRect{0, 0, 1000, 1000}));
  EXPECT_EQ(font->GetGlyphContentForCode('e'), nullptr);
  EXPECT_FALSE(font->HasWidthMismatch());
  // Shows where the tolerance ends: 1005 against the glyph's 1000 was still no mismatch, 1005.01
  // is one. The dictionary is changed behind the font's back, so the caches must go before the
  // font sees it.
  font->GetDictionary().GetArray("Widths"_name).SetAt(1, GANumber(Doc(), 1005.01));
  font->ResetCaches();
  EXPECT_TRUE(font->HasWidthMismatch());
  // Only the codes in the given string count, and the wrong width belongs to b.
  EXPECT_FALSE(font->HasWidthMismatchIn(GBuffer("ac")));
  // Takes the widths from the glyphs again, so b goes from 1005.01 to 1000. The codes d and e fall
  // off the end, and /LastChar drops from 101 to 99.
  font->UpdateWidths();
  EXPECT_EQ(font->GetLastChar(), 'c');
  EXPECT_EQ(font->GetWidth('b'), 1000);
  EXPECT_EQ(font->GetWidth('c'), 500);

  const auto other = GMakeShared<GFEncodingSimple>();
  // An encoding that leads to none of the font's glyphs is refused. Once code 1 names shape, the
  // same encoding is accepted, and width and content follow the glyph name to the new code.
  EXPECT_THROW(font->SetEncoding(other, false), GOException);
  other->SetDifference(1, GBuffer("shape"));
  font->SetEncoding(other, false);
  EXPECT_EQ(font->GetWidth(1), 500);
  EXPECT_EQ(font->GetGlyphContentForCode(1), font->GetGlyphContent(GBuffer("shape")));
}

TEST_F(GOType3FontResourceTest, GlyphsReachAsFarAsTheyPaint) {
  const auto font = LoadFont("/bad 16 0 R");
  const auto page = GOContextGuard::GOContextGuardPage(&Page());
  // The stated box, -9999 to 9999, is far larger than the painting. The result is the painted
  // rectangle 100 100 400 300 given as edges: 100 + 400 = 500 and 100 + 300 = 400.
  EXPECT_EQ(font->GetGlyphBounds('e'), (GRect{100, 100, 500, 400}));
}

TEST_F(GOType3FontResourceTest, EachGlyphIsVisitedOnceAlsoBesideADamagedOne) {
  const auto font = LoadFont("/bad 14 0 R");
  GlyphPainter visitor;
  visitor.paints = false;
  Page().Accept(visitor);
  // The page shows only a and c, so the walk also takes in glyphs that no text uses. The glyph own
  // shows text in this very font, which must not start the walk over again.
  EXPECT_EQ(visitor.glyphs, 4);
  EXPECT_THROW(font->GetGlyphContentForCode('e'), GException);
  EXPECT_FALSE(font->Regenerate(true));
}

TEST_F(GOType3FontResourceTest, AFontWithoutResourcesStaysWhileAGlyphWaitsForAnotherPage) {
  // Glyph b needs a font /B that only a page can supply. The result tells for each page whether
  // its text has moved from object 10 to another font.
  const auto load = [&](const std::string& firstPage) {
    LoadPages(
        {{"BT /F 50 Tf (a) Tj ET", "/Font << /F 10 0 R " + firstPage + " >>"},
         {"BT /F 50 Tf (ab) Tj ET", "/Font << /F 10 0 R /B 13 0 R >>"}},
        "10 0 obj << /Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 1000 1000] "
        "/FirstChar 97 /LastChar 98 /Widths [1000 1000] /Encoding << /Differences [97 /a /b] >> "
        "/CharProcs << /a 11 0 R /b 12 0 R >> >> endobj 13 0 obj << /Type /Font /Subtype /Type1 /BaseFont /Courier "
        ">> endobj " +
            StreamObject(11, "", "1000 0 d0 1 0 0 rg 0 0 900 900 re f") +
            StreamObject(12, "", "1000 0 d0 1 0 0 rg 0 0 99 99 re f BT /B 999 Tf (b) Tj ET"));
    GlyphPainter painter;
    for (const int page : {0, 1}) {
      const auto guard = GOContextGuard::GOContextGuardPage(&Page(page));
      ObjectAt<GOText>(0, page).PushSelection(true);
      Page(page).Accept(painter);
      Page(page).UpdateContent(false);
      // Makes the painter forget the font it has met on the first page, as the second page shares
      // it and has to be visited in its own context.
      painter.GetProcessingStrategy().ForgetSharedObjects();
    }
    return std::pair(ObjectAt<GOText>(0, 0).GetFont()->GetObject() != Doc().GetObject(10),
                     ObjectAt<GOText>(0, 1).GetFont()->GetObject() != Doc().GetObject(10));
  };
  EXPECT_EQ(load("/B 13 0 R"), std::pair(true, true));
  // Without /B on the first page, glyph b cannot be resolved there, so that text stays with object
  // 10. The second page does have /B, and its text gets the new font.
  EXPECT_EQ(load(""), std::pair(false, true));
}

TEST_F(GOType3FontResourceTest, AChangedGlyphGoesIntoANewFont) {
  {
    const auto font = LoadFont();
    const GOType3GlyphContent* const changed = font->GetGlyphContentForCode('a');
    ObjectAt<GOText>(0).PushSelection(true);
    GlyphPainter visitor;
    Page().Accept(visitor);
    Page().UpdateContent(false);
    const auto replacement = static_cast<GOType3FontResource*>(ObjectAt<GOText>(0).GetFont().Get());
    // The edited content object moves to the new font, while the old font reads its glyph afresh.
    // Pointers to glyph content therefore follow the edit, not the font they were taken from.
    EXPECT_EQ(replacement->GetGlyphContentForCode('a'), changed);
    EXPECT_NE(font->GetGlyphContentForCode('a'), changed);
    const GADict old = font->GetDictionary(), now = ObjectAt<GOText>(0).GetFont()->GetDictionary();
    EXPECT_NE(now, old);
    // The old dictionary must stay untouched, as other text may still use it. The new one shares
    // the stream of the unchanged glyph, object 12, rather than copying it.
    EXPECT_EQ(old.GetDict("CharProcs"_name).Get("red"_name), Doc().GetObject(11));
    EXPECT_FALSE(old.Contains("Resources"_name));
    EXPECT_EQ(now.GetDict("CharProcs"_name).Get("shape"_name), Doc().GetObject(12));
  }
  const GPathName saved = Save(*document_);
  ExpectSound(saved);
  // At 72 dpi a pixel is one point, and the square is 900 * 0.001 * 100 = 90 points wide, so x =
  // 40 lies inside. The last three bytes of the PPM output are the pixel's red, green and blue.
  EXPECT_EQ(
      Run("pdftoppm -r 72 -x 40 -y 180 -W 1 -H 1 " + saved.GetNative() + " | tail -c 3 | od -An -tu1 | tr -s ' '"),
      " 0 0 255\n");
}

// Ghostscript writes emoji so: it is the text that sets the space of their colours.
TEST_F(GOType3FontResourceTest, GlyphsKeepTheirColorsWhenTheirTextGetsAnotherSpace) {
  class TextPainter final : public GOVCollector {
   public:
    TextPainter() : GOVCollector(GOText::kTypes | GOType3FontResource::kTypes) {}
    void VisitText(GOText& text) override {
      text.SetFillColor(
          GOColor(GOObjectFactory::GetInstance()->GetDeviceGraySpace<GOColorSpaceResource>(), std::array{0.5}));
    }
  };
  // scn without a preceding cs uses the space inherited from the text, here RGB through rg. Once
  // the text is gray, three operands no longer fit, so the glyph must come to name its own space,
  // also when the painting sits in a form that it calls.
  const std::string paint = "1 0 0 scn 0 0 900 900 re f";
  for (const std::string& drawing : {paint, std::string("/G Do")}) {
    Load("0 0 1 rg BT /F 100 Tf (a) Tj 0 1 0 rg (a) Tj ET", "/Font << /F 10 0 R >>",
         "10 0 obj << /Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 1000 1000] "
         "/FirstChar 97 /LastChar 97 /Widths [1000] /Encoding << /Differences [97 /a] >> /CharProcs << /a 11 0 R >> "
         "/Resources << /XObject << /G 12 0 R >> >> >> endobj " +
             StreamObject(11, "", "1000 0 d0 " + drawing) +
             StreamObject(12, "/Type /XObject /Subtype /Form /BBox [0 0 1000 1000]", paint));
    for (int i = 0; i < 2; ++i) ObjectAt<GOText>(i).PushSelection(true);
    TextPainter visitor;
    Page().Accept(visitor);
    // The two texts differ in colour but not in colour space, so one new font has to serve both.
    EXPECT_EQ(ObjectAt<GOText>(0).GetFont()->GetDictionary(), ObjectAt<GOText>(1).GetFont()->GetDictionary())
        << drawing;
    Page().UpdateContent(false);
    EXPECT_EQ(Run("pdftoppm -r 72 -x 40 -y 180 -W 1 -H 1 " + Save(*document_).GetNative() +
                  " | tail -c 3 | od -An -tu1 | tr -s ' '"),
              " 255 0 0\n")
        << drawing;
  }
}

}  // namespace
