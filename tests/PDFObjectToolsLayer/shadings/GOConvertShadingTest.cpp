/*
 * Converts shadings of the seven types to gray, CMYK, RGB and spot spaces and checks that they
 * look as before and keep a form that viewers show well. A test writes a shading as object 10 or
 * as a resource, loads it, and lets Convert replace it in its page element. It then compares
 * rendered pages, samples colours with GetColorAt, or reads the mesh data byte by byte. Several
 * shadings stand for what browsers, TeX, Inkscape or drawing programs write, since the conversion
 * recognises some of their functions and turns them into simpler shadings.
 */
#include <cmath>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class GOConvertShadingTest : public ConversionTest {
 protected:
  // The twelve border points of a patch, two bytes each: a square from 16 to 192 with straight
  // sides.
  static constexpr const char* kPatch = "101010401080 10C0 40C0 80C0 C0C0 C080 C040 C010 8010 4010 ";

  // With one byte for the flag and for each coordinate, the data can be written and checked by
  // hand. VerticesPerRow matters only to type 5 and is ignored by the others.
  static std::string Mesh(int type, const std::string& entries, const std::string& hex) {
    return Stream(
        10, "/ShadingType " + std::to_string(type) + "/BitsPerCoordinate 8/BitsPerFlag 8/VerticesPerRow 2" + entries,
        hex);
  }
  GOShadingRef Convert(const GOColorSpaceRef& target, std::int32_t index = 0) {
    GOShading& element = At<GOShading>(index);
    const GOShadingRef converted =
        GOConvertShadingToSpace(*element.GetShadingResource(), target, GOConversionSettings::For(GOColorUse::kShading));
    // A null result means that there was nothing to convert, and the element keeps its shading.
    // Otherwise the new one is put into the page, so a second call starts from the converted
    // shading.
    if (converted) element.SetShadingResource(converted);
    return converted;
  }
  void LoadShading(const std::string& object) { Load("/S sh & res Shading /S 10 0 R" + object); }
  // As browsers write soft gradients.
  void LoadBehindMask(const std::string& domain, const std::string& program) {
    // The group of the mask is one white rectangle, so it hides nothing; what counts is that the
    // shading is painted under a soft mask. `program` has to bring its own braces.
    Load(
        "/G gs /S sh & res ExtGState /G<</SMask<</S/Luminosity/G 20 0 R>>>>"
        " & stream 20 <</Subtype/Form/BBox[0 0 99 99]/Group<</S/Transparency/CS/DeviceGray>>>> 1 g 0 0 99 99 re f"
        " & res Shading /S 10 0 R & obj 10 <</ColorSpace/DeviceRGB/ShadingType 1/Function 11 0 R/Domain" +
        domain + ">> & stream 11 <</FunctionType 4/Range[0 1 0 1 0 1]/Domain" + domain + ">> " + program);
  }
  static std::string DataOf(const GOShadingRef& mesh) {
    GBuffer data;
    GAStream::FromObject(mesh->GetObject()).GetDecodedData(data);
    return Hex(data.View());
  }
};

// From red to yellow the formulas are linear, so the pictures are the same between the stops too.
TEST_F(GOConvertShadingTest, AllTypesLookAsBeforeInGrayAndCMYK) {
  const std::string ramp = Linear("1 0 0", "1 1 0"), rgb = "/ColorSpace/DeviceRGB";
  // Meshes come in two kinds: `colors` have three components at each vertex, `values` have one
  // number that the function turns into a colour.
  const std::string colors = rgb + "/BitsPerComponent 8/Decode[0 255 0 255 0 1 0 1 0 1]";
  const std::string values = rgb + "/BitsPerComponent 8/Decode[0 255 0 255 0 1]/Function" + ramp;
  const std::string red = "FF0000", yellow = "FFFF00", inner = "4040 4080 8080 8040 ";
  const auto dict = [&](const std::string& entries) { return " & obj 10 <<" + rgb + entries + ">>"; };
  // Some blends bend between their ends. Green from -0.5 to 1.5 is cut to its range and so changes
  // only between 0.25 and 0.75 of the way. With the domain 0 to 4, green runs from 0.4 to 0.4 + 4
  // * 0.1 = 0.8 and passes the red of 0.6 in the middle, where the formula for black ink changes.
  // Stops at the two ends alone would miss both.
  const std::string shadings[] = {
      dict("/ShadingType 1/Matrix[150 0 0 150 9 9]/Function 11 0 R") +
          " & stream 11 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1]>> {mul 1 exch 0}",
      dict("/ShadingType 2/Coords[20 0 180 0]/Function" + ramp),
      dict("/ShadingType 2/Coords[20 0 180 0]/Function<</FunctionType 2/Domain[0 1]/N 1/Range[0 1 0 1 0 1]/C0[1 -0.5 0]"
           "/C1[1 1.5 0]>>"),
      dict("/ShadingType 2/Coords[20 0 180 0]/Domain[0 4]/Function<</FunctionType 2/Domain[0 4]/N 1/C0[0.6 0.4 0]"
           "/C1[0.6 0.5 0]>>"),
      dict("/ShadingType 2/Coords[20 0 180 0]/Function[" + Linear("1", "1") + Linear("0", "1") + Linear("0", "0") +
           "]"),
      dict("/ShadingType 2/Coords[20 0 180 0]/Function 11 0 R") +
          Stream(11, "/FunctionType 0/Domain[0 1]/Range[0 1 0 1 0 1]/Size[3]/BitsPerSample 8", red + yellow + red),
      dict("/ShadingType 3/Coords[99 99 9 99 99 80]/Function<</FunctionType 3/Domain[0 1]/Bounds[0.3]/Encode[0 1 1 "
           "0]/Functions[" +
           ramp + ramp + "]>>"),
      Mesh(4, colors, "001010" + red + "00C010" + yellow + "0060C0" + red),
      Mesh(4, values, "00101000 00C010FF 0060C000"),
      Mesh(5, colors, "1010" + red + "C010" + yellow + "10C0" + yellow + "C0C0" + red),
      Mesh(5, values, "101000 C010FF 10C0FF C0C000"),
      Mesh(6, colors, std::string("00") + kPatch + red + yellow + red + yellow),
      Mesh(6, values, std::string("00") + kPatch + "00FF00FF"),
      Mesh(7, colors, std::string("00") + kPatch + inner + red + yellow + red + yellow),
      Mesh(7, values, std::string("00") + kPatch + inner + "00FF00FF"),
  };
  for (const std::string& shading : shadings) {
    for (const int components : {1, 4}) {
      const GOColorSpaceRef target = components == 1 ? GOSharedDeviceGraySpace() : GOSharedDeviceCMYKSpace();
      LoadShading(shading);
      // The original is rendered with the components of the target, so the two pictures can be
      // compared byte by byte.
      const std::string before = Render(components);
      LoadShading(shading);
      EXPECT_EQ(Convert(target)->GetColorSpace()->GetFamily(), target->GetFamily());
      // The element now has the target's space, so there is nothing left to do.
      EXPECT_FALSE(Convert(target));
      const std::string after = Render(components);
      EXPECT_EQ(DescribeContents(Document()).find("DeviceRGB"), std::string::npos);
      ASSERT_EQ(after.size(), before.size());
      // Two empty pages would be alike as well; more than 50 different values show that a blend
      // was painted.
      EXPECT_GT(std::set(after.begin(), after.end()).size(), 50u) << shading;
      const auto isAlike = [](unsigned char a, unsigned char b) { return std::abs(a - b) <= 4; };
      EXPECT_TRUE(std::ranges::equal(before, after, isAlike)) << components << shading;
    }
  }
}

// Browsers write repeating and conic gradients so, and with them charts, whose parts may be narrow. Ghostscript shows
// rings as radial ones only, and stripes and rays as meshes.
TEST_F(GOConvertShadingTest, StripesAndRaysStaySharp) {
  // Paints red in the first half of each period and yellow in the second. `truncate` rounds
  // towards zero, so the patterns add 2 to keep their coordinate positive.
  const std::string color = " dup truncate sub 0.5 lt {1 0 0} {1 1 0} ifelse}";
  using Type = GOShadingType;
  // The patterns use x and y from -1 to 1. Parallel stripes and rays from the centre become
  // triangles, and concentric circles a radial shading. Ellipses, a mixture of both, and rays from
  // a point outside the domain, here (0, -3), stay functions. `most` is how many of the 10,000
  // points below may differ.
  for (const auto& [pattern, type, most] :
       {std::tuple{"{pop 2 add 8 mul", Type::kFreeFormMesh, 0},
        {"{exch pop 2 add 8 mul", Type::kFreeFormMesh, 0},
        {"{exch pop 2 add 60 mul", Type::kFreeFormMesh, 0},
        {"{dup mul exch dup mul add sqrt 8 mul", Type::kRadial, 0},
        {"{dup mul exch dup mul 2 mul add sqrt 2 mul", Type::kFunctionBased, 250},
        {"{2 copy exch atan 0.5 lt {pop pop 0} {dup mul exch dup mul add sqrt 2 mul}"
         " ifelse",
         Type::kFunctionBased, 250},
        {"{exch atan 29 div", Type::kFreeFormMesh, 20},
        {"{3 add exch atan 9 div", Type::kFunctionBased, 250},
        {"{exch atan 13 lt {0} {0.9} ifelse", Type::kFreeFormMesh, 0}}) {
    LoadShading(
        " & obj 10 <</ColorSpace/DeviceRGB/ShadingType 1/Domain[-1 1 -1 1]/Matrix[50 0 0 50 50 50]/Function 11 0 R>>"
        " & stream 11 <</FunctionType 4/Domain[-1 1 -1 1]/Range[0 1 0 1 0 1]>> " +
        std::string(pattern) + color);
    const GOShadingRef before = At<GOShading>(0).GetShadingResource(), after = Convert(GOSharedDeviceCMYKSpace());
    EXPECT_EQ(after->GetShadingType(), type) << pattern;
    std::int32_t changed = 0;
    for (double x = 0.3; x < 100; ++x) {
      for (double y = 0.3; y < 100; ++y) {
        GTable<double> rgb, inks;
        before->GetColorAt({x, y}, rgb, false);
        after->GetColorAt({x, y}, inks, false);
        // For red and yellow, magenta is one minus green, so the sum of the two is 1 wherever the
        // colour has stayed.
        changed += std::fabs(1 - rgb[1] - inks[1]) > 0.1;
      }
    }
    EXPECT_LE(changed, most) << pattern;
  }
}

// Poppler shows the facets of triangles that change their colour by more than three steps of 256.
TEST_F(GOConvertShadingTest, SmoothStripesHaveNoFacets) {
  // Counts hex digits, two for a byte. A vertex has a flag of one byte, two coordinates of three
  // bytes and four inks of two; magenta comes after the flag, the coordinates and cyan.
  constexpr std::size_t kDigitsOfVertex = 2 * (1 + 2 * 3 + 4 * 2), kMagenta = 2 * (1 + 2 * 3 + 2);
  // Green rises from 0 to 1 twice across the domain, so magenta falls twice from 1 to 0.
  LoadShading(
      " & obj 10 <</ColorSpace/DeviceRGB/ShadingType 1/Domain[0 2 0 2]/Matrix[50 0 0 50 0 0]/Function 11 0 R>>"
      " & stream 11 <</FunctionType 4/Domain[0 2 0 2]/Range[0 1 0 1 0 1]>> {pop dup truncate sub 1 exch 0}");
  const std::string data = DataOf(Convert(GOSharedDeviceCMYKSpace()));
  const auto magentaAt = [&](std::size_t at) {
    return std::stoi(data.substr(at + kMagenta, 4), nullptr, 16) / 65535.0;
  };
  std::int32_t triangles = 0;
  // Starts at the third vertex, the first that completes a triangle. A flag of 1 continues the
  // strip from the last two vertices, and the one two places back lies on the same side of the
  // band, one step earlier.
  for (std::size_t at = 2 * kDigitsOfVertex; at < data.size(); at += kDigitsOfVertex) {
    if (data.substr(at, 2) != "01") continue;  // begins another band
    ++triangles;
    EXPECT_NEAR(magentaAt(at), magentaAt(at - 2 * kDigitsOfVertex), 3 / 256.0);
  }
  // Steps of at most 3/256 need about 85 for each fall of magenta. With two triangles per step and
  // two falls, that is about 340.
  EXPECT_GT(triangles, 300);
}

// Behind a mask, browsers have black between light lines and rays.
TEST_F(GOConvertShadingTest, BlackBehindAMaskStaysOutOfLightLines) {
  for (const std::string pattern : {"{pop 18 div dup truncate sub 18 mul 17.25 ge", "{sub abs 1.5 lt"}) {
    Load(
        "/G gs /S sh & page /MediaBox[0 0 600 600] & res ExtGState /G<</SMask<</S/Luminosity/G 20 0 R>>>>"
        " & stream 20 <</Subtype/Form/BBox[0 0 600 600]/Group<</S/Transparency/CS/DeviceGray>>>> 1 g 0 0 600 600 re f"
        " & res Shading /S 10 0 R & obj 10 <</ColorSpace/DeviceRGB/ShadingType 1/Domain[0 600 0 600]/Function 11 0 R>>"
        " & stream 11 <</FunctionType 4/Domain[0 600 0 600]/Range[0 1 0 1 0 1]>> " +
        pattern + " {.9 .9 .9} {0 0 0} ifelse}");
    // The tests with a soft mask hold such a guard for the element while they convert; those
    // without a mask do without it.
    const GOContextGuard guard = GOContextGuard::GOContextGuardElement(At<GOShading>(0));
    const GOShadingRef before = At<GOShading>(0).GetShadingResource(), after = Convert(GOSharedDeviceGraySpace());
    std::int32_t light = 0;
    // Steps of 0.15 put about five points into each of the narrow lines. Only points that were
    // light are compared, so what happens to the black between them is left open.
    for (double x = 0.01; x < 600; x += 0.15) {
      GTable<double> rgb, gray;
      before->GetColorAt({x, 300.1}, rgb, false);
      after->GetColorAt({x, 300.1}, gray, false);
      if (rgb[0] == 0) continue;
      ++light;
      // If black were blended into the edge of a line, points near it would fall below 0.89.
      EXPECT_NEAR(gray[0], 0.9, 0.01) << pattern << x;
    }
    EXPECT_GT(light, 10) << pattern;
  }
}

// Most of a page around a soft ring or chart is converted at once, if its program begins as those of browsers.
TEST_F(GOConvertShadingTest, SoftRingsAndChartsComeOutAsPointByPoint) {
  const auto convert = [&](const std::string& domain, const std::string& program) {
    LoadBehindMask(domain, program);
    const GOContextGuard guard = GOContextGuard::GOContextGuardElement(At<GOShading>(0));
    return DescribeObject(Convert(GOSharedDeviceCMYKSpace())->GetObject());
  };
  // `ring` turns x and y into the distance from the origin, `turn` into the angle as a part of a
  // full circle.
  const std::string ring = "dup mul exch dup mul add sqrt\n", turn = "exch atan 360 div\n";
  for (const std::string& program : {ring + "dup 7 lt {.1 mul .3 0} {pop 0 0 0} ifelse}",
                                     ring + "9 div dup truncate sub .4 lt {1 .5 0} {0 0 0} ifelse}",
                                     turn + "dup .9 gt {0 exch 0} {pop 0 0 0} ifelse}",
                                     turn + "9 mul dup truncate sub .1 lt {1 1 0} {0 0 0} ifelse}"}) {
    // The origin lies inside the first domain and outside the second.
    for (const std::string domain : {"[-20 20 -15 25]", "[5 45 -30 9]"}) {
      // The added space changes nothing in what the program computes, but it no longer begins as a
      // browser writes it. Both ways through the conversion must give the same object, down to its
      // description.
      EXPECT_TRUE(convert(domain, "{" + program) == convert(domain, "{ " + program)) << domain << program;
    }
  }
}

// Browsers paint black wherever the mask of a soft gradient hides it. Ghostscript would paint all of it black then.
TEST_F(GOConvertShadingTest, SoftBlendsGoOnWhereTheirMaskHidesThem) {
  // Divides the three colours by the opacity on top of the stack, or leaves black where that is
  // nearly 0. That black is not a colour of the gradient, and the conversion should not take it
  // for one.
  const std::string end =
      "\ndup abs 0.00001 lt{ pop pop pop pop 0 0 0 }{ dup 3 1 roll div 4 1 roll dup 3 1 roll div 4 1 roll div 3 1 roll}"
      " ifelse\n}";
  const std::string outward = "{dup mul exch dup mul add sqrt\n", across = "{pop\n";
  // The opacity falls from 1 at 0 to nothing at 20, and each colour is 0.8 times it. The division
  // gives 0.8 up to 20 and black from there on, which is expected to become 0.8 too.
  const std::string fade = "20 div 1 exch sub dup 0 lt {pop 0} if dup .8 mul exch dup .8 mul exch dup .8 mul exch";
  // Here black is real between 10 and 12, where the opacity is 0.5. The last visible colour is
  // therefore black and goes on outwards, while 0.4 / 0.5 gives 0.8 inside 10.
  const std::string stops = "dup 10 lt {pop .4 .4 .4 .5} {12 lt {0 0 0 .5} {0 0 0 0} ifelse} ifelse";
  // Begins with a term that is multiplied by 0 and dropped, and wraps the rest in a condition that
  // is true. The test adds the other branch after `end`.
  const std::string circles = "{2 copy 0 mul exch 0 mul add pop dup mul exch dup mul add sqrt true\n{";
  struct Row {
    std::string program;
    GOShadingType type;
    double outer;
  };
  for (const Row& row : {Row{outward + fade, GOShadingType::kRadial, 0.8},
                         {across + fade, GOShadingType::kAxial, 0.8},
                         {outward + stops, GOShadingType::kRadial, 0},
                         {across + stops, GOShadingType::kAxial, 0},
                         {circles + stops, GOShadingType::kRadial, 0},
                         {outward + "400 div dup truncate sub 400 mul " + stops, GOShadingType::kFunctionBased, 0}}) {
    LoadBehindMask("[0 400 0 400]", row.program + end + (row.program.starts_with(circles) ? " {0 0 0} ifelse }" : ""));
    const GOContextGuard guard = GOContextGuard::GOContextGuardElement(At<GOShading>(0));
    const GOShadingRef after = Convert(GOSharedDeviceGraySpace());
    EXPECT_EQ(after->GetShadingType(), row.type) << row.program;
    EXPECT_FALSE(GAGetDictOf(after->GetObject()).Contains("BBox"_name)) << "Poppler shows steps along it";
    // At y = 1 the distance from the origin is nearly x, so the same places serve for radial and
    // axial shadings: 5 is inside, 11 between the stops and 390 far out.
    const auto grayAt = [&](double x) {
      GTable<double> gray;
      after->GetColorAt({x, 1}, gray, false);
      return gray[0];
    };
    for (const auto& [x, gray] : {std::pair(5, 0.8), {11, row.outer}, {390, row.outer}})
      EXPECT_NEAR(grayAt(x), gray, 0.01) << row.program << x;
  }
}

// Chrome and MuPDF show 256 steps of a blend, which may be a tiny part of a page.
TEST_F(GOConvertShadingTest, SoftBlendsEndWhereTheirColorsDo) {
  const std::string stops =  // the last color is at 0.6; as it fades, rounding changes it a little
      "dup 0 le {pop 1 .6667 0 1 0} if\ndup dup 0 gt exch 1 le and {\ndup .60000002 le {\n"
      "0 sub dup -1.66666663 mul 1 add exch dup -.875817 mul .6667 add exch dup .66666663 mul exch -1 mul 1 add \n}{\n"
      ".60000002 sub 0 exch dup -.35294122 mul .1412 add exch dup -1.00000012 mul .4 add exch -1.00000012 mul .4 add \n"
      "} ifelse\n0} if\n0 gt {0 0 0 0} if\n"
      "dup abs 0.00001 lt{ pop pop pop pop 0 0 0 }{ dup 3 1 roll div 4 1 roll dup 3 1 roll div 4 1 roll div 3 1 roll}"
      " ifelse\n}";
  // `end` is the index in Coords of the number that says how far the blend reaches: the outer
  // radius of a radial shading, or the x of the second point of an axial one.
  for (const auto& [start, end] : {std::pair("{dup mul exch dup mul add sqrt\n", 5), {"{pop\n", 2}}) {
    LoadBehindMask("[-5 7 -195 125]", start + stops);
    const GOContextGuard guard = GOContextGuard::GOContextGuardElement(At<GOShading>(0));
    const GADict after = GAGetDictOf(Convert(GOSharedDeviceGraySpace())->GetObject());
    // The domain reaches up to 125, yet the shading must end at about 0.6. If its 256 steps were
    // spread over the whole domain, hardly any would fall on the blend.
    EXPECT_NEAR(GOReadNumbers(after.GetArray("Coords"_name))[end], 0.6, 0.05) << start;
  }
}

TEST_F(GOConvertShadingTest, ColoursBetweenTheStopsAreConvertedToo) {
  // As TeX writes them: pieces of a wide domain, of which the whole asks for little.
  const auto piece = [](const std::string& encode) {
    // The inner function has a domain up to 1000, but Encode asks only for 0 to 1 of it, forwards,
    // backwards or at the single value 0.5. The colour in the middle is the same violet in all
    // three.
    return "<</FunctionType 3/Domain[0 1]/Bounds[]/Encode[" + encode +
           "]/Functions[<</FunctionType 2/Domain[0 1000]/N 1/C0[1 0 0]/C1[0 0 1]>>]>>";
  };
  // Violet is (0.5, 0, 0.5), which gives black 0.5 and magenta 0.5. Blending the inks of red and
  // blue instead would give (0.5, 1, 0.5, 0), so the conversion must add stops between the ends.
  const Numbers violet{0, 0.5, 0, 0.5};
  for (const auto& [function, wanted] :
       {std::pair{Linear("1 0 0", "0 0 1"), violet}, std::pair{Linear("1 0 0", "1 1 0"), Numbers{0, 0.5, 1, 0}},
        std::pair{piece("0 1"), violet}, std::pair{piece("1 0"), violet}, std::pair{piece("0.5 0.5"), violet}}) {
    LoadShading(" & obj 10 <</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 10 0]/Function" + function + ">>");
    GTable<double> middle;
    Convert(GOSharedDeviceCMYKSpace())->GetColorAt({5, 0}, middle, false);
    EXPECT_TRUE(Near(middle, wanted, 0.01)) << function;
  }
}

// Inkscape writes a hatch as one gradient with hundreds of hard stops.
TEST_F(GOConvertShadingTest, HatchesKeepTheirLinesUnderToneCurves) {
  // A tone curve that squares the gray, so 0.5 becomes 0.25. It bends the ramps, which therefore
  // need more stops than their two ends.
  class Darker final : public GOComputedFunction {
   public:
    Darker() : GOComputedFunction(GOUnitRanges(1), GOUnitRanges(1)) {}
    void Evaluate(const GTable<double>& in, GTable<double>& out) const override { out = {in[0] * in[0]}; }
  };
  std::string bounds, encode, pieces;
  // Puts 400 pieces side by side with 399 bounds between them. Each piece refers to the same
  // object 11, which is what the last check relies on.
  for (std::int32_t i = 0; i < 400; ++i) {
    if (i > 0) bounds += std::to_string(i) + " ";
    encode += "0 1 ";
    pieces += "11 0 R ";
  }
  LoadShading(
      " & obj 10 <</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 400 0]/Domain[0 400]/Function<<"
      "/FunctionType 3/Domain[0 400]/Bounds[" +
      bounds + "]/Encode[" + encode + "]/Functions[" + pieces +
      "]>>>> & obj 11 <</FunctionType 3/Domain[0 1]/Bounds[0.3]/Encode[0 1 0 1]/Functions["
      "<</FunctionType 2/Domain[0 1]/N 1/C0[0.5]/C1[0.5]>><</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>]>>");
  // The function is a temporary that ends with this statement, while the result is evaluated
  // afterwards, so the result must not depend on it.
  const GOShadingRef after =
      GOConvertShading(*At<GOShading>(0).GetShadingResource(), GOSharedDeviceGraySpace(), Darker());
  for (const double line : {0, 1, 150, 399}) {
    // In each line the gray is 0.5 up to 0.3, then jumps to 1 and falls to 0. At 0.31 it is 1 -
    // 0.01 / 0.7 = 0.986 and squared 0.97; at 0.65 it is 0.5 and squared 0.25. The places 0.29 and
    // 0.31 show that the jump has stayed sharp.
    for (const auto& [place, wanted] : {std::pair{0.01, 0.25}, {0.29, 0.25}, {0.31, 0.97}, {0.65, 0.25}}) {
      GTable<double> gray;
      after->GetColorAt({line + place, 0}, gray, false);
      EXPECT_TRUE(Near(gray, {wanted}, 0.01)) << line + place;
    }
  }
  const GAArray lines = GAGetDictOf(after->GetObject()).GetDict("Function"_name).GetArray("Functions"_name);
  EXPECT_EQ(lines.GetAt(0), lines.GetAt(399));  // or the file would grow by each line
}

// Drawing programs write meshes of few large patches, between whose corners the inks don't mix as the colours do.
TEST_F(GOConvertShadingTest, ColoursInsideMeshesAreConvertedToo) {
  // Coordinates are decoded to 0 to 255, so each byte is its own value on the page.
  const std::string entries = "/ColorSpace/DeviceRGB/BitsPerComponent 8/Decode[0 255 0 255 0 1 0 1 0 1]";
  const std::string red = "FF0000", green = "00FF00", blue = "0000FF", white = "FFFFFF";
  const std::string colors = red + green + blue + white;
  // Its inner parts reach beyond the coordinates of its border.
  const std::string bent = "00 0000 0055 00AA 00FF 5500 AA00 FFFF FFAA FF55 FF00 AA00 5500 ";
  // The second patch of the first type 6 mesh has flag 2 and shares an edge with the one before,
  // so it brings only eight points and two colours. Cutting patches into pieces must resolve such
  // shared edges.
  for (const std::string& mesh :
       {Mesh(4, entries, "001010" + red + "00C010" + green + "0060C0" + blue + "01F0F0" + white),
        Mesh(5, entries, "1010" + red + "C010" + green + "10C0" + white + "C0C0" + blue),
        Mesh(6, entries,
             std::string("00") + kPatch + colors + "02 D0C0 E0C0 F0C0 F080 F040 F010 E010 D010" + red + blue),
        Mesh(6, entries, bent + colors),
        Mesh(7, entries, std::string("00") + kPatch + "4040 4080 9090 8040" + colors)}) {
    LoadShading(mesh);
    const GOShadingRef before = At<GOShading>(0).GetShadingResource(), after = Convert(GOSharedDeviceCMYKSpace());
    std::int32_t painted = 0, changed = 0;
    for (double x = 3.3; x < 255; x += 12) {
      for (double y = 3.3; y < 255; y += 12) {
        GTable<double> rgb, inks;
        const bool isPainted = before->GetColorAt({x, y}, rgb, false);
        // The outline counts as well: a point that is painted in only one of the two shadings is a
        // change.
        if (isPainted != after->GetColorAt({x, y}, inks, false)) ++changed;
        if (!isPainted || inks.IsEmpty()) continue;
        ++painted;
        // Repeats the device formula from RGB to CMYK: black is one minus the largest component,
        // and the other inks are what each component lacks to it.
        const double light = std::max({rgb[0], rgb[1], rgb[2]});
        changed += !Near(inks, {light - rgb[0], light - rgb[1], light - rgb[2], 1 - light}, 0.07);
      }
    }
    EXPECT_GT(painted, 50) << mesh;
    EXPECT_EQ(changed, 0) << mesh;
  }
}

// A drawing may hold hundreds of such meshes, and a viewer takes its time for each patch.
TEST_F(GOConvertShadingTest, PatchesOfLargerMeshesAreCutLess) {
  // A piece has one byte for its flag, twelve points with two coordinates of three bytes, and four
  // corners with four inks of one byte: 1 + 72 + 16 = 89 bytes.
  constexpr std::size_t kPatches = 16, kBytesOfPiece = 1 + 12 * 2 * 3 + 4 * 4;
  std::string patches;
  for (std::size_t k = 0; k < kPatches; ++k) patches += std::string("00") + kPatch + "FF000000FF00FF000000FF00";
  LoadShading(Mesh(6, "/ColorSpace/DeviceRGB/BitsPerComponent 8/Decode[0 255 0 255 0 1 0 1 0 1]", patches));
  // Each of the 16 patches is cut into four by four pieces, which makes 256 pieces and 22,784
  // bytes.
  EXPECT_EQ(DataOf(Convert(GOSharedDeviceCMYKSpace())).size() / 2, kPatches * 4 * 4 * kBytesOfPiece);
}

TEST_F(GOConvertShadingTest, MeshRecordsKeepFlagsAndCoordinates) {
  const std::string gray = "/ColorSpace/DeviceGray/BitsPerComponent 8/Decode[0 255 0 255 0 1]";
  const std::string edge = "0102030405060708090A0B0C0D0E0F10";
  // Only the low bits of a flag count, and the last record is cut off.
  LoadShading(Mesh(6, gray + "/Background[0.5]", "05" + edge + "00FF" + "0101"));
  GOShadingRef mesh = Convert(GOSharedDeviceCMYKSpace());
  EXPECT_EQ(DataOf(mesh), "05" + edge + "000000FF00000000");
  EXPECT_TRUE(Near(mesh->GetBackground(), {0, 0, 0, 0.5}));

  LoadShading(
      Mesh(5, "/ColorSpace[/Indexed/DeviceGray 1<4080>]/BitsPerComponent 1/Decode[0 255 0 255 0 1]", "010200 030480"));
  mesh = Convert(GOSharedDeviceRGBSpace());
  EXPECT_EQ(DataOf(mesh), "01024040400304808080");
  EXPECT_EQ(mesh->GetImplementation()->GetDict().GetNumber("BitsPerComponent"_name).GetInteger(), 8);

  // One bit is enough for full ink, but not for what it looks like.
  LoadShading(
      Mesh(5, "/ColorSpace" + Spot("Gold", "0 0.2 0.8 0") + "/BitsPerComponent 1/Decode[0 255 0 255 0 1]", "010280"));
  EXPECT_EQ(DataOf(Convert(GOSharedDeviceCMYKSpace())), "01020033CC00");

  // Values beyond the range become its end.
  LoadShading(
      Mesh(5, "/ColorSpace" + Spot("Gold", "0 0 1.1 0") + "/BitsPerComponent 8/Decode[0 255 0 255 0 1]", "0102FF"));
  EXPECT_EQ(DataOf(Convert(GOSharedDeviceCMYKSpace())), "01020000FF00");

  // Zero or 33 bits per component, or a Decode without a pair for the colour, must end in an
  // exception and not in a mesh.
  for (const char* entries : {"/BitsPerComponent 0/Decode[0 1 0 1 0 1]", "/BitsPerComponent 33/Decode[0 1 0 1 0 1]",
                              "/BitsPerComponent 8/Decode[0 1 0 1]"}) {
    LoadShading(Mesh(4, std::string("/ColorSpace/DeviceGray") + entries, "00010203"));
    EXPECT_NE(GetThrownCode([&] { Convert(GOSharedDeviceCMYKSpace()); }), 0) << entries;
  }
}

TEST_F(GOConvertShadingTest, ManyGradientsShareOneProfile) {
  std::string content, resources;
  constexpr int kCount = 100;
  for (int i = 0; i < kCount; ++i) {
    content += "/S" + std::to_string(i) + " sh ";
    resources += "/S" + std::to_string(i) + "<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 " +
                 std::to_string(i + 1) + " 0]/Function" + Linear("0", "1") + ">>";
  }
  Load(content + " & res Shading " + resources);
  // One space is made before the loop and given to each conversion, so its profile has to be
  // written once and then referred to.
  const GOColorSpaceRef target = GOCreateICCBasedColorSpace(ManagedColors::Profile("srgb"));
  for (int i = 0; i < kCount; ++i) ASSERT_TRUE(Convert(target, i));
  // ICC profiles carry the signature acsp in their header. The qdf form unpacks the streams, so
  // counting the lines with it counts the profiles.
  EXPECT_EQ(Shell("qpdf --qdf " + Saved() + " - | grep -ac acsp"), "1\n");
}

TEST_F(GOConvertShadingTest, WhatNobodyTakesIsNoChange) {
  LoadShading(" & obj 10 <</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 9 0]/Function" + Linear("1 0 0", "1 1 0") +
              ">>");
  const GOShadingRef shading = At<GOShading>(0).GetShadingResource();
  const GADoc doc = shading->GetObject().GetDoc();
  // Clears the mark first, so that only the conversion could set it again. Its result is dropped
  // here, and a result that is not put into the page must leave the document as it was.
  doc.SetModified(false);
  EXPECT_TRUE(
      GOConvertShadingToSpace(*shading, GOSharedDeviceCMYKSpace(), GOConversionSettings::For(GOColorUse::kShading)));
  EXPECT_FALSE(doc.IsModified());
}

TEST_F(GOConvertShadingTest, SpotTargetsGetTints) {
  const GOColorSpaceRef spot = Color(Spot("Coal", "0 0 0 0.5"), "1").GetColorSpace();
  const GOColorSpaceRef lab = Color("[/Lab<</WhitePoint[0.9642 1 0.8249]>>]", "50 0 0").GetColorSpace();
  LoadShading(" & obj 10 <</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 9 0]/Function" + Linear("1", "0.5") + ">>");
  GTable<double> first, last;
  // The result is not put into the element, so Convert below starts from the gray shading again.
  // Full Coal looks like gray 0.5, and by the look the last colour therefore needs a tint of 1.
  GOConvertShadingToSpot(*At<GOShading>(0).GetShadingResource(), spot, lab, GOConversionSettings())
      ->GetEndColors(first, last);
  EXPECT_TRUE(Near(last, {1}, 1e-3));
  Convert(spot)->GetEndColors(first, last);
  // Without the reference the tint is one minus the gray, so 1 and 0.5 become 0 and 0.5.
  EXPECT_TRUE(Near(first, {0}) && Near(last, {0.5}));
  EXPECT_FALSE(Convert(spot));
}

}  // namespace
