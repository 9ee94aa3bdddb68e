/*
 * Checks that GOSpreadShownColors carries the colors that show into the parts that no opacity or a
 * mask hides, and that it gives null where there is nothing to spread. Both tests walk a table:
 * they build a document around one shading, load it through ConversionTest, spread the colors and
 * compare single points as text. In the first test the opacity is part of the function's own
 * program; in the second a callback gives it for each point.
 */
#include "PDFObjectToolsLayer/shadings/GOSpreadColors.h"

#include <cmath>
#include <string>
#include <vector>

#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class GOSpreadColorsTest : public ConversionTest {
 protected:
  // "-" for null.
  static std::string ColorAt(const GOShadingRef& shading, const GPoint& point) {
    // Components are written as tenths without separators: 1, 0, 0 gives "1000", 0, 0, 1 gives
    // "0010" and 0.3, 0, 0.7 gives "307". A point for which GetColorAt fails gives "-" as well.
    GTable<double> color;
    if (!shading || !shading->GetColorAt(point, color, true)) return "-";
    std::string text;
    for (const double value : color) text += std::to_string(std::lround(value * 10));
    return text;
  }
};

// As browsers write them: red, green, blue and opacity between stops, then a division that leaves black where there is
// no opacity. The colors have to go on from each edge, and a point of a fade that is black takes those beside it.
TEST_F(GOSpreadColorsTest, BrowsersProgramsKeepTheColorsThatShow) {
  // Each turns x and y into one position: x itself, the angle as a part of 360 degrees, or the
  // distance from the origin.
  const std::string along = "{pop\n", around = "{exch atan 360 div\n", outward = "{dup mul exch dup mul add sqrt\n";
  // Keeps the fraction of x and moves what is not above 0 up by 1, so positions lie above 0 and up
  // to 1: 1.05 becomes 0.05, and 2 becomes 1.
  const std::string repeating = "{pop\ndup truncate sub\ndup 0 le {1 add} if\n";
  const std::string none = "pop 0 0 0 0 ", red = "pop 1 0 0 1 ", blue = "pop 0 0 1 1 ", pale = "pop .5 0 0 .5 ";
  const auto stops = [](const std::string& start, const std::string& first, const std::string& then,
                        const std::string& last, const std::string& end) {
    // The position is on the stack. A branch that picks a color leaves red, green, blue, opacity
    // and a 0, which fails the later tests and is taken by the last one. That last test also takes
    // a position above 1, so `end` has to lose its leading "pop ". Then an opacity under 0.00001
    // gives black, and otherwise the colors are divided by it: .5 0 0 at .5 becomes 1 0 0.
    return "dup 0 le {" + start + "0} if\ndup dup 0 gt exch 1 le and {\ndup .5 le {\ndup .25 le {\n0 sub " + first +
           "\n}{\n.25 sub " + then + "\n} ifelse\n}{\n.5 sub " + last + "\n} ifelse\n0} if\n0 gt {" + end.substr(4) +
           "} if\ndup abs 0.00001 lt{ pop pop pop pop 0 0 0 }"
           "{ dup 3 1 roll div 4 1 roll dup 3 1 roll div 4 1 roll div 3 1 roll} ifelse\n}";
  };
  // A gap is shared between its edges: with red up to .25 and blue from .5, .3 becomes red and .4
  // blue. Repeats and angles wrap, so a position just above 0 takes the blue that ends at 1. A
  // program that hides nothing, shows nothing or has another form gives "-".
  const struct {
    std::string program;
    std::vector<std::pair<GPoint, std::string>> colors;
  } cases[] = {
      {along + stops(none, none, red, none, none), {{{-1, 0}, "1000"}, {{0.2, 0}, "1000"}, {{0.9, 0}, "1000"}}},
      {along + stops(red, red, none, blue, blue), {{{0.3, 0}, "1000"}, {{0.4, 0}, "0010"}, {{0.9, 0}, "0010"}}},
      {along + stops(pale, pale, none, none, none), {{{0.1, 0}, "1000"}, {{0.26, 0}, "1000"}}},
      {along + stops(red, red, "dup -4 mul 1 add exch 0 exch 0 exch -4 mul 1 add ", blue, blue), {{{0.5, 0}, "1000"}}},
      {outward + stops(none, none, red, blue, blue), {{{0, 0.2}, "1000"}, {{0.3, 0}, "1000"}, {{0.9, 0}, "0010"}}},
      {repeating + stops(none, none, red, blue, blue), {{{0.05, 0}, "0010"}, {{0.2, 0}, "1000"}, {{1.05, 0}, "0010"}}},
      {around + stops(none, none, red, blue, blue), {{{1, 0.1}, "0010"}, {{0.1, 1}, "1000"}, {{1, -0.1}, "0010"}}},
      {along + stops(red, red, blue, red, red), {{{0.1, 0}, "-"}}},
      {along + stops(none, none, none, none, none), {{{0.1, 0}, "-"}}},
      {"{pop 0 0}", {{{0.1, 0}, "-"}}},
      {"{pop\n0 le {pop 0 0 0 0} if dup abs 0.00001 lt{ pop pop pop pop 0 0 0 }{} ifelse }", {{{0.1, 0}, "-"}}},
  };
  for (const auto& [program, colors] : cases) {
    Load(
        "/S sh & res Shading /S 10 0 R & obj 10 <</ColorSpace/DeviceRGB/ShadingType 1/Function 11 0 R"
        "/Domain[-2 2 -2 2]>> & stream 11 <</FunctionType 4/Range[0 1 0 1 0 1]/Domain[-2 2 -2 2]>> " +
        program);
    // The mask is left empty, as the program holds the opacity.
    const GOShadingRef spread = GOSpreadShownColors(*At<GOShading>(0).GetShadingResource(), {});
    for (const auto& [point, color] : colors) EXPECT_EQ(ColorAt(spread, point), color) << program << point.x;
  }
}

// Others write the colors and what the mask lets through as two gradients along the same way. Where the mask lies
// across, it hides no color as a whole.
TEST_F(GOSpreadColorsTest, AxialAndRadialGradientsKeepTheColorsThatShow) {
  const std::string black = Linear("0 0 0", "0 0 0"), red = Linear("1 0 0", "1 0 0"), blue = Linear("0 0 1", "0 0 1");
  const std::string axial = "/ShadingType 2/Coords[0 0 10 0]", radial = "/ShadingType 3/Coords[5 5 0 5 5 10]";
  // Black up to .5 and red from .50001; on an axis from 0 to 10 the change is at x = 5.
  const std::string edge = "/Bounds[.5 .50001]/Functions[" + black + Linear("0 0 0", "1 0 0") + red + "]";
  const auto from = [](double x) {
    return [x](const GPoint& point) { return std::optional(point.x > x ? 1.0 : 0.0); };
  };
  // An opacity of 0.5 counts as shown. In the third case x = 7.6 is position .76, which lies (.76
  // - .2) / .8 = .7 of the way from red to blue, hence "307". A mask that runs diagonally, hides
  // everything, hides nothing or has no value gives "-".
  const struct {
    std::string shading;
    GOMaskAtPoint mask;
    std::vector<std::pair<GPoint, std::string>> colors;
  } cases[] = {
      {axial + edge, from(5), {{{-1, 0}, "1000"}, {{2, 7}, "1000"}, {{4.99, 0}, "1000"}, {{9, 0}, "1000"}}},
      {axial + "/Bounds[.4 .6]/Functions[" + red + black + blue + "]",
       [](const GPoint& point) { return std::optional(point.x < 4 || point.x > 6 ? 0.5 : 0); },
       {{{4.01, 0}, "1000"}, {{5.99, 0}, "0010"}}},
      {axial + "/Bounds[.1 .2]/Functions[" + red + black + Linear("1 0 0", "0 0 1") + "]",
       [](const GPoint& point) { return std::optional(point.x < 1 || (point.x > 7 && point.x < 8) ? 1.0 : 0.0); },
       {{{7.6, 0}, "307"}}},
      {radial + "/Bounds[.5 .5]/Functions[" + red + red + black + "]",
       [](const GPoint& point) { return std::optional(std::hypot(point.x - 5, point.y - 5) < 5 ? 1.0 : 0.0); },
       {{{5, 5}, "1000"}, {{5, 10.1}, "1000"}}},
      {axial + edge,
       [](const GPoint& point) { return std::optional(point.x + point.y > 5 ? 1.0 : 0.0); },
       {{{2, 0}, "-"}}},
      {axial + edge, from(20), {{{2, 0}, "-"}}},
      {axial + edge, from(-20), {{{2, 0}, "-"}}},
      {axial + edge, [](const GPoint&) { return std::optional<double>(); }, {{{2, 0}, "-"}}},
  };
  for (const auto& [shading, mask, colors] : cases) {
    // What stands before "/Bounds" goes into the shading, the rest into its stitching function.
    // Encode has three pairs, so a case needs exactly three functions. Extend colors the points
    // beyond the ends, such as x = -1.
    Load("/S sh & res Shading /S<<" + shading.substr(0, shading.find("/Bounds")) +
         "/ColorSpace/DeviceRGB/Extend[true true]/Function<</FunctionType 3/Domain[0 1]/Encode[0 1 0 1 0 1]" +
         shading.substr(shading.find("/Bounds")) + ">>>>");
    const GOShadingRef spread = GOSpreadShownColors(*At<GOShading>(0).GetShadingResource(), mask);
    for (const auto& [point, color] : colors) EXPECT_EQ(ColorAt(spread, point), color) << shading << point.x;
  }
}

}  // namespace
