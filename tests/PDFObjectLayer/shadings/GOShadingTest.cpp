/*
 * Compares what shadings report about themselves, such as their box, colours and inks, with what
 * they paint and with values worked out by hand. LoadShading puts a single shading on a page of
 * 200 by 200 points, and Render saves that page and has pdftoppm turn it into grey values. Saving
 * ends the life of the loaded objects, so tests that need both a rendering and the shading load
 * the same text twice. Further tests feed in broken shadings, change the colour space and replace
 * functions by gradients with few stops.
 */
#include <cmath>
#include <sstream>

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingGradient.h"
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

// Runs from 0.1 to 0.9 and so does not reach white; a rendered grey below 255 therefore means that
// something was painted.
const std::string kRamp = " /Function << /FunctionType 2 /Domain [0 1] /N 1 /C0 [0.1] /C1 [0.9] >> ";
const std::string kMeshBytes =
    " /BitsPerCoordinate 8 /BitsPerComponent 8 /BitsPerFlag 8 /Decode [20 180 20 180 0.1 0.9] /Filter /ASCIIHexDecode ";
// Twelve control points round a patch, one byte each for x and y. The first, fourth, seventh and
// tenth are the corners: 0000, 0080, 8080 and 8000. Type 7 needs four inner points after these.
const std::string kPatchBoundary = "0000 0030 1050 0080 30A0 5080 8080 8050 7030 8000 5010 3000";

class Shadings : public ContentTest {
 protected:
  // Object 10, in grey unless it names a space; with data a stream.
  GOShading& LoadShading(const std::string& entries, const std::string& data = "", const std::string& objects = "",
                         const std::string& before = "") {
    // The added > ends the hexadecimal data, so cases give bare digits. The reference returned
    // lasts until the next load, which replaces the document and its pages.
    const std::string all =
        entries + (entries.find("/ColorSpace") == std::string::npos ? " /ColorSpace /DeviceGray" : "");
    Load(before + " /S sh", "/Shading << /S 10 0 R >>",
         (data.empty() ? "10 0 obj << " + all + " >> endobj " : StreamObject(10, all, data + ">")) + objects);
    return ObjectAt<GOShading>(0);
  }
  // The grey of each of the page's 200 by 200 points, from the top. Saving ends the life of its objects.
  std::vector<int> Render(const std::string& name = "shading.pdf") {
    // At 72 dots per inch a point is a pixel, so the image is the last 40000 bytes and tail cuts
    // off the header before them. If the tool fails, the result is too short, which callers notice
    // by its size or by at().
    std::istringstream text(Run("pdftoppm -gray -r 72 " + Save(*document_, name).GetNative() +
                                " 2>/dev/null | tail -c 40000 | od -An -v -tu1"));
    return {std::istream_iterator<int>(text), {}};
  }
  // Turns values from 0 to 1 into one byte each: 0.5 gives 127.5, rounded to 128, hence 80. Values
  // outside that range would index past the digits.
  static std::string Hex(const std::vector<double>& values) {
    std::string digits;
    for (const double value : values) {
      const long byte = std::lround(value * 255);
      digits += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return digits + ">";
  }
};

TEST_F(Shadings, BoxAndColoursAreThoseThatAreRendered) {
  // Adds both inputs, so the colour goes from 0.1 at (0, 0) to 3 * 0.25 + 0.1 = 0.85 at (2, 1),
  // again short of white.
  const std::string calculator =
      StreamObject(11, "/FunctionType 4 /Domain [0 2 0 1] /Range [0 1]", "{ add 0.25 mul 0.1 add }");
  const struct {
    std::string entries, data, before;
    // Whether the box must fit closely. For curved patches, and for the circles of equal size, it
    // is enough that the box contains what is painted.
    bool isTight;
  } cases[] = {
      {"/ShadingType 1 /Domain [0 2 0 1] /Matrix [60 0 0 100 20 30] /Function 11 0 R", "", "", true},
      {"/ShadingType 2 /Coords [30 5 150 5]" + kRamp, "", "", true},
      {"/ShadingType 2 /Coords [5 150 5 30] /Extend [true false]" + kRamp, "", "", true},
      {"/ShadingType 2 /Coords [0 0 150 90] /Extend [true true] /BBox [150 90 10 20]" + kRamp, "", "", true},
      {"/ShadingType 2 /Coords [0 0 100 0] /Extend [false true]" + kRamp, "", "20 30 120 140 re W n 0 1 -1 0 0 50 cm",
       true},
      {"/ShadingType 2 /Coords [30 0 100 0] /Domain [null 1] /Extend [null true]" + kRamp, "", "", true},
      {"/ShadingType 3 /Coords [100 100 0 100 100 60]" + kRamp, "", "", true},
      {"/ShadingType 3 /Coords [100 100 20 150 100 40] /Extend [true false]" + kRamp, "", "", true},  // to the apex
      {"/ShadingType 3 /Coords [100 150 40 100 100 20] /Extend [false true]" + kRamp, "", "", true},
      {"/ShadingType 3 /Coords [50 100 30 150 100 30]" + kRamp, "", "", false},
      {"/ShadingType 4" + kMeshBytes, "00 0000 00  00 FF00 80  00 0080 FF  01 FF80 40  06 80FF 00  00 10", "", true},
      {"/ShadingType 5 /VerticesPerRow 3" + kMeshBytes,
       "000000 800040 FF0080  008080 9090FF FF8000  00FF00 80FF80 FFFFFF", "", true},
      {"/ShadingType 6" + kMeshBytes,
       "00" + kPatchBoundary + "00 40 FF 80  02 A000 C000 FF00 FF30 FF50 FF80 C080 A080 00 FF", "", false},
      {"/ShadingType 7" + kMeshBytes, "00" + kPatchBoundary + "2020 2060 6060 6020  00 40 FF 80", "", false},
  };
  for (const auto& c : cases) {
    LoadShading(c.entries, c.data, calculator, c.before);
    const std::vector<int> greys = Render();
    // Loaded again because Render has saved the document.
    const GOShading& shading = LoadShading(c.entries, c.data, calculator, c.before);
    // Extended shadings can reach without limit, so the box is cut to the page before it is
    // compared with pixels.
    const GRect box = shading.GetBoundingBox(kGOContentSpace).Intersect({0, 0, 200, 200});
    ASSERT_EQ(greys.size(), 40000u);
    GRect painted;
    int probes = 0, misses = 0;
    for (int i = 0; i < 40000; ++i) {
      // The middle of the pixel. Rows count from the top but y from the bottom, so pixel 0 is
      // (0.5, 199.5) and the last one (199.5, 0.5).
      const GPoint point{i % 200 + 0.5, 199.5 - i / 200};
      if (greys[i] < 255) painted.AddPoint(point);
      // Probes every thirteenth column and row, starting at 7: 15 by 15 points, or 225 if the box
      // fills the page.
      if (i % 200 % 13 != 7 || i / 200 % 13 != 7 || !box.Contains(point)) continue;
      // Starts as white, the grey of bare paper, for points where the shading sets no colour.
      GTable<double> color{1};
      shading.GetColorAt(point, color, false);
      ++probes;
      misses += std::fabs(color[0] * 255 - greys[i]) > 8;
    }
    // Positive where the box reaches beyond the paint. The paint is measured at the middle of
    // pixels, so a box may fall short by less than a point.
    const double margins[] = {painted.x0 - box.x0, painted.y0 - box.y0, box.x1 - painted.x1, box.y1 - painted.y1};
    for (const double margin : margins) EXPECT_TRUE(margin > -1 && (!c.isTight || margin < 3)) << c.entries << margin;
    // Up to 15 misses in 225 probes; the division rounds down, so with fewer than 15 probes there
    // may be none.
    EXPECT_LE(misses, probes / 15) << c.entries;  // on edges the renderer is generous
  }
}

TEST_F(Shadings, WhereNothingIsPaintedTheBackgroundOrTheNearestColourCounts) {
  const struct {
    std::string entries, data;
    // The colour expected when the nearest one is asked for. The triangle's long side joins two
    // corners of 0.9. The patch gives its background: its own corner 40 would be about 0.3008,
    // outside the tolerance.
    double nearest;
  } cases[] = {{"/ShadingType 2 /Coords [0 0 100 0]" + kRamp, "", 0.9},
               {"/ShadingType 3 /Coords [0 0 0 0 0 100]" + kRamp, "", 0.9},
               {"/ShadingType 4" + kMeshBytes, "00 0000 00  00 4000 FF  00 0040 FF", 0.9},
               {"/ShadingType 6" + kMeshBytes, "00" + kPatchBoundary + "00 40 FF 80", 0.3}};
  for (const auto& c : cases) {
    GTable<double> color;
    // Outside the painted area and without a background there is no colour to report.
    EXPECT_FALSE(LoadShading(c.entries, c.data).GetColorAt({170, 170}, color, false));
    const GOShading& shading = LoadShading(c.entries + "/Background [0.3]", c.data);
    ASSERT_TRUE(shading.GetColorAt({170, 170}, color, false));
    EXPECT_EQ(color[0], 0.3);
    // The last argument asks for the nearest painted colour in preference to the background.
    ASSERT_TRUE(shading.GetColorAt({170, 170}, color, true));
    EXPECT_NEAR(color[0], c.nearest, 1e-9) << c.entries;
  }
}

TEST_F(Shadings, BadOnesEndAndPaintNothing) {
  const std::string hex = " /Filter /ASCIIHexDecode /Decode [0 9 0 9 0 1] ", data(400, 'F');
  // Vertices of zero bits take nothing from the stream, so reading until its end would not stop.
  // 33 bits are more than the format allows for a coordinate, and a row of 2000000000 vertices
  // must not be allocated on trust. The last patch has three of its four corner colours.
  const std::pair<std::string, std::string> cases[] = {
      {"/ShadingType 9", ""},
      {"/ShadingType 2 /Coords [0 0 9 9] /Function << /FunctionType 1 >>", ""},
      {"/ShadingType 4 /BitsPerCoordinate 0 /BitsPerComponent 0 /BitsPerFlag 0" + hex, data},
      {"/ShadingType 4 /BitsPerCoordinate 33 /BitsPerComponent 8 /BitsPerFlag 8" + hex, data},
      {"/ShadingType 5 /BitsPerCoordinate 8 /BitsPerComponent 8 /VerticesPerRow 2000000000" + hex, data},
      {"/ShadingType 7 /BitsPerCoordinate 8 /BitsPerComponent 8 /BitsPerFlag 8 /ColorSpace /DeviceRGB" + hex, data},
      {"/ShadingType 6" + kMeshBytes, "00" + kPatchBoundary + "00 40 FF"},  // cut off
  };
  GTable<double> color;
  for (const auto& [entries, bytes] : cases) {
    EXPECT_FALSE(LoadShading(entries, bytes).GetColorAt({30, 30}, color, false)) << entries;
  }
  GOShading& unknown = LoadShading("/ShadingType 0");
  // An unknown type tells nothing about its extent, so the box has to be unbounded instead of
  // empty.
  EXPECT_TRUE(unknown.GetBoundingBox(kGOContentSpace).IsUnbounded());
  EXPECT_FALSE(unknown.GetColorSpace());
  GOShading& boxless = LoadShading("/ShadingType 2 /Coords [0 0 9 9] /BBox [1 2]" + kRamp);
  // Asked twice, so that a first failure does not leave behind a half-made box that the second
  // call would return.
  for (int round = 0; round < 2; ++round) EXPECT_ANY_THROW(boxless.GetBoundingBox(kGOContentSpace));
  // Huge and folded flat: every piece holds the point.
  EXPECT_TRUE(
      LoadShading("/ShadingType 6 /BitsPerCoordinate 8 /BitsPerComponent 8 /BitsPerFlag 8 /Filter /ASCIIHexDecode"
                  " /Decode [0 2000000000 0 2000000000 0 1]",
                  "00 0000 5500 AA00 FF00 FF00 FF00 FF00 AA00 5500 0000 0000 0000 00 00 00 00")
          .GetColorAt({777, 0}, color, false));
}

TEST_F(Shadings, UseOnlyTheInksThatTheirFunctionsReach) {
  const std::string axis = "/ShadingType 2 /Coords [0 0 200 0] /ColorSpace /DeviceCMYK ";
  const std::string toBlack = "<< /FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0 0] /C1 [0 0 0 1] >>";
  const std::string one = "<< /FunctionType 2 /Domain [0 1] /N 1 /C0 [0] /C1 ";
  // In the first case cyan comes from the background; in the last the axis is extended both ways,
  // so the background does not show. With /N 0 the power is 1 for any input and just /C1 counts,
  // hence yellow alone. Of the four single functions the last is held at 0 by its /Range, which
  // leaves magenta. The stitched one joins the magenta of object 11 to black.
  const std::pair<std::string, GTable<bool>> cases[] = {
      {"/Function " + toBlack + " /Background [1 0 0 0]", {true, false, false, true}},
      {"/Function << /FunctionType 2 /Domain [0 1] /N 0 /C0 [1 1 1 1] /C1 [0 0 0.5 0] >>", {false, false, true, false}},
      {"/Function [" + one + "[0] >>" + one + "[1] >>" + one + "[0] >>" + one + "[1] /Range [0 0] >>]",
       {false, true, false, false}},
      {"/Function << /FunctionType 3 /Domain [0 1] /Bounds [0.5] /Encode [0 1 0 1] /Functions [11 0 R " + toBlack +
           "] >>",
       {false, true, false, true}},
      {"/Function " + toBlack + " /Background [1 0 0 0] /Extend [true true]", {false, false, false, true}},
  };
  // Two samples of four bytes; the second has 80 for magenta and the rest is 0.
  const std::string sampled = StreamObject(
      11, "/FunctionType 0 /Domain [0 1] /Range [0 1 0 1 0 1 0 1] /Size [2] /BitsPerSample 8 /Filter /ASCIIHexDecode",
      "00000000 00800000>");
  for (const auto& [entries, used] : cases) {
    GOShading& shading = LoadShading(axis + entries, "", sampled);
    EXPECT_TRUE(shading.GetShadingResource()->GetImplementation()->GetUsedComponents(true) == used) << entries;
  }
  // Ghostscript's view of the last case, which is still loaded: no cyan, magenta or yellow, but
  // some black.
  EXPECT_EQ(Run("gs -q -r9 -o - -sDEVICE=inkcov " + Save(*document_).GetNative() + " | awk '{print $1+$2+$3, ($4>0)}'"),
            "0 1\n");
}

TEST_F(Shadings, MeshesUseOnlyTheInksOfTheirColours) {
  const std::string format =
      " /ColorSpace /DeviceCMYK /BitsPerComponent 8 /BitsPerFlag 8 /Filter /ASCIIHexDecode /Decode [0 9 0 9 0 1 0 1 0 "
      "1 0 1] /BitsPerCoordinate ";
  // Three vertices, each with a flag, x and y, and four ink bytes. The first has some black and
  // the third some magenta.
  const std::string triangle = "00 0000 00000080  00 FF00 00000000  00 00FF 00400000";
  // Adding a yellow background adds that ink. The first patch ends within its colours and paints
  // nothing, so its black does not count; the second is complete. With coordinates of zero bits
  // the mesh cannot be read, and every ink is reported as used.
  const struct {
    std::string entries, data;
    GTable<bool> used;
  } cases[] = {
      {"/ShadingType 4" + format + "8", triangle, {false, true, false, true}},
      {"/ShadingType 4 /Background [0 0 1 0]" + format + "8", triangle, {false, true, true, true}},
      {"/ShadingType 6" + format + "8", "00" + kPatchBoundary + "00000000 000000FF 0000", {false, false, false, false}},
      {"/ShadingType 6" + format + "8",
       "00" + kPatchBoundary + "00000000 000000FF 00000000 00000000",
       {false, false, false, true}},
      {"/ShadingType 4" + format + "0", triangle, {true, true, true, true}},
  };
  for (const auto& c : cases) {
    const GOShading& shading = LoadShading(c.entries, c.data);
    EXPECT_TRUE(shading.GetShadingResource()->GetImplementation()->GetUsedComponents(true) == c.used) << c.entries;
  }

  GOShading& white = LoadShading(
      "/ShadingType 4 /BitsPerComponent 8 /BitsPerFlag 8 /BitsPerCoordinate 8 /Filter /ASCIIHexDecode /Decode [0 9 0 9 "
      "0 1]",
      "00 0000 FF  00 FF00 FF  00 00FF FF",
      "11 0 obj [/Separation /Gold /DeviceGray << /FunctionType 2 /Domain [0 1] /N 1 >>] endobj");
  GOShadingResource& resource = *white.GetShadingResource();
  // The corners are all FF, which decodes to 1: white in grey, so no ink.
  EXPECT_FALSE(resource.GetImplementation()->GetUsedComponents(false)[0]);
  ASSERT_TRUE(resource.SetColorSpace(GOObjectFactory::GetInstance()->CreateColorSpace(Doc().GetObject(11))));
  // In a Separation space the same 1 is full ink. The answer must follow the new space and not be
  // remembered from the call above.
  EXPECT_TRUE(resource.GetImplementation()->GetUsedComponents(false)[0]);
}

TEST_F(Shadings, EndColoursAreThoseAtTheEndsOfTheDomain) {
  // Without /C0 the function starts from 0 and gives 0.25 times its input: 0.5 at 2 and 1 at 4.
  // Evaluating at 0 and 1 would give 0 and 0.25.
  GOShading& shading = LoadShading(
      "/ShadingType 3 /Coords [0 0 0 0 0 9] /Domain [2 4] /Function << /FunctionType 2 /Domain [2 4] /N 1 /C1 [0.25] "
      ">>");
  GTable<double> first, second;
  shading.GetShadingResource()->GetEndColors(first, second);
  EXPECT_EQ(first[0], 0.5);
  EXPECT_EQ(second[0], 1);
  // The cast relies on /ShadingType 3 above. The circles now share the centre (5, 5) with radii 0
  // and 2, so the box is 3 to 7 both ways.
  static_cast<GOShadingImpType3*>(shading.GetShadingResource()->GetImplementation())->SetCoords({5, 5}, 0, {5, 5}, 2);
  EXPECT_EQ(shading.GetBoundingBox(kGOContentSpace), (GRect{3, 3, 7, 7}));
}

TEST_F(Shadings, AnotherColourSpaceLeavesSharedFunctionsAlone) {
  const GOColorSpaceRef rgb = GOObjectFactory::GetInstance()->GetDeviceRGBSpace<GOColorSpaceResource>();
  // Function, inner function and colour array are separate objects, so a change made in place at
  // any level would also reach other users.
  GOShading& shading =
      LoadShading("/ShadingType 2 /Coords [0 0 9 0] /Function 11 0 R", "",
                  "11 0 obj << /FunctionType 3 /Domain [0 1] /Bounds [] /Encode [0 1] /Functions [12 0 R] >> endobj"
                  " 12 0 obj << /FunctionType 2 /Domain [0 1] /N 1 /C0 [0] /C1 13 0 R >> endobj 13 0 obj [1] endobj");
  // Holds on to the resource from before the change, to see that it still works in grey.
  const GSharedObject<GOShadingResource> old = shading.GetShadingResource();
  ASSERT_TRUE(shading.SetColorSpace(rgb));
  GTable<double> color;
  shading.GetColorAt({9, 0}, color, false);
  // The point is the end of the axis, where /C1 counts. Its single 1 is filled up with zeros to
  // three components; the number is kept, not converted to a white in RGB.
  EXPECT_EQ(color, (GTable<double>{1, 0, 0}));
  old->GetColorAt({9, 0}, color, false);
  EXPECT_EQ(color, GTable<double>{1});
  EXPECT_EQ(GAArray::FromObject(Doc().GetObject(13)).GetCount(), 1);
  EXPECT_EQ(old->GetColorSpace()->GetComponentCount(), 1);

  // This mesh has no function: its stream would hold one component a vertex, which cannot serve a
  // space of three. The refusal must not mark the content as changed.
  EXPECT_FALSE(LoadShading("/ShadingType 4" + kMeshBytes, "00").SetColorSpace(rgb));
  EXPECT_FALSE(Page().GetContent()->IsModified());
}

TEST_F(Shadings, GradientsDrawWhatTheirFunctionsDraw) {
  // Builds object 11 as a function with evenly spaced samples, one byte each; Hex supplies the
  // closing >.
  const auto sampled = [](const std::vector<double>& values) {
    return StreamObject(11,
                        "/FunctionType 0 /Domain [0 1] /Range [0 1] /BitsPerSample 8 /Filter /ASCIIHexDecode /Size [" +
                            std::to_string(values.size()) + "]",
                        Hex(values));
  };
  const auto dictionary = [](const std::string& entries) {
    return "11 0 obj << /Domain [0 1] " + entries + " >> endobj";
  };
  // Half of the 256 samples are 0.2 and, after the resize, the other half 0.8: a jump between two
  // neighbours.
  std::vector<double> root, edge(128, 0.2);
  for (int i = 0; i < 256; ++i) root.push_back(std::sqrt(i / 255.0));
  edge.resize(256, 0.8);
  const std::string square = "<< /FunctionType 2 /Domain [0 1] /N 2 >>",
                    line = "<< /FunctionType 2 /Domain [0 1] /N 1 >>";
  const struct {
    std::string function;
    // Upper limit for the stops. It keeps a gradient from passing by simply copying the samples:
    // 256 values of a root must come down to 8.
    int mostStops;
  } cases[] = {
      {sampled({0, 1}), 2},
      {sampled({0.1, 0.9, 0.3, 0.7, 0, 1}), 6},
      {sampled({0.2, 0.8, 0.2}), 3},
      {sampled({0, 0.5, 0.77, 1}), 4},
      {sampled(edge), 2},
      {sampled(root), 8},
      {StreamObject(11, "/FunctionType 4 /Domain [0 1] /Range [0 1]", "{ 180 mul sin }"), 16},
      {dictionary("/FunctionType 2 /N 0.5"), 2},
      {dictionary("/FunctionType 2 /N 1 /C1 [2] /Range [0 1]"), 4},
      {dictionary("/FunctionType 3 /Bounds [0.3] /Encode [0 1 1 0] /Functions [" + square + square + "]"), 12},
      {dictionary("/FunctionType 3 /Bounds [] /Encode [1 -1] /Functions [<< /FunctionType 3 /Domain [0 1] /Bounds [0.4]"
                  " /Encode [0.2 0.5 1 0.6] /Functions [" +
                  line + line + "] >>]"),
       4},
  };
  for (const auto& c : cases) {
    const std::string entries = "/ShadingType 2 /Coords [0 0 200 0] /Function 11 0 R";
    LoadShading(entries, "", c.function);
    const std::vector<int> before = Render("before.pdf");
    // The first rendering ended the earlier objects, so the same shading is loaded afresh for the
    // comparison and the replacement.
    GOShadingResource& shading = *LoadShading(entries, "", c.function).GetShadingResource();
    GOShadingImp& imp = *shading.GetImplementation();
    const GOShadingGradient gradient(shading);
    EXPECT_LE(gradient.GetStops().GetCount(), c.mostStops) << c.function;
    const GSharedObject<GOFunction> function = gradient.CreateFunction(Doc());
    ASSERT_TRUE(function);
    for (int i = 0; i <= 255; ++i) {
      GTable<double> wanted, got;
      // A little to the right of each sample, so that a jump on a sample does not decide the
      // result by rounding; the end is hit exactly.
      const double t = i == 255 ? 1 : (i + 1e-3) / 255;
      imp.EvaluateAt(t, wanted);
      function->Evaluate({t}, got);
      // The tolerance is just under two steps of 255, which would be 0.0078.
      ASSERT_NEAR(got[0], wanted[0], 0.0076) << t << c.function;
    }
    ASSERT_TRUE(imp.ReplaceFunction(function));
    const std::vector<int> after = Render("after.pdf");
    // Pixel 20000 begins row 100, in the middle of the page; the axis runs along x, so one row
    // shows the whole ramp.
    for (int x = 0; x < 200; ++x) ASSERT_NEAR(after.at(20000 + x), before.at(20000 + x), 3) << x << c.function;
  }
  // A mesh without a function has no single ramp that stops could describe.
  EXPECT_FALSE(GOShadingGradient(*LoadShading("/ShadingType 4" + kMeshBytes, "00").GetShadingResource()).IsValid());
}

}  // namespace
