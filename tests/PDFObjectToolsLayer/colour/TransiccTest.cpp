/*
 * Converts the same five colours as single colours, as pixels of an image and as ends of a
 * gradient, and compares the results with those of transicc, the command line tool of Little CMS.
 * For each ordered pair of different families, the numbers go to the tool as text and into a
 * generated page as PDF entries. The source and target spaces are read back from the page's
 * elements, so that all three conversions start from parsed objects. The wanted colours are scaled
 * back from the tool's units to those of PDF before they are compared.
 */
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingGradient.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

// A colour space, and how Little CMS's own tool counts: `low` and `high` are the values that the bytes 0 and 255 stand
// for, and a value of 1 is `unit` there.
struct Family {
  std::string name, space, profile;
  std::size_t components;
  double unit;
  // `low` has no entry for a fourth component, so Value takes 0 as its lower end.
  double low[3] = {}, high[4] = {1, 1, 1, 1};

  // Maps a byte linearly onto the component's range. For the second component of Lab, 128 becomes
  // -128 + 128 * 255 / 255 = 0; for the first, 255 becomes 100.
  double Value(std::size_t component, int byte) const {
    const double from = component < 3 ? low[component] : 0;
    return from + byte * (high[component] - from) / 255;
  }
};

class TransiccTest : public ConversionTest {
 protected:
  static std::string PathOf(const Family& family) {
    // A name with a leading star goes to the tool as it is, and the quotes keep the shell from
    // expanding the star as a pattern.
    return family.profile[0] == '*' ? "'" + family.profile + "'" : ManagedColors::PathOf(family.profile);
  }

  // With the default unit the numbers are as PDF wants them; with the family's unit they are as
  // the tool wants them, so an RGB value of 1 is written as 255.
  static std::string Text(const Numbers& color, double unit = 1) {
    std::ostringstream out;
    for (const double value : color) out << value * unit << ' ';
    return out.str();
  }

  // All colours of one pair of families in one call.
  static std::vector<Numbers> TheirColors(const Family& from, const Family& to, const std::vector<Numbers>& colors,
                                          int iccIntent, bool blackPoint) {
    // The doubled backslash leaves \n for the shell's printf, which makes the line break out of
    // it.
    std::string input;
    for (const Numbers& color : colors) input += Text(color, from.unit) + "\\n";
    std::istringstream output(Shell("printf '" + input + "' | transicc -n -t" + std::to_string(iccIntent) +
                                    (blackPoint ? " -b" : "") + " -i" + PathOf(from) + " -o" + PathOf(to) +
                                    " 2>/dev/null"));
    std::vector<Numbers> result(colors.size(), Numbers(to.components));
    for (Numbers& color : result) {
      // Numbers are read without regard to lines, so the tool must print exactly `to.components`
      // of them per colour. Clamping brings results outside the range to its end, as a PDF colour
      // would have it: 300 in a unit of 255 becomes 1, not 1.18.
      for (std::size_t i = 0; i < color.size() && output >> color[i]; ++i)
        color[i] = std::clamp(color[i] / to.unit, to.Value(i, 0), to.Value(i, 255));
    }
    return result;
  }

  // Within half a percent of the range, and for samples of 8 bits half a step more.
  static testing::AssertionResult Agrees(std::span<const double> ours, const Numbers& theirs, const Family& to,
                                         double more = 0) {
    for (std::size_t i = 0; i < to.components; ++i) {
      // The tolerance follows each component's own range: for Lab it is 0.5 in the first component
      // and 1.275 in the others.
      const double range = to.Value(i, 255) - to.Value(i, 0);
      auto near = Near(ours.subspan(i, 1), {theirs[i]}, (0.005 + more) * range);
      if (!near) return near << " in component " << i;
    }
    return testing::AssertionSuccess();
  }
};

TEST_F(TransiccTest, ColoursImagesAndShadingsAgreeForAllFamiliesIntentsAndBlackPoints) {
  const ManagedColors managed;
  const std::string white = "/WhitePoint[0.9642 1 0.8249]";
  const Family families[] = {
      {"gray", "/DeviceGray", "default_gray", 1, 255},
      {"RGB", "/DeviceRGB", "srgb", 3, 255},
      {"CMYK", "/DeviceCMYK", "default_cmyk", 4, 100},
      {"Lab", "[/Lab<<" + white + "/Range[-128 127 -128 127]>>]", "lab", 3, 1, {0, -128, -128}, {100, 127, 127}},
      {"ICC-based", "[/ICCBased 20 0 R]", "a98", 3, 255},
      // With this matrix its values are XYZ.
      {"calibrated", "[/CalRGB<<" + white + "/Matrix[1 0 0 0 1 0 0 0 1]>>]", "*XYZ", 3, 100},
  };
  // Object 20 is the profile to which the space of the ICC-based family refers.
  const std::string more = Stream(20, "/N 3", Hex(ManagedColors::Profile("a98")->GetData().View()));
  // A family with fewer than four components uses the beginning of each row. Rows 2 and 3 are also
  // the two ends of the gradient.
  const int bytes[][4] = {
      {0, 0, 0, 0}, {255, 255, 255, 255}, {200, 90, 140, 20}, {60, 150, 100, 0}, {128, 128, 128, 128}};
  // `icc` is the number of the same intent in the ICC's order, as transicc takes it after -t.
  const struct {
    std::string name;
    GORenderingIntent intent;
    int icc;
    bool blackPoint;
  } ways[] = {{"Perceptual", kGOPerceptual, 0, false},
              {"RelativeColorimetric", kGORelativeColorimetric, 1, true},
              {"Saturation", kGOSaturation, 2, true},
              {"AbsoluteColorimetric", kGOAbsoluteColorimetric, 3, false},
              {"RelativeColorimetric", kGORelativeColorimetric, 1, false}};

  std::size_t turn = 0;  // the tool is slow: each pair of families has two of the ways
  for (const Family& from : families) {
    std::vector<Numbers> colors;
    std::string samples;
    for (const auto& row : bytes) {
      Numbers color;
      for (std::size_t i = 0; i < from.components; ++i) {
        color.push_back(from.Value(i, row[i]));
        samples += static_cast<char>(row[i]);
      }
      colors.push_back(color);
    }
    for (const Family& to : families) {
      if (&from == &to) continue;
      for (int time = 0; time < 2; ++time) {
        // The 30 pairs take 60 turns, so each of the five ways comes up 12 times. The first pair
        // has ways 0 and 1, the third has 4 and 0.
        const auto& way = ways[turn++ % std::size(ways)];
        SCOPED_TRACE(from.name + " to " + to.name + ", " + way.name + (way.blackPoint ? ", black point" : ""));
        GCColorManipulation::Instance()->SetTopBlackPointCompensation(way.blackPoint);
        const std::vector<Numbers> wanted = TheirColors(from, to, colors, way.icc, way.blackPoint);
        // The ri operator carries the intent to the image, whose conversion below gets no
        // settings. The order of the operators gives the indices used with At: image 0, shading 1,
        // path 2.
        Load("/" + way.name + " ri /I Do /S sh /T cs 0 0 9 9 re f & res ColorSpace /T" + to.space +
             " & res XObject /I 10 0 R & res Shading /S<</ShadingType 2/Coords[0 0 9 9]/ColorSpace" + from.space +
             "/Function" + Linear(Text(colors[2]), Text(colors[3])) + ">>" +
             Image(10, 5, 1, "/BitsPerComponent 8/ColorSpace" + from.space, Hex(samples)) + more);
        const GOColorSpaceRef target = At<GOPath>(2).GetFillColor().GetColorSpace();
        const GOColorSpaceRef source = At<GOImage>(0).GetColorSpace();

        const auto settings = GOConversionSettings::For(GOColorUse::kPath, true, way.intent);
        for (std::size_t i = 0; i < colors.size(); ++i) {
          const auto color = GOConvertColor(GOColor(source, colors[i]), target, settings);
          EXPECT_TRUE(Agrees(color->View(), wanted[i], to)) << "colour " << i;
        }

        // The image is converted in place, which is why `source` was taken from it before.
        GOImage& image = At<GOImage>(0);
        ASSERT_TRUE(GOConvertImageToColorSpace(image, target));
        GTable<double> pixels;
        ASSERT_TRUE(GOImageFilterSource(image).ReadRow(pixels, 5));
        for (std::size_t i = 0; i < colors.size(); ++i) {
          // The row holds the pixels one after the other, `to.components` values each.
          const std::span<const double> pixel(pixels.begin() + i * to.components, to.components);
          EXPECT_TRUE(Agrees(pixel, wanted[i], to, 0.5 / 255)) << "pixel " << i;
        }

        const GOShadingRef shading =
            GOConvertShadingToSpace(*At<GOShading>(1).GetShadingResource(), target,
                                    GOConversionSettings::For(GOColorUse::kShading, true, way.intent));
        const GOShadingGradient gradient(*shading);
        EXPECT_TRUE(Agrees(gradient.GetStops()[0].color.View(), wanted[2], to));
        EXPECT_TRUE(Agrees(gradient.GetStops()[gradient.GetStops().GetCount() - 1].color.View(), wanted[3], to));
      }
    }
  }
}

}  // namespace
