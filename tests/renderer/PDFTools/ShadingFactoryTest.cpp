/*
 * Builds shadings from PDF objects and checks which samples they cover and which greys they give.
 * Build loads object 10 and passes it through the factory, and Row joins the coverage with the
 * colours of its spans into one row of numbers. The expected picture is a formula for the types 1
 * to 7, and for radial shadings the resolver's own answer for single samples. The last tests deal
 * with a patch that folds, with shadings that paint nothing and with damaged ones.
 */
#include "renderer/PDFTools/ShadingFactory.h"

#include <cmath>
#include <functional>
#include <random>

#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "renderer/GraphicsTools/Exception.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class ShadingFactoryTest : public ContentTest {
 protected:
  // Row has this many places, and its row.at() throws if a span reaches beyond them.
  static constexpr std::int32_t kSide = 120;

  PDFTools::ShadingBuild Build(const std::string& objects) {
    Load("", "", objects);
    const auto resource = GMakeShared<GOShadingResource>(Doc().GetObject(10));
    return PDFTools::ShadingFactory().CreateShading(*resource, {}, {0, 0, kSide, kSide}, 1, 0.001f);
  }
  // /C0 and /C1 are left at their defaults 0 and 1, so with /N 1 the grey equals the position
  // along the gradient.
  static std::string Gradient(const std::string& entries) {
    return "10 0 obj << /ColorSpace /DeviceGray /Function << /FunctionType 2 /Domain [0 1] /N 1 >> " + entries +
           " >> endobj\n";
  }
  // One byte for each flag, coordinate and grey.
  static std::string Mesh(const std::string& entries, const std::string& hex) {
    // With this /Decode a byte is the coordinate itself, so 5a lies at 90, and ff is the grey 1.
    return StreamObject(10,
                        "/ColorSpace /DeviceGray /BitsPerFlag 8 /BitsPerCoordinate 8 /BitsPerComponent 8 "
                        "/Decode [0 255 0 255 0 1] /Filter /ASCIIHexDecode " +
                            entries,
                        hex + ">");
  }
  // The greys of a row; negative where nothing is painted.
  static std::vector<float> Row(PDFTools::ShadingBuild& build, std::int32_t y) {
    std::vector<float> row(kSide, -1);
    for (const GraphicsTools::RessSpan& span : build.coverage.GetRowSpans(y)) {
      GraphicsTools::ColourValue value;
      build.shading->GetSpan(value, y, span.x0, span.x1);
      EXPECT_TRUE(value.IsValid());
      // The runs divide the span from left to right, one grey for each, so x has to arrive exactly
      // at its end.
      std::int32_t x = span.x0;
      for (std::size_t run = 0; run < value.runs.size(); ++run)
        for (std::int32_t i = 0; i < value.runs[run]; ++i) row.at(x++) = value.values[run];
      EXPECT_EQ(x, span.x1);
    }
    return row;
  }
};

TEST_F(ShadingFactoryTest, EveryTypePaintsItsColoursWhereItShould) {
  using Grey = std::function<double(double, double)>;
  const Grey square = [](double x, double y) { return x < 90 && y < 90 ? x / 90 : -1; };
  // Twelve points around a square of 90, up the left side first, with 1e = 30 and 3c = 60 as the
  // thirds between the corners. The colours 00 00 ff ff belong to the corners in this order, so
  // the left side is black, the right one white and the grey between them x / 90.
  const std::string edge = "0000 001e 003c 005a 1e5a 3c5a 5a5a 5a3c 5a1e 5a00 3c00 1e00 ";
  const std::pair<std::string, Grey> cases[] = {
      {"10 0 obj << /ShadingType 1 /ColorSpace /DeviceGray /Matrix [90 0 0 90 0 0] /Function 11 0 R >> endobj\n" +
           StreamObject(11, "/FunctionType 4 /Domain [0 1 0 1] /Range [0 1]", "{ pop }"),
       square},
      {Gradient("/ShadingType 2 /Coords [20 0 100 0] /Extend [true false]"),
       [](double x, double) { return x > 100 ? -1 : std::max(x - 20, 0.0) / 80; }},
      {Gradient("/ShadingType 3 /Coords [60 60 10 60 60 50]"),
       [](double x, double y) {
         const double r = std::hypot(x - 60, y - 60);
         return r < 10 || r > 50 ? -1 : (r - 10) / 40;
       }},
      {Mesh("/ShadingType 4", "00 0000 00  00 5a00 ff  00 005a 00  01 5a5a ff"), square},
      {Mesh("/ShadingType 5 /VerticesPerRow 2", "0000 00  5a00 ff  005a 00  5a5a ff"), square},
      {Mesh("/ShadingType 6", "00 " + edge + "00 00 ff ff"), square},
      {Mesh("/ShadingType 7", "00 " + edge + "1e1e 1e3c 3c3c 3c1e 00 00 ff ff"), square},
  };
  for (const auto& [objects, grey] : cases) {
    SCOPED_TRACE(objects);
    PDFTools::ShadingBuild build = Build(objects);
    for (std::int32_t y = 3; y < kSide; y += 10) {
      const std::vector<float> row = Row(build, y);
      for (std::int32_t x = 3; x < kSide; x += 10) {
        const double expected = grey(x + 0.5, y + 0.5);
        // Near a border it's open whether a sample is covered, so it is left out when opposite
        // points around it disagree. At 53, 53 the inner circle of radius 10 passes between 52,
        // 52, which is 11.3 from the centre, and 55, 55, which is 7.1 from it.
        const bool isNearEdge = (grey(x - 1, y - 1) < 0) != (grey(x + 2, y + 2) < 0) ||
                                (grey(x + 2, y - 1) < 0) != (grey(x - 1, y + 2) < 0);
        if (isNearEdge) continue;
        ASSERT_NEAR(row[x], expected, 0.03) << x << ", " << y;
      }
    }
  }
}

// A single sample is asked for itself, those of a row by its borders.
TEST_F(ShadingFactoryTest, ARadialShadingCoversTheSameSamplesInWholeAndInPart) {
  // The fixed seed gives the same circles in each run.
  std::mt19937 random(7);
  const auto number = [&random](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
  for (int round = 0; round < 60; ++round) {
    const bool meets = round % 3 == 0;  // one circle inside the other, or touching it
    const int r0 = number(0, 40) * number(0, 1), r1 = number(0, 60), x = number(0, 100), y = number(0, 100);
    GraphicsTools::Gradient gradient{{double(x), double(y)}, {double(number(0, 100)), double(number(0, 100))}};
    // The centres are now as far apart as the radii differ, so the circles touch from inside. With
    // r0 = 10 and r1 = 30 they are 20 apart, and 20 + 10 just reaches the larger circle.
    if (meets) gradient.end = {double(x + r1 - r0), double(y)};
    gradient.r0 = r0, gradient.r1 = r1, gradient.extendStart = number(0, 1), gradient.extendEnd = number(0, 1);
    const auto resolver = GraphicsTools::MakeType3Resolver({.9, .2 * number(0, 2), -.3, 1.1, 5, 0}, gradient);
    const GraphicsTools::Ress all = resolver->GetCoverage({0, 0, kSide, kSide});
    for (int i = 0; i < kSide * kSide; ++i) {
      const int column = i % kSide, row = i / kSide;
      // Each sample is asked for again as a rectangle of one by one, which has to be empty exactly
      // where the whole coverage leaves it out.
      ASSERT_EQ(all.Contains(column, row), !resolver->GetCoverage({column, row, column + 1, row + 1}).IsEmpty())
          << round << ": " << column << ", " << row;
    }
  }
}

// The point that lies further along the first edge shows, as in other programs.
TEST_F(ShadingFactoryTest, APatchThatFoldsShowsItsLastLayer) {
  // The corners span only 40, 45 to 60, 55, but the control points pull each side far outwards.
  // Only the second corner, at 40, 55, is white, so a grey of 0.87 shows that the layer on top is
  // the one close to that corner.
  const std::string cross = "00 282d 002d 0037 2837 2864 3c64 3c37 6437 642d 3c2d 3c00 2800";
  PDFTools::ShadingBuild build = Build(Mesh("/ShadingType 6", cross + " 00 ff 00 00"));
  EXPECT_NEAR(Row(build, 58).at(33), 0.87, 0.05);
}

TEST_F(ShadingFactoryTest, WhatHasNoExtentPaintsNothingAndWhatIsDamagedThrows) {
  // The data end within the second vertex. No triangle comes about, and that isn't an error.
  EXPECT_TRUE(Build(Mesh("/ShadingType 4", "00 0000 00  00 5a")).coverage.IsEmpty());
  // Without /Extend nothing is painted before 500, far outside the square.
  EXPECT_TRUE(Build(Gradient("/ShadingType 2 /Coords [500 0 600 0]")).coverage.IsEmpty());
  EXPECT_THROW(Build(Gradient("/ShadingType 2 /Coords [0 0 9]")), GException);
  EXPECT_THROW(Build(StreamObject(10,
                                  "/ShadingType 4 /ColorSpace /DeviceGray /BitsPerCoordinate 8 /BitsPerComponent 8 "
                                  "/Decode [0 255 0 255 0 1]",
                                  "no flags")),
               GException);
  // One output of the function can't fill the three components of DeviceRGB.
  EXPECT_THROW(Build("10 0 obj << /ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 9 9] "
                     "/Function << /FunctionType 2 /Domain [0 1] /N 1 >> >> endobj\n"),
               GException);
}

}  // namespace
