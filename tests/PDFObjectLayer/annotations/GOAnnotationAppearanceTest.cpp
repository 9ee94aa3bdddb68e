/*
 * Runs a Recolorer over pages whose stamps have appearance streams. The tests check where the
 * content lies, which streams are replaced, what stays shared between states, annotations and
 * pages, and in which colour space an annotation's colour is read.
 */
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"

#include "tests/PDFObjectLayer/colourspaces/ColorTest.h"
#include "tests/PDFObjectLayer/colourspaces/Recolorer.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

class GOAnnotationAppearanceTest : public ColorTest {
 protected:
  static std::string Stamp(const std::string& entries) {
    return "/Annots [<< /Type /Annot /Subtype /Stamp /F 4 " + entries + " >>]";
  }
  GOAnnotation& Annotation(int page = 0) { return *Page(page).GetAnnotations()[0]; }
  GAStream Stream(const char* state, int page = 0) {
    GAStream stream;
    Annotation(page).GetAppearanceStream(GOAnnotation::kNormal, GBuffer(state), stream);
    return stream;
  }
};

TEST_F(GOAnnotationAppearanceTest, ContentLiesWhereGhostscriptPaintsIt) {
  // The form's box, after its matrix, is fitted to the rectangle. In the second case the scale is
  // 2 by 0.5, so x runs from 20 + 10 * 2 = 40 to 80 and y from 30 + 5 * 0.5 = 32.5 to 47.5. The
  // third has swapped corners and a matrix that turns the box.
  const std::pair<const char*, const char*> cases[] = {
      {"/Rect [100 100 150 150]", "/BBox [100 100 150 150]"},
      {"/Rect [20 30 120 55]", "/BBox [100 100 150 150]"},
      {"/Rect [120 130 20 30]", "/BBox [100 100 150 200] /Matrix [0 2 -2 0 7 9]"},
  };
  for (const auto& [rect, form] : cases) {
    Load("", "", FormObject(10, "110 105 20 30 re f", form), Stamp(std::string(rect) + " /AP << /N 10 0 R >>"));
    Recolorer visitor;
    visitor.Run(*document_, Page());
    ASSERT_EQ(visitor.boxes.size(), 1u);
    // The bbox device reports on stderr, so the inner 2>&1 is needed to bring its lines to grep.
    // The HiRes line has the fractions.
    const std::string told = Run("gs -q -sDEVICE=bbox -o - " + Save(*document_).GetNative() + " 2>&1 | grep HiRes");
    GRect painted;
    ASSERT_EQ(sscanf(told.c_str(), "%*s %lf %lf %lf %lf", &painted.x0, &painted.y0, &painted.x1, &painted.y1), 4);
    for (const auto side : {&GRect::x0, &GRect::y0, &GRect::x1, &GRect::y1}) {
      EXPECT_NEAR(visitor.boxes[0].*side, painted.*side, 0.05) << rect;
    }
  }
}

TEST_F(GOAnnotationAppearanceTest, ChangedStatesGetNewStreamsAndOthersKeepTheirs) {
  const TestPage page{"0 0 1 rg 0 0 5 5 re f", "/ExtGState << /G << /ca 0.5 >> >>",
                      Stamp("/Rect [0 0 100 100] /AS /On /AP 13 0 R")};
  // Both pages name object 13, so a change made for the first page must not show on the second.
  // Form 10 uses /G without resources of its own.
  LoadPages({page, page}, FormObject(10, "/G gs 1 0 0 rg 0 0 9 9 re f", "/PieceInfo << >>") +
                              FormObject(11, "1 0 0 rg 0 0 7 7 re f") + FormObject(12, "0 0 9 9 re f") +
                              "13 0 obj << /N << /On 10 0 R /Off 11 0 R /Other 12 0 R >> >> endobj");
  Recolorer fix;
  fix.Run(*document_, Page(0));
  EXPECT_EQ(fix.failures.codes, "");
  for (const char* state : {"On", "Off"}) {
    GBuffer bytes;
    Stream(state).GetDecodedData(bytes);
    EXPECT_NE(bytes.View().find("1 0 1 0 k"), std::string::npos) << bytes.View();
    // Of these two only form 10 has /PieceInfo, and only its new stream gets the date.
    EXPECT_EQ(Stream(state).GetDict().Contains("LastModified"_name), std::string(state) == "On");
  }
  // It used the page's.
  const std::string resources = ToText(Stream("On").GetDict().Get("Resources"_name));
  EXPECT_NE(resources.find("/ca 0.5"), std::string::npos) << resources;
  // This state sets no colour, so it still leads to the stream it had.
  EXPECT_EQ(Stream("Other"), Doc().GetObject(12));
  EXPECT_EQ(Stream("On", 1), Doc().GetObject(10));
  // The page's resources went into the new stream, not into object 10, which the second page still
  // uses.
  EXPECT_FALSE(Stream("On", 1).GetDict().Contains("Resources"_name));
  EXPECT_EQ(StoredContent(), page.content);

  const GAStream written = Stream("On");
  Recolorer().Run(*document_, Page(0));
  // A second run must leave the stream in place instead of making another.
  EXPECT_EQ(Stream("On"), written);
  ExpectSound(Save(*document_));
}

TEST_F(GOAnnotationAppearanceTest, WhatManyShareTheyShareAfterwards) {
  const std::string button = "<< /Type /Annot /Subtype /Stamp /F 4 /Rect [0 0 9 9] /AP << /N 10 0 R >> >> ";
  Load("", "", FormObject(10, "1 0 0 rg 0 0 9 9 re f"), "/Annots [" + button + button + "]");
  Recolorer().Run(*document_, Page());
  GAStream streams[2];
  for (int i = 0; i < 2; ++i)
    Page().GetAnnotations()[i]->GetAppearanceStream(GOAnnotation::kNormal, GBuffer(), streams[i]);
  EXPECT_NE(streams[0], Doc().GetObject(10));
  // Both stamps named object 10; they must end with one new stream between them, not a copy each.
  EXPECT_EQ(streams[0], streams[1]);
}

TEST_F(GOAnnotationAppearanceTest, ABadEntryHidesNoOther) {
  Load("", "", FormObject(10, "0 0 9 9 re f"),
       Stamp("/Rect [0 0 9 9] /AP << /N 7 /R << /A 7 /B 10 0 R >> /D 10 0 R >>"));
  Recolorer visitor;
  visitor.Run(*document_, Page());
  EXPECT_EQ(visitor.failures.codes, "");
  // The sevens under /N and /A are no streams and are passed over without a failure; /B and /D
  // remain.
  EXPECT_EQ(visitor.boxes.size(), 2u);

  Annotation().SetAppearanceDict(GADict());
  EXPECT_TRUE(Annotation().LoadAppearances().IsEmpty());
}

TEST_F(GOAnnotationAppearanceTest, ColoursAreInThePagesDefaultSpaces) {
  // Only a default space with three components can stand in for RGB: CalGray has one, and 7 is no
  // profile stream, so those two leave DeviceRGB.
  for (const auto& [space, wanted] : {std::pair{"[/CalRGB << >>]", "CalRGB 1 0 0.5"},
                                      {"[/CalGray << >>]", "DeviceRGB 1 0 0.5"},
                                      {"[/ICCBased 7]", "DeviceRGB 1 0 0.5"}}) {
    Load("", std::string("/ColorSpace << /DefaultRGB ") + space + " >>", "", Stamp("/C [1 0 0.5]"));
    GOColor color;
    EXPECT_TRUE(Annotation().GetColor(color));
    EXPECT_EQ(Text(&color), wanted);
  }
}

}  // namespace
