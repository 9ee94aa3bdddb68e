/*
 * Renders small page descriptions and checks the ink that ends up on a square of 20 by 20 points.
 * Strings for content, fonts, masks and images are joined into one page, Render turns that page
 * into an image, and the image's bytes or its mean inks are compared with numbers worked out by
 * hand. Other tests compare with Ghostscript's output, or render the same picture in two ways and
 * compare the two. Tables of cases share one fixture, and its helpers decide which object numbers
 * and resource names a page may still use. Running everything needs the programs gs and
 * opj_compress on the path.
 */
#include <cstdlib>

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "renderer/GprBudget.h"
#include "renderer/painting/GprImageCache.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/renderer/RenderingTest.h"

namespace {

// The spaces at both ends let kAll stand directly after an operator or before the next operand.
// kCyan is built from kAll, so the order within this declaration matters.
const std::string kAll = " 0 0 20 20 re f ", kCyan = "1 0 0 0 k" + kAll;
// One black sample that fills the unit square, so a cm before it gives it its size and place. The
// ">" ends the hex data and must stay before EI.
const std::string kBlackImage = "BI /W 1/H 1/BPC 8/CS/G/F/AHx ID 00> EI";
// Neither /I nor /K is given, so the group is neither isolated nor knockout: its objects blend
// with what lies beneath the group.
const std::string kGroup = "<</Group<</S/Transparency>>>> ";
// The tint of Gold runs evenly from 0 at x = 0 to 1 at x = 20, so across the whole square it
// averages 50 per cent. That is the fifth number in the cases that use it.
const std::string kSpotShading =
    "<</ShadingType 2/ColorSpace[/Separation/Gold/DeviceGray<</FunctionType 2/Domain[0 1]/N 1>>]/Coords[0 0 20 0]"
    "/Function<</FunctionType 2/Domain[0 1]/N 1>>>>";
// There is no font program, only widths. Code 65 is 1000 units wide, so at size 20 an A spans the
// whole square, and at size 2 it spans 2 points.
const std::string kMissingFont =
    " & res Font /X<</Type/Font/Subtype/Type1/BaseFont/Nowhere/FirstChar 65/LastChar 65"
    "/Widths[1000]/FontDescriptor<</FontName/Nowhere/Flags 32/FontBBox[0 0 1000 1000]>>>>";

// The font matrix is the identity, so one glyph unit is a whole em: at "20 Tf" the unit square
// covers the page, and a width of 1 advances 20 points. Hence "-20 Tc" puts the next glyph exactly
// on the one before. The glyph's content comes last, so callers can extend it, and the next part
// has to begin with " & ". Objects 10 and 11 are taken by this font.
std::string Type3(const std::string& glyph, const std::string& box = "0 0 1 1") {
  return " & res Font /T 10 0 R & obj 10 <</Type/Font/Subtype/Type3/FontBBox[" + box +
         "]/FontMatrix[1 0 0 1 0 0]/FirstChar 65/LastChar 65/Widths[1]/Encoding<</Differences[65/A]>>"
         "/CharProcs<</A 11 0 R>>/Resources 3 0 R>> & stream 11 <<>> " +
         glyph;
}

// The graphics state M points to object 12, a group in DeviceGray, so a page can hold one such
// mask. A caller that passes entries replaces the default and must name /S again, as "/S/Alpha"
// does. The content comes last and can be extended by what is appended to it.
std::string Mask(const std::string& content, const std::string& entries = "/S/Luminosity",
                 const std::string& box = "0 0 20 20") {
  return " & res ExtGState /M<</SMask<</G 12 0 R" + entries + ">>>> & stream 12 <</Subtype/Form/BBox[" + box +
         "]/Resources 3 0 R/Group<</S/Transparency/CS/DeviceGray>>>> " + content;
}

// The number serves both as the object and as the name, so 20 gives /I20. Pass the hex digits
// without the closing ">", which is added here. The two samples each cover half of the width: "00
// 80" is full black beside half black, or 75 per cent on average.
std::string Image(int number, const std::string& entries, const std::string& hex) {
  const std::string name = std::to_string(number);
  return " & res XObject /I" + name + ' ' + name + " 0 R & stream " + name +
         " <</Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/ASCIIHexDecode" + entries +
         ">> " + hex + '>';
}

// Adds two ways of checking to the rendering fixture: tables of expected mean inks, and a
// comparison with Ghostscript at single pixels.
class BlenderTest : public RenderingTest {
 protected:
  // One row of a table. The inks are in the order cyan, magenta, yellow, black, and a fifth value
  // is the spot ink Gold.
  struct Case {
    std::string what, page;
    Values inks;  // per cent of 20 by 20 points
    // One step of 8 bits is 0.39 per cent, so half ink comes out as 49.8 or 50.2. The default lets
    // that pass but not a whole step. Rows that look for seams set a much smaller value.
    double tolerance = 0.3;
    // At 72 a pixel is one point and the square has 20 by 20 pixels. Lower values put several
    // samples into a pixel: at 3.6 the whole square is a single one.
    double resolution = 72;
  };
  // Each row is rendered as a page of its own, so no row depends on another. The trace puts the
  // row's description into the failure message, as the numbers alone don't tell which row it was.
  void Check(const std::vector<Case>& cases) {
    for (const Case& row : cases) {
      SCOPED_TRACE(row.what);
      ExpectNear(Means(Render(row.page, row.resolution)), row.inks, row.tolerance);
    }
  }

  // The middles of the patches of a sheet, each 10 points wide, against Ghostscript's.
  void CompareWithGhostscript(const std::string& page, const GOColor& paper, int patches, const GRect& rect) {
    // Ghostscript renders the whole page but this call only the rectangle, so the page's MediaBox
    // has to equal rect. Otherwise the rows of the two pictures would not line up.
    const std::string ours = Bytes(GprRenderedImageColorStream(Render(page, 72, rect, paper)));
    // The paper decides the number of components: four for CMYK, three for RGB. The width in
    // pixels is taken from x1, which holds because rect begins at 0 and the resolution is 72.
    const std::size_t n = paper.View().size(), width = rect.x1;
    WriteTestFile(folder_ / "in.pdf", Pdf(page).GetBytes());
    // Both devices write raw samples behind a short text header, with as many components per pixel
    // as our stream has. Changing into the folder first keeps the file names relative.
    const std::string command = "cd " + folder_.GetPath().GetNative() +
                                " && gs -q -dUseFastColor -r72 -sDEVICE=" + (n == 4 ? "pamcmyk32" : "ppmraw") +
                                " -o out in.pdf";
    // An assertion that ends the function, since without Ghostscript's output there is nothing to
    // read below.
    ASSERT_EQ(std::system(command.c_str()), 0);
    // The header's length varies, so the samples are counted from the end of the file: the last
    // ours.size() bytes. If the file were shorter than that, the subtraction would wrap round and
    // substr would throw.
    const std::string file = ReadTestFile(folder_ / "out"), theirs = file.substr(file.size() - ours.size());
    for (int patch = 0; patch < patches; ++patch) {
      // Row 5, and column 5 of each patch, keeps away from edges, where the two programs may treat
      // partly covered pixels differently. With a width of 160 and four inks, patch 2 starts at
      // byte (800 + 25) * 4 = 3300.
      for (std::size_t at = (5 * width + 10 * patch + 5) * n, c = 0; c < n; ++c) {
        EXPECT_NEAR(std::uint8_t(ours[at + c]), std::uint8_t(theirs[at + c]), 2) << "patch " << patch << " of " << n;
      }
    }
  }
};

// Overprinting is seen by painting cyan first and checking whether it survives. Mode 0 replaces
// all process inks, even those given as 0, while mode 1 leaves alone the inks whose value is 0,
// but only for colours given in DeviceCMYK. That is why "0 g" still knocks out cyan. Spot and
// process inks leave each other alone as soon as overprint is on. The same rules have to hold in
// strokes, shadings, glyphs, cells and nested groups.
TEST_F(BlenderTest, OverprintAndSpotInks) {
  // In "overprint, then blend" the cyan not painted is first taken from the backdrop, .5, and then
  // multiplied with it: 1 - .5 * .5 = 75. In "inside two groups" half of a half leaves 25 of
  // magenta. A transfer function that ends at .8 turns no ink into 20 of each. On a page that
  // blends in RGB, four full inks survive as long as everything is opaque; once something is
  // translucent, the black comes back as black ink alone.
  Check({
      {"knockout", kCyan + "0 0 0 1 k" + kAll, {0, 0, 0, 100}},
      {"mode 0", kCyan + "/OP gs 0 0 0 1 k" + kAll, {0, 0, 0, 100}},
      {"mode 1", kCyan + "/OPM gs 0 0 0 1 k" + kAll, {100, 0, 0, 100}},
      {"grey has no mode 1", kCyan + "/OPM gs 0 g" + kAll, {0, 0, 0, 100}},
      {"spot knocks out", kCyan + "/Gold cs .5 sc" + kAll, {0, 0, 0, 0, 50}},
      {"spot overprints", kCyan + "/OP gs /Gold cs .5 sc" + kAll, {100, 0, 0, 0, 50}},
      {"process over spot", "/Gold cs 1 sc" + kAll + "/OP gs " + kCyan, {100, 0, 0, 0, 100}},
      {"DeviceN", kCyan + "/OP gs /Duo cs .2 .4 scn" + kAll, {100, 0, 0, 20, 40}},
      {"All", "/Gold cs 1 sc" + kAll + "/All cs .3 sc" + kAll, {30, 30, 30, 30, 30}},
      {"All in a DeviceN space",
       "/N cs .3 sc" + kAll +
           "& res ColorSpace /N[/DeviceN[/All]/DeviceGray<</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>]",
       {30, 30, 30, 30}},
      {"None", kCyan + "/None cs 1 sc" + kAll, {100, 0, 0, 0}},
      {"half of an overprint", kCyan + "/OPM gs /Half gs 0 1 0 0 k" + kAll, {100, 50, 0, 0}},
      {"overprint, then blend", ".5 0 0 0 k" + kAll + "/OPM gs /Mul gs 0 1 0 0 k" + kAll, {75, 100, 0, 0}},
      {"a trap",
       "1 0 0 0 k 0 1 0 0 K /S gs 40 w 0 0 20 20 re B & res ExtGState /S<</OP true/op false/OPM 1>>",
       {100, 100, 0, 0}},
      {"a trap with a gradient",
       "0 0 0 1 k /Pattern CS /S SCN /T gs 40 w 0 0 20 20 re B & res ExtGState /T<</OP true/op false>>"
       " & res Pattern /S<</PatternType 2/Shading" +
           kSpotShading + ">>",
       {0, 0, 0, 100, 50}},
      {"an overprinting cell on the stroke of its fill",
       "/OP gs /Gold cs 1 sc /Pattern CS /T0 SCN 40 w 0 0 20 20 re B & pattern /OP gs 0 1 0 0 k" + kAll,
       {0, 100, 0, 0, 0}},
      {"stroke on its fill", "/OPM gs /Half gs 1 0 0 0 k 0 1 0 0 K 40 w 0 0 20 20 re B", {50, 50, 0, 0}},
      {"shading", kCyan + "/OP gs /S sh & res Shading /S" + kSpotShading, {100, 0, 0, 0, 50}},
      {"shading pattern",
       kCyan + "/OP gs /Pattern cs /S scn" + kAll + "& res Pattern /S<</PatternType 2/Shading" + kSpotShading + ">>",
       {100, 0, 0, 0, 50}},
      {"a spot in a coloured glyph",
       kCyan + "/OP gs BT /T 20 Tf (A) Tj ET" + Type3("1 0 d0 /Gold cs 1 sc 0 0 1 1 re f"),
       {100, 0, 0, 0, 100}},
      {"mode 1 in a coloured glyph",
       kCyan + "/OPM gs BT /T 20 Tf (A) Tj ET" + Type3("1 0 d0 0 0 0 1 k 0 0 1 1 re f"),
       {100, 0, 0, 100}},
      {"inside a cell",
       kCyan + "/Pattern cs /T0 scn" + kAll + "& pattern /OPM gs 0 1 0 0 k 0 0 5 10 re f",
       {100, 50, 0, 0}},
      {"inside two groups",
       kCyan + "/Half gs /Fm0 Do & form " + kGroup + "/Half gs /Fm1 Do & form " + kGroup + "/OPM gs 0 1 0 0 k" + kAll,
       {100, 25, 0, 0}},
      {"an opaque page in RGB",
       "1 1 1 1 k" + kAll + "& page /Group<</S/Transparency/CS/DeviceRGB>>",
       {100, 100, 100, 100}},
      {"with a translucent annotation, which is not painted",
       "1 1 1 1 k" + kAll +
           "& page /Group<</S/Transparency/CS/DeviceRGB>> & annot /Subtype/Highlight/Rect[0 0 9 9]/AP<</N 20 0 R>>"
           " & stream 20 <</Subtype/Form/BBox[0 0 9 9]/Resources 3 0 R>> /Mul gs 0 0 9 9 re f",
       {100, 100, 100, 100}},
      {"a translucent page in RGB",
       "/Half gs 1 1 1 1 k" + kAll + "& page /Group<</S/Transparency/CS/DeviceRGB>>",
       {0, 0, 0, 50}},
      {"a page in RGB",
       "/Duo cs 1 1 scn" + kAll + "& page /Group<</S/Transparency/CS/DeviceRGB>>",
       {0, 0, 0, 100, 100}},
      {"transfer",
       "/T gs 0 0 0 0 k" + kAll + "& res ExtGState /T<</TR<</FunctionType 2/Domain[0 1]/N 1/C1[.8]>>>>",
       {20, 20, 20, 20}},
  });
}

// Where a group or mask begins and ends decides how often an opacity counts. Under a mask of .5, a
// plain form with two objects gives 1 - .5 * .5 = 75, since each object is masked by itself,
// whereas a group is masked once as a whole. Likewise an object in a plain form can end the mask
// with /NoMask, but one inside a group cannot, because the mask is applied to the finished group.
TEST_F(BlenderTest, GroupsAndSoftMasks) {
  // Hue takes only the hue of the source, and grey has none, so the result must be grey as well.
  const std::string hue = "& res ExtGState /H<</BM/Hue>>";
  // The columns of the matrix add up to the white point (.4124 + .3576 + .1805 = .9505), so RGB
  // white is meant to be exactly white. Computed values can miss that by a little, and ColorBurn
  // and Hue turn such a tiny miss into a large one: burning with black leaves pure white alone but
  // turns anything below it black, and Hue would stretch a slight tint to the backdrop's full
  // saturation.
  const std::string calibrated =
      "<</Group<</S/Transparency/I true/CS[/CalRGB<</WhitePoint[.9505 1 1.089]/Gamma[2.2 2.2 2.2]"
      "/Matrix[.4124 .2126 .0193 .3576 .7152 .1192 .1805 .0722 .9505]>>]>>>> ";
  // In the knockout group with a group inside, the inner one discards the yellow and meets the
  // cyan page again: magenta is .8 * .5 = 40 and cyan stays 100. A half black object on a mask's
  // backdrop of .8 leaves .4. With a backdrop of 1, black on the left half and a transfer function
  // ending at .5, the right half shows 50, which is 25 overall. Outside its box a mask has its
  // backdrop's value, black unless /BC says otherwise, so nothing shows.
  Check({
      {"a group over a translucent backdrop",
       "/Half gs" + kAll + "/Fm0 Do & form <</Group<</S/Transparency/K true>>>> 1 g" + kAll,
       {0, 0, 0, 25}},
      {"a translucent object in it",
       "q /Half gs" + kAll + "Q /Fm0 Do & form <</Group<</S/Transparency/K true>>>> /Half gs 1 g" + kAll,
       {0, 0, 0, 25}},
      {"knockout",
       "/Fm0 Do & form <</Group<</S/Transparency/K true>>>> /Half gs " + kCyan + "0 g" + kAll,
       {0, 0, 0, 50}},
      {"a group in a knockout group",
       kCyan + "/Fm0 Do & form <</Group<</S/Transparency/K true>>>> 0 0 1 0 k" + kAll + "/Half gs /Fm1 Do & form " +
           kGroup + "/Mul gs 0 .8 0 0 k" + kAll,
       {100, 40, 0, 0}},
      {"isolated",
       kCyan + "/Fm0 Do & form <</Group<</S/Transparency/I true>>>> /Mul gs 0 1 0 0 k" + kAll,
       {0, 100, 0, 0}},
      {"its own space",
       "/Fm0 Do & form <</Group<</S/Transparency/I true/CS/DeviceGray>>>> 1 0 0 rg" + kAll,
       {0, 0, 0, 70}},
      {"a hue in a grey group",
       "/Fm0 Do & form <</Group<</S/Transparency/I true/CS/DeviceGray>>>> .25 g" + kAll + "/H gs 1 g" + kAll + hue,
       {0, 0, 0, 75}},
      {"white that a conversion has missed by a little",
       "/Fm0 Do & form " + calibrated + "1 g" + kAll + "/Burn gs 0 g" + kAll + "& res ExtGState /Burn<</BM/ColorBurn>>",
       {0, 0, 0, 0}},
      {"grey that a conversion has missed by a little",
       "/Fm0 Do & form " + calibrated + "1 0 0 rg" + kAll + "/H gs .5 g" + kAll + hue,
       {0, 0, 0, 70},
       0.6},
      {"the last column of a box",
       "/Half gs /Fm0 Do & form <</BBox[0 0 10.5 2000000000]/Group<</S/Transparency>>>>" + kAll,
       {0, 0, 0, 26.25}},
      {"the first known mode",
       kCyan + "/B gs 0 g" + kAll + "& res ExtGState /B<</BM[/multiply/Darken/Normal]>>",
       {100, 0, 0, 100}},
      {"a stroke hides its fill", "/Half gs 1 0 0 0 k 40 w 0 0 20 20 re B", {0, 0, 0, 50}},
      {"luminosity", "/M gs" + kAll + Mask(".25 g" + kAll), {0, 0, 0, 25}},
      {"objects of a mask that blend", "/M gs" + kAll + Mask("/Mul gs .8 g" + kAll), {0, 0, 0, 80}},
      {"a half mask on a backdrop",
       "/M gs" + kAll + Mask("/Half gs 0 g" + kAll, "/S/Luminosity/BC[.8]"),
       {0, 0, 0, 40}},
      {"a hidden object in a mask",
       "/M gs" + kAll + Mask(".25 g" + kAll + "/OC /Off BDC 1 g" + kAll + "EMC"),
       {0, 0, 0, 25}},
      {"backdrop and transfer",
       "/M gs" + kAll + Mask("0 0 10 20 re f", "/S/Luminosity/BC[1]/TR<</FunctionType 2/Domain[0 1]/N 1/C1[.5]>>"),
       {0, 0, 0, 25}},
      {"a backdrop given in another space",
       "/M gs" + kAll + Mask("0 0 10 20 re f", "/S/Luminosity/BC[1 1 1]"),
       {0, 0, 0, 50}},
      {"alpha", "/M gs" + kAll + Mask("/Half gs 0 0 10 20 re f", "/S/Alpha"), {0, 0, 0, 25}},
      {"a mask that lies elsewhere",
       "/M gs" + kAll + Mask("1 g 0 0 99 99 re f", "/S/Luminosity", "50 50 60 60"),
       {0, 0, 0, 0}},
      {"one mask for two", "/M gs 0 0 5 20 re f 15 0 5 20 re f" + Mask(".5 g" + kAll), {0, 0, 0, 25}},
      {"a plain form under a mask", "/M gs /Fm0 Do & form" + kAll + Mask(".25 g" + kAll), {0, 0, 0, 25}},
      {"each of its objects", "/M gs /Fm0 Do & form" + kAll + kAll + Mask(".5 g" + kAll), {0, 0, 0, 75}},
      {"one that ends it", "/M gs /Fm0 Do & form /NoMask gs" + kAll + Mask(".5 g" + kAll), {0, 0, 0, 100}},
      {"a group can't end it",
       "/M gs /Fm0 Do & form " + kGroup + "/NoMask gs" + kAll + Mask(".5 g" + kAll),
       {0, 0, 0, 50}},
      {"a spot colour in a mask", "/M gs" + kAll + Mask("/Gold cs 1 sc" + kAll), {0, 0, 0, 77.2, 0}},
      {"a form that is its own mask", "/M gs /Fm0 Do & form" + kAll + Mask(".25 g /Fm0 Do"), {0, 0, 0, 25}},
  });
}

// Covers strokes of extreme size and dashes that would be endless if each were drawn. A line of
// width 0 is still one pixel thick, 1 / 20 = 5 per cent. Dashes [3 1] cover three quarters
// wherever the line begins, even a thousand million points away. A dash that ends exactly at the
// start of the line leaves no round cap behind.
TEST_F(BlenderTest, LinesAndClips) {
  // The dots at x = 5 and 15 are circles of radius 2: 2 * 12.57 / 400 = 6.3. The flat rectangle is
  // 12 * 4 plus one round end of 12.57 in all, 15.1 per cent; square caps would make it 16. For
  // the nested clips, cyan gets 10 by 5 points, black 10 by 10 and magenta 10 by 2, as each Q must
  // restore the clip of its own level: 12.5, 25 and 5.
  Check({
      {"no width", "0 w 0 5 m 20 5 l S", {0, 0, 0, 5}},
      {"dashes", "20 w [3 1] -7 d 0 10 m 20 10 l S", {0, 0, 0, 75}},
      {"dashes that come from afar", "20 w [3 1] 0 d -1000000000 10 m 1000000000 10 l S", {0, 0, 0, 75}},
      {"dashes along a frame that leaves the page",
       "2 w [1 1] 0 d -100000000 10 100000010 100000000 re S",
       {0, 0, 0, 5}},
      {"a dash that has just ended", "4 w 1 J [10 10] 10 d 0 10 m 10 10 l S", {0, 0, 0, 0}},
      {"dots", "4 w 1 J [0 10] 0 d 5 10 m 16 10 l S", {0, 0, 0, 6.3}},
      {"dashes finer than pixels", "20 w [.000001 .000003] 2000000000 d 0 10 m 20 10 l S", {0, 0, 0, 25}},
      {"dashes of nothing", "20 w [0 0] 0 d 0 10 m 20 10 l S", {0, 0, 0, 100}},
      {"an enlarged dot", "1000 0 0 1000 10 10 cm .02 w 1 J 0 0 m 0 0 l S", {0, 0, 0, 78.5}, 0.6},
      {"a dot drawn as a curve", "20 w 1 J 10.1 9.9 m 10.1 9.9 10.1 9.9 10.1 9.9 c S", {0, 0, 0, 78.5}, 0.6},
      {"a flat rectangle has joins", "4 w 1 j 2 J 4 10 12 0 re S", {0, 0, 0, 15.1}, 0.2},
      {"a squeezed line", "1 0 0 .001 0 0 cm 4000 w 0 5000 m 20 5000 l S", {0, 0, 0, 20}},
      {"even-odd", "0 0 20 20 re 5 5 10 10 re f*", {0, 0, 0, 75}},
      {"far corners", "-1000000000 -1000000000 m 1000000000 1000000000 l 1000000000 -1000000000 l f", {0, 0, 0, 50}},
      {"clips that grow from each other",
       "0 0 10 20 re W n q 0 0 20 5 re W n " + kCyan + "Q q 0 10 m 20 10 l 0 30 l W n 0 g" + kAll +
           "Q 0 1 0 0 k 0 5 20 2 re f",
       {12.5, 5, 0, 25}},
      {"one form at two places", "/Fm0 Do 1 0 0 1 10 0 cm /Fm0 Do & form 0 0 5 20 re W n" + kAll, {0, 0, 0, 50}},
      {"a turned page", "0 0 10 200 re f 180 0 20 5 re f & page /Rotate 90", {0, 0, 0, 25}},
  });
}

// Two areas that share an edge inside a pixel must fill it completely. Painted one after the other
// by coverage, .4 and .6 would give only 1 - .6 * .4 = .76, and a pale line of the paper would
// show. The joining must not go too far either: an area drawn twice, or one with something else
// painted in between, is not a neighbour.
TEST_F(BlenderTest, AreasThatMeetInsidePixels) {
  // The two paths of steps interlock: the first covers 0 to 9.4 and 9.8 to 10.3, the second fills
  // the gaps. So the tenth pixel is made of three pieces, .4 and .2 from the first path and .4
  // from the second.
  const std::string white = "1 g" + kAll + "0 g ",
                    shading =
                        " & res Shading /S<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 20 0]"
                        "/Function<</FunctionType 2/Domain[0 1]/N 1/C1[0]>>>>",
                    steps = "0 0 9.4 20 re 9.8 0 .5 20 re f 9.4 0 .4 20 re 10.3 0 9.7 20 re f ";
  std::string overlappingSteps = white;
  // Each bar is .48 wide but starts only .28 after the one before, so it hides .2 of its neighbour
  // and the later, darker one must win. Black grows from .8 to .958, and the bars reach beyond
  // both sides of the square.
  for (int i = 0; i < 80; ++i) {
    overlappingSteps +=
        "0 0 0 " + std::to_string(0.8 + i * 0.002) + " k " + std::to_string(i * 0.28 - 0.5) + " 0 .48 20 re f ";
  }
  // Turned by about 37 degrees, the stack of 40 by 35 points still covers all four corners of the
  // square. strips is copied before the loop starts, so both strings share the white ground and
  // the matrix but not the bars.
  std::string thinSteps = white + ".8 .6 -.6 .8 10 -15 cm ", strips = thinSteps;
  // A strip is a twentieth of a pixel thick, so a pixel gets its ink from twenty or more of them.
  // The second string clips to each strip and places a picture on exactly the same rectangle, so
  // clip and picture cut the same edge twice.
  for (int i = 0; i < 700; ++i) {
    const std::string place = "0 " + std::to_string(i * 0.05) + " 40 .05 re ";
    thinSteps += place + "f ";
    strips += "q " + place + "W n 40 0 0 .05 0 " + std::to_string(i * 0.05) + " cm " + kBlackImage + " Q ";
  }
  std::string photo = white + ".98 .17 -.17 .98 0 -10 cm ";
  // Each strip has 64 by 2 samples of one bit, which is 16 bytes or 32 hex digits, all 0 and so
  // black. Fifty strips of .9 points cover the square in spite of the slight turn.
  for (int i = 0; i < 50; ++i) {
    photo += "q 40 0 0 .9 0 " + std::to_string(i * 0.9) + " cm BI /W 64/H 2/BPC 1/CS/G/F/AHx ID " +
             std::string(32, '0') + "> EI Q ";
  }
  // A tolerance of .01 is finer than one 8-bit step lost in a single column of pixels, .39 / 20 =
  // .02, so even a faint seam fails. Drawing the same area twice gives 9 full columns and one of 1
  // - .6 * .6 = .64, thus 9.64 / 20 = 48.2. Where white lies between two black areas, that column
  // gets only the .6 of the last one: 19.6 / 20 = 98.
  Check({
      {"steps", steps, {0, 0, 0, 100}, 0.01},
      {"steps on white", white + steps, {0, 0, 0, 100}, 0.01},
      {"aslant", white + "0 0 m 0 20 l 5.3 20 l 15.9 0 l f 20 0 m 20 20 l 5.3 20 l 15.9 0 l f", {0, 0, 0, 100}, 0.1},
      {"overlapping steps of a gradient", overlappingSteps, {0, 0, 0, 87.3}, 0.5},
      {"thin and aslant", thinSteps, {0, 0, 0, 100}, 0.5},
      {"pictures in clips, thin and aslant", strips, {0, 0, 0, 100}, 0.5},
      {"strips of a picture that lies aslant", photo, {0, 0, 0, 100}, 0.01},
      {"a gradient beside a picture",
       white + "q 0 0 9.4 20 re W n /S sh Q 9.4 0 20 20 re W n 20 0 0 20 0 0 cm " + kBlackImage + shading,
       {0, 0, 0, 100},
       0.01},
      {"in clips of their own",
       white + "q 0 0 9.4 20 re W n 0 0 9.4 20 re W n 0 0 9.4 20 re f Q 9.4 0 20 20 re W n 9.4 0 20 20 re f",
       {0, 0, 0, 100},
       0.01},
      {"overprinting",
       kCyan +
           "/OPM gs 0 1 0 0 k 0 0 9.4 20 re f 9.4 0 20 20 re f /OP gs /Gold cs 1 sc 0 9.4 20 20 re f 0 0 20 9.4 re f",
       {100, 100, 0, 0, 100},
       0.01},
      {"overprinting pictures in clips",
       "/Gold cs 1 sc" + kAll + "/OP gs q 0 0 9.4 20 re W n 9.4 0 0 20 0 0 cm " + kBlackImage +
           " Q 9.4 0 20 20 re W n 20 0 0 20 9.4 0 cm " + kBlackImage,
       {0, 0, 0, 100, 100},
       0.01},
      {"overprinting beside another on a panel",
       kCyan + "/OPM gs 0 0 0 .2 k 0 0 9.4 20 re f 1 0 0 0 k 9.4 0 20 20 re f",
       {100, 0, 0, 9.4},
       0.05},
      {"overprinting beside one that knocks out",
       kCyan + "9.4 0 20 20 re f /OPM gs 0 0 0 .2 k 0 0 9.4 20 re f",
       {100, 0, 0, 9.4},
       0.05},
      {"of two colors", white + "0 0 9.4 20 re f .5 g 9.4 0 10.6 20 re f", {0, 0, 0, 73.5}, 0.01},
      {"halves of one color", "0 0 9.5 20 re f 9.5 0 10.5 20 re f", {0, 0, 0, 100}, 0.01},
      {"an area drawn twice", "0 0 9.4 20 re f 0 0 9.4 20 re f", {0, 0, 0, 48.2}, 0.05},
      {"something between them", "0 0 9.4 20 re f 1 g 9 0 1 20 re f 0 g 9.4 0 10.6 20 re f", {0, 0, 0, 98}, 0.05},
  });
}

// Type 3 glyphs come in two kinds: after d0 a glyph brings its own colours, after d1 it is only a
// shape, so colours, patterns and graphics states set in it have no effect. The letters of a font
// that can't be found may be ignored when they are invisible or far from what is painted;
// otherwise rendering has to fail rather than leave them out.
TEST_F(BlenderTest, Text) {
  const std::string square = "1 0 0 0 1 1 d1 0 0 1 1 re f", one = "BT /T 20 Tf (A) Tj ET";
  // Puts every setting back to its normal value, so a glyph that uses it is free of the opacity,
  // blending and overprint set around the text.
  const std::string full = " & res ExtGState /Full<</ca 1/CA 1/BM/Normal/op false/OP false/OPM 0>>";
  // Objects in a coloured glyph are painted singly, so two at half opacity give 75, but a glyph
  // that sets /Half itself replaces the outer value and stays at 50, not 25. Glyphs placed on each
  // other with "-20 Tc" count as one when a mask, a blend mode or overprinting applies to the
  // text: 50. With plain opacity they add up to 75. A mask set inside the glyph, under the same
  // one outside, gives .5 * .5 = 25.
  Check({
      {"invisible in a missing font", "BT /X 20 Tf 3 Tr (A) Tj ET" + kMissingFont, {0, 0, 0, 0}},
      {"off the page in a missing font", "BT /X 2 Tf 40 5 Td (A) Tj ET" + kMissingFont, {0, 0, 0, 0}},
      {"cut off in a missing font", "0 0 5 20 re W n BT /X 2 Tf 12 5 Td (A) Tj ET" + kMissingFont, {0, 0, 0, 0}},
      {"a shape", "0 1 0 0 k " + one + Type3(square), {0, 100, 0, 0}},
      {"invisible", "3 Tr " + one + Type3(square), {0, 0, 0, 0}},
      {"own colours", "/Half gs " + one + Type3("1 0 d0 1 0 0 0 k 0 0 1 1 re f"), {50, 0, 0, 0}},
      {"each of its objects", "/Half gs " + one + Type3("1 0 d0 0 0 1 1 re f 0 0 1 1 re f"), {0, 0, 0, 75}},
      {"half by its own account", "/Half gs " + one + Type3("1 0 d0 /Half gs 0 0 1 1 re f"), {0, 0, 0, 50}},
      {"opaque by its own account",
       "/Half gs " + one + Type3("1 0 d0 /Full gs /Fm0 Do") + " & form" + kAll + full,
       {0, 0, 0, 100}},
      {"knocking out by its own account",
       kCyan + "/OPM gs " + one + Type3("1 0 d0 /Full gs 0 1 0 0 k 0 0 1 1 re f") + full,
       {0, 100, 0, 0}},
      {"not blending by its own account",
       kCyan + "/Mul gs " + one + Type3("1 0 d0 /Full gs 0 1 0 0 k 0 0 1 1 re f") + full,
       {0, 100, 0, 0}},
      {"a line in a half filled glyph",
       "/C gs " + one + Type3("1 0 d0 0 .5 m 1 .5 l S") + " & res ExtGState /C<</ca .5>>",
       {0, 0, 0, 100}},
      {"under a mask", "/M gs " + one + Type3("1 0 d0 0 0 1 1 re f") + Mask(".25 g" + kAll), {0, 0, 0, 25}},
      {"objects under one mask",
       "/M gs " + one + Type3("1 0 d0 1 0 0 0 k 0 0 1 1 re f 0 1 0 0 k 0 0 1 1 re f") + Mask(".5 g" + kAll),
       {0, 50, 0, 0}},
      {"glyphs under one mask",
       "/M gs BT /T 20 Tf -20 Tc (AA) Tj ET" + Type3(square) + Mask(".5 g" + kAll),
       {0, 0, 0, 50}},
      {"a mask in a mask", "/M gs " + one + Type3("1 0 d0 /M gs 0 0 1 1 re f") + Mask(".5 g" + kAll), {0, 0, 0, 25}},
      {"a clip and a mask", "0 0 10.5 20 re W n /M gs " + one + Type3(square) + Mask(".5 g" + kAll), {0, 0, 0, 26.25}},
      {"a form takes the colour of the text",
       "/Gold cs 1 sc " + one + Type3("1 0 d0 /Fm0 Do") + " & form 0 0 .5 1 re f",
       {0, 0, 0, 0, 50}},
      {"and a colour that it is given",
       "/Gold cs 1 sc " + one + Type3("1 0 d0 0 0 .5 1 re f 0 g /Fm0 Do") + " & form .5 0 .5 1 re f",
       {0, 0, 0, 50, 50}},
      {"an overprinting shape",
       kCyan + "0 1 0 0 k " + one + Type3("1 0 0 0 1 1 d1 /OPM gs 0 0 1 1 re f"),
       {0, 100, 0, 0}},
      {"a group in a shape", one + Type3("1 0 0 0 1 1 d1 /Fm0 Do") + " & form " + kGroup + kAll, {0, 0, 0, 0}},
      {"under a mask that it can't end",
       "/M gs " + one + Type3("1 0 d0 /NoMask gs 0 0 1 1 re f") + Mask(".25 g" + kAll),
       {0, 0, 0, 25}},
      {"lines take the colour of lines", "/Gold CS 1 SCN " + one + Type3("1 0 d0 0 .5 m 1 .5 l S"), {0, 0, 0, 0, 100}},
      {"larger than its font's box", one + Type3("1 0 d0 -9 -9 99 99 re f", "0 0 .1 .1"), {0, 0, 0, 100}},
      {"a hidden object", one + Type3("1 0 d0 0 0 .5 1 re f /OC /Off BDC 0 0 1 1 re f EMC"), {0, 0, 0, 50}},
      {"a shape drawn with a pattern",
       "0 1 0 0 k " + one + Type3("1 0 0 0 1 1 d1 /Pattern cs /S scn 0 0 1 1 re f") +
           " & res Pattern /S<</PatternType 2/Shading" + kSpotShading + ">>",
       {0, 100, 0, 0}},
      {"a see-through part", one + Type3("1 0 d0 /Half gs 0 0 1 1 re f"), {0, 0, 0, 50}},
      {"a clip and no box", one + Type3("1 0 d0 0 0 .5 1 re W n 0 0 1 1 re f", "0 0 0 0"), {0, 0, 0, 50}},
      {"an overprinting spot", kCyan + "/OP gs /Gold cs 1 sc " + one + Type3(square), {100, 0, 0, 0, 100}},
      {"a blending shape", kCyan + "0 1 0 0 k " + one + Type3("1 0 0 0 1 1 d1 /Mul gs 0 0 1 1 re f"), {0, 100, 0, 0}},
      {"together over what they overprint",
       "/OP gs /Mul gs 0 0 0 .5 k BT /T 20 Tf -20 Tc (AA) Tj ET" + Type3(square),
       {0, 0, 0, 50}},
      {"objects together over what they overprint",
       "/OP gs /Mul gs " + one + Type3("1 0 d0 0 0 0 .5 k 0 0 1 1 re f 0 0 1 1 re f"),
       {0, 0, 0, 50}},
      {"blending shapes together", "/Mul gs 0 0 0 .5 k BT /T 20 Tf -20 Tc (AA) Tj ET" + Type3(square), {0, 0, 0, 50}},
      {"one on the other", "/Half gs BT /T 20 Tf -20 Tc (AA) Tj ET" + Type3(square), {0, 0, 0, 75}},
  });
  // Index 3 is black. 288 dots per inch make four pixels a point, so the edges of the letters
  // weigh less in the mean. The number 722 in the text array moves back by .722 em, which puts the
  // second H on the first.
  const auto black = [this](const std::string& before, const std::string& text, const std::string& after = "") {
    return Means(Render(before + " BT /F1 20 Tf 2 2 Td " + text + " TJ ET " + after, 288))[3];
  };
  // The later expectations are relative to these two values, so they don't depend on the exact
  // outline of the letter. The check against 10 makes sure that a letter was painted at all.
  const double plain = black("", "[(H)]"), stroked = black("2 Tr", "[(H)]");
  EXPECT_GT(plain, 10);
  EXPECT_GT(stroked, plain + 5);
  // Clipping to two letters in the same place and then filling must show one plain letter.
  EXPECT_NEAR(black("7 Tr", "[(H)722(H)]", kAll), plain, 1.5);
  EXPECT_NEAR(black("/Half gs", "[(H)722(H)]"), plain * 0.75, 0.75);
  // Two multiplied letters of half black would give three quarters if they met each other; as one
  // object they give half.
  EXPECT_NEAR(black("/OP gs /Mul gs 0 0 0 .5 k", "[(H)722(H)]"), plain / 2, 0.75);
  // Fill and stroke of one letter form a single shape at half opacity, and the two letters then
  // add up to three quarters. If the stroke showed its own fill beneath it, the result would be
  // darker.
  EXPECT_NEAR(black("/Half gs 2 Tr", "[(H)722(H)]"), stroked * 0.75, 0.7);

  // The A is visible and 20 points wide, so it can't be left out.
  const std::string missing = "BT /X 20 Tf (A) Tj ET" + kMissingFont;
  EXPECT_EQ(GetThrownCode([&] { Means(Render(missing)); }), GprCode::kMissingGlyphs);
  // The letter starts one point to the right of the square. In the table above, the same font at x
  // = 40 is far enough away to be ignored.
  const std::string atEdge = "BT /X 2 Tf 21 5 Td (A) Tj ET" + kMissingFont;  // an italic letter may reach back
  EXPECT_EQ(GetThrownCode([&] { Means(Render(atEdge)); }), GprCode::kMissingGlyphs);
  // Without widths the position of the later letters is unknown. The default width of 0 would keep
  // all eight at x = -8, outside the square, and the text would wrongly count as unseen.
  const std::string withoutWidths =
      "BT /X 2 Tf -8 5 Td (AAAAAAAA) Tj ET & res Font /X<</Type/Font/Subtype/Type1/BaseFont/Nowhere"
      "/FontDescriptor<</FontName/Nowhere/Flags 32/FontBBox[0 0 1000 1000]>>>>";
  EXPECT_EQ(GetThrownCode([&] { Means(Render(withoutWidths)); }), GprCode::kMissingGlyphs);
  // The last argument allows another font in place of the one not found, and then the letter is
  // painted instead of the call failing.
  ExpectNear(Means(Render(missing, 72, {0, 0, 20, 20}, GOColor::CMYK(0, 0, 0, 0), true)), {0, 0, 0, 32}, 0.1);
  // Word leaves out the fonts of which a page shows only blanks.
  for (const bool fallback : {false, true}) {
    // A space leaves no mark, so just the rectangle on the left half shows, with and without a
    // replacement font.
    ExpectNear(Means(Render("0 0 10 20 re f BT /X 20 Tf ( ) Tj ET" + kMissingFont, 72, {0, 0, 20, 20},
                            GOColor::CMYK(0, 0, 0, 0), fallback)),
               {0, 0, 0, 50}, 0.1);
  }
  // What is seen through letters would be lost with them.
  const std::string window = "BT /X 20 Tf 7 Tr (A) Tj ET" + kAll + kMissingFont;
  // Text mode 7 paints nothing itself, like the invisible mode 3 that passes in the table, but the
  // fill after it needs the outline of the letter.
  EXPECT_EQ(GetThrownCode([&] { Means(Render(window)); }), GprCode::kMissingGlyphs);
}

// Samples must neither bleed into each other through masks nor leave gaps between pictures that
// touch. Opacity is applied once even where a picture comes in strips.
TEST_F(BlenderTest, Images) {
  const std::string place = "20 0 0 20 0 0 cm /I20 Do";
  // 40 is binary 01 in its first two bits: 0 paints the left sample and 1 masks out the right one.
  const std::string stencil =
      " & stream 21 <</Subtype/Image/Width 2/Height 1/ImageMask true/Filter/ASCIIHexDecode>> 40>";
  std::string thinStrips, clippedStrips;  // as Inkscape writes them
  // Five strips share each row of pixels. Painted singly by coverage they would reach only 1 -
  // .8^5 = 67 per cent, so they have to be joined to give 100.
  for (int i = 0; i < 100; ++i) thinStrips += "q 20 0 0 .2 0 " + std::to_string(i / 5.0) + " cm " + kBlackImage + " Q ";
  // Each clip is .001 higher than its picture and so overlaps the next strip a little. The 21
  // strips end at 20.16, just above the square.
  for (double y = 0; y < 20; y += 0.96) {
    const std::string corner = " 0 " + std::to_string(y);
    clippedStrips += "q" + corner + " 20 .961 re W n 20 0 0 .96" + corner + " cm " + kBlackImage + " Q ";
  }
  // With a matte of 1 and a mask of .2, the stored .8 stands for 1 + (.8 - 1) / .2 = 0, so black
  // at 20 per cent. At 3.6 dots per inch both samples fall into one pixel: the black one is masked
  // by its colour key and must not darken the white one. An image's own soft mask takes the place
  // of the one in the graphics state, hence 50 although the outer mask is empty. Samples for which
  // there is no data are not painted, and the cyan shows.
  Check({
      {"grey", place + Image(20, "", "00 80"), {0, 0, 0, 75}},
      {"colour key", kCyan + place + Image(20, "/Mask[128 128]", "00 80"), {50, 0, 0, 50}},
      {"a colour key among the samples of a pixel",
       "20 0 0 20 0 0 cm /I20 Do" + Image(20, "/Mask[0 0]", "00 FF"),
       {0, 0, 0, 0},
       1e-6,
       3.6},
      {"a colour key among those of a turned image",
       "8 6 -6 8 8 2 cm /I20 Do" + Image(20, "/Mask[0 0]", "00 FF"),
       {0, 0, 0, 0},
       1e-6,
       3.6},
      {"stencil mask", kCyan + place + Image(20, "/Mask 21 0 R", "00 00") + stencil, {50, 0, 0, 50}},
      {"soft mask", place + Image(20, "/SMask 21 0 R", "00 00") + Image(21, "", "33 99"), {0, 0, 0, 40}},
      {"an ordinary image for a stencil mask",
       place + Image(20, "/Mask 21 0 R", "00 00") + Image(21, "", "33 99"),
       {0, 0, 0, 40}},
      {"matte", place + Image(20, "/SMask 21 0 R", "CC CC") + Image(21, "/Matte[1]", "33 33"), {0, 0, 0, 20}},
      {"its own mask first",
       "/M gs " + place + Image(20, "/SMask 21 0 R", "00 00") + Image(21, "", "80 80") + Mask(""),
       {0, 0, 0, 50}},
      {"a colour key under a mask",
       "/M gs " + place + Image(20, "/Mask[128 128]", "00 80") + Mask(".5 g" + kAll),
       {0, 0, 0, 25}},
      {"a stencil mask under a mask",
       "/M gs " + place + Image(20, "/Mask 21 0 R", "00 00") + stencil + Mask(".5 g" + kAll),
       {0, 0, 0, 25}},
      {"short data", kCyan + place + Image(20, "", "00"), {50, 0, 0, 50}},
      {"a thin rule", "20 0 0 .4 0 5.1 cm BI /W 1/H 1/IM true ID \\x00 EI", {0, 0, 0, 2}, 0.05, 36},
      {"strips that meet inside a pixel",
       "q 20 0 0 7.4 0 0 cm " + kBlackImage + " Q q 0 12.6 -20 0 20 7.4 cm " + kBlackImage + " Q",
       {0, 0, 0, 100},
       1e-6},
      {"strips thinner than pixels", thinStrips, {0, 0, 0, 100}, 1e-6},
      {"translucent strips",
       "/Half gs q 20 0 0 8.5 0 0 cm " + kBlackImage + " Q q 20 0 0 11.5 0 8.5 cm " + kBlackImage + " Q",
       {0, 0, 0, 50},
       1e-6},
      {"strips in clips of their own", clippedStrips, {0, 0, 0, 100}, 0.1},
      {"strips in forms",
       "/A Do 1 0 0 1 0 9.4 cm /A Do & res XObject /A 12 0 R & stream 12 <</Subtype/Form/BBox[0 0 20 9.4]>> 20 0 0 9.4 "
       "0 "
       "0 cm " +
           kBlackImage,
       {0, 0, 0, 94},
       0.1},
      {"turned", "0 20 -20 0 20 0 cm /I20 Do" + Image(20, "", "00 80"), {0, 0, 0, 75}},
      {"aslant", "8 6 -6 8 8 2 cm /I20 Do" + Image(20, "", "00 80"), {0, 0, 0, 18.7}},
      {"huge",
       "800000000 600000000 -600000000 800000000 0 -100000 cm /I20 Do" + Image(20, "", "00 80"),
       {0, 0, 0, 100}},
  });
  // One sample a pixel comes back byte for byte, also where a clip repeats the outline or it begins inside a pixel.
  std::string samples, hex;
  // The values 0 to 255 are 8 by 8 pixels of four inks, so each byte value occurs exactly once and
  // any change to a single one is noticed.
  for (int value = 0; value < 256; ++value) {
    samples += char(value);
    hex += {"0123456789ABCDEF"[value / 16], "0123456789ABCDEF"[value % 16]};
  }
  // At 300 dots per inch 1.92 points are exactly 8 pixels. 1.93 is slightly more, and .12 shifts
  // the picture by half a pixel, yet neither may cause any mixing of samples.
  for (const std::string place :
       {"1.92 0 0 1.92 0 0 cm", "0 0 1.93 1.93 re W n 1.93 0 0 1.93 0 0 cm", "1.92 0 0 1.92 -.12 .12 cm"}) {
    const std::string page = place + " BI /W 8/H 8/BPC 8/CS/CMYK/F/AHx ID " + hex + "> EI";
    EXPECT_EQ(Bytes(GprRenderedImageColorStream(Render(page, 300, {0, 0, 1.92, 1.92}))), samples) << place;
  }
  for (const std::string turn : {"8 6 -6 8 8 2", ".8 .6 -.6 .8 8 2"}) {  // footprints, and points
    // The four copies of the 256 values make 32 by 32 samples, half black on average. The first
    // matrix covers 100 of 400 square points, a quarter, which gives 12.5 per cent, or 100 / 8.
    // The second covers one square point and gives .125. The tolerance is a tenth of the result in
    // both.
    std::string grey = turn + " cm BI /W 32/H 32/BPC 8/CS/G/F/AHx ID " + hex + hex + hex + hex + "> EI";
    const double area = turn[0] == '8' ? 100 : 1;
    EXPECT_NEAR(Means(Render(grey))[3], area / 8, area / 80) << turn;
  }
}

// A sheet of turned pages asks for a few columns of all its pictures in every band.
TEST_F(BlenderTest, LargeImagesAreDecodedOnce) {
  constexpr std::int32_t kSide = 8200;  // two are more than is kept in memory
  // Makes the samples of a picture instead of storing them. Just the main diagonal is white:
  // position = row * kSide + column is a multiple of kSide + 1 where row and column are equal. So
  // a value read from the wrong place changes the sums below.
  struct Diagonal final : GInStream {
    explicit Diagonal(std::int64_t& total) : total(total) {}
    std::unique_ptr<GInStream> Clone() const override { return nullptr; }
    // Fills the whole request and reports no end, so it relies on its reader asking for no more
    // than the picture holds. The count goes into the shared total.
    std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
      for (std::int32_t i = 0; i < count; ++i, ++position) out[i] = position % (kSide + 1) == 0 ? 255 : 0;
      total += count;
      return count;
    }
    // Goes back to the start but leaves total alone, so a second pass over the same picture shows
    // up in the count.
    void Rewind() override { position = 0; }
    std::int64_t position = 0;
    // A reference, because the streams are handed over to the sample readers and can't be asked
    // later.
    std::int64_t& total;
  };
  const std::string side = std::to_string(kSide);
  // This image has no data of its own; it only supplies size, depth and colour space for the
  // sample format. The samples come from the streams above.
  const auto document = Open(
      Pdf("/I Do & res XObject /I 20 0 R & stream 20 <</Subtype/Image/BitsPerComponent 8/ColorSpace/DeviceGray/Width " +
          side + "/Height " + side + ">> "));
  const auto guard = GOContextGuard::GOContextGuardDocument(*document);
  GOObject& image = document->GetPage(0)->GetContent()->GetObjectAt(0);
  const GOSampleFormat format(dynamic_cast<GOImageInterface&>(image));
  // Shared by all three readers, which therefore compete for the same memory. Both are declared
  // before the readers and so outlive them.
  GprImageBuffers buffers;
  GprBudget budget;
  std::int64_t total = 0;
  std::vector<std::unique_ptr<GprImageSamples>> all;
  for (int i = 0; i < 3; ++i) {
    all.push_back(std::make_unique<GprImageSamples>(format, std::make_unique<Diagonal>(total), buffers, budget));
    // Has to come before the first read, as rows that have gone by can't be had again without
    // decoding the picture anew.
    all[i]->KeepRows();
  }
  // The column is the outer loop, so each picture is left and taken up again three times. Decoding
  // afresh on each visit would read nine pictures instead of three.
  for (const std::int32_t column : {5, 4000, kSide - 1}) {
    for (const auto& samples : all) {
      double sum = 0;
      // Only the row equal to the column holds a 1, and the row number weighs it, so column 4000
      // gives 4000. A sample in a wrong row or a second white one gives another sum.
      for (std::int32_t row = 0; row < kSide; ++row) sum += samples->ReadRow(row, column, column + 1)[0] * row;
      EXPECT_EQ(sum, column);
    }
  }
  // Three times 8200 * 8200 bytes, or 201,720,000: each picture was read through exactly once.
  EXPECT_EQ(total, std::int64_t{3} * kSide * kSide);
}

// A JPEG 2000 image can carry its own opacity. /SMaskInData says whether its colours are stored
// plainly, with 1, or already multiplied by the opacity, with 2.
TEST_F(BlenderTest, JPEG2000ThatWasBlendedBeforehand) {
  const std::string folder = folder_.GetPath().GetNative();
  // One pixel with grey 33 and opacity 66 in hex, or .2 and .4.
  WriteTestFile(folder_ / "in.pam",
                std::string("P7\nWIDTH 1\nHEIGHT 1\nDEPTH 2\nMAXVAL 255\nTUPLTYPE GRAYSCALE_ALPHA\nENDHDR\n\x33\x66"));
  ASSERT_EQ(std::system(("cd " + folder + " && opj_compress -n 1 -i in.pam -o out.jp2 >/dev/null").c_str()), 0);
  std::string hex;
  for (const unsigned char byte : ReadTestFile(folder_ / "out.jp2")) {
    hex += {"0123456789ABCDEF"[byte / 16], "0123456789ABCDEF"[byte % 16]};
  }
  // Read plainly, the ink is (1 - .2) * .4 = 32 per cent. If the grey is already multiplied, it
  // was .2 / .4 = .5, and the ink is .5 * .4 = 20.
  for (const auto& [mode, black] : {std::pair("1", 32), std::pair("2", 20)}) {
    const std::string image =
        " & res XObject /I 20 0 R & stream 20 <</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray"
        "/Filter[/ASCIIHexDecode/JPXDecode]/SMaskInData " +
        std::string(mode) + ">> " + hex + '>';
    ExpectNear(Means(Render("20 0 0 20 0 0 cm /I Do" + image)), {0, 0, 0, double(black)}, 0.3);
    // The matrix shrinks the image to nothing, yet its opacity still makes the page one that
    // blends in RGB. Four full inks therefore become black alone, whereas a wholly opaque page
    // would keep them.
    const std::string inRGB = "1 1 1 1 k" + kAll + "0 0 0 0 0 0 cm /I Do & page /Group<</S/Transparency/CS/DeviceRGB>>";
    ExpectNear(Means(Render(inRGB + image)), {0, 0, 0, 100}, 0.3);
  }
}

// Upright and mirrored, with steps of whole pixels and others, turned, and leaning.
TEST_F(BlenderTest, PatternsLookLikeTheirCells) {
  // Two squares of different colour on a diagonal, so that a cell which is mirrored, turned or
  // shifted differs from the right one.
  const std::string cell = " 0 0 0 1 k 0 0 5 5 re f 1 0 0 0 k 5 5 5 5 re f ";
  for (const std::string matrix : {"1 0 0 1 0 0", ".75 0 0 .75 0 0", "-.75 0 0 1.1 2 3", ".937 0 0 -.83 1 0",
                                   "0 .9 -.7 0 0 0", ".8 .6 -.6 .8 0 0", "-.5 .7 .9 .6 5 1", "1 0 .4 1 0 0"}) {
    std::string cells = "q " + matrix + " cm";
    // The same cell is drawn 13 by 13 times at steps of 10, far enough to cover the square under
    // each of the matrices.
    for (int x = -60; x <= 60; x += 10) {
      for (int y = -60; y <= 60; y += 10) {
        cells += " q 1 0 0 1 " + std::to_string(x) + ' ' + std::to_string(y) + " cm" + cell + 'Q';
      }
    }
    const std::string pattern = "/Pattern cs /T0 scn" + kAll + "& pattern <</Matrix[" + matrix + "]>>" + cell;
    const std::string ours = Bytes(GprRenderedImageColorStream(Render(pattern, 144)));
    const std::string wanted = Bytes(GprRenderedImageColorStream(Render(cells + " Q", 144)));
    // The loop below uses one index for both strings, so differing sizes must stop the test here.
    ASSERT_EQ(ours.size(), wanted.size());
    int farthest = 0, sum = 0;
    for (std::size_t i = 0; i < ours.size(); ++i) {
      const int difference = std::abs(std::uint8_t(ours[i]) - std::uint8_t(wanted[i]));
      farthest = std::max(farthest, difference), sum += difference;
    }
    // Single pixels on an edge may differ by up to a quarter of the range, since cells can be
    // drawn beforehand and then placed. The mean must stay small, which a shift or a wrong step
    // would exceed.
    EXPECT_LT(farthest, 64) << matrix;
    EXPECT_LT(double(sum) / ours.size(), 4) << matrix;
  }
}

// Small objects get only their part of a large cell's picture, until there are many.
TEST_F(BlenderTest, PartsOfPatternsLookLikeTheWhole) {
  // The function turns the direction from the cell's centre into twelve sectors of 30 degrees that
  // alternate between cyan and nothing. There is detail in all parts of the cell, so a part that
  // is taken from the wrong place shows.
  const std::string rays =
      " 0 0 1 0 k 0 0 5 7 re f /S sh & res Shading /S<</ShadingType 1/ColorSpace/DeviceCMYK/Domain[-5 5 -5 5]"
      "/Matrix[1 0 0 1 5 5]/Function 97 0 R>> & stream 97 <</FunctionType 4/Domain[-5 5 -5 5]/Range[0 1 0 1 0 1 0 1]>>"
      " {atan 30 div cvi 2 mod 0 0 0}";
  for (const std::string matrix : {"2 0 0 2 0 0", "2 0 0 -2 -7 3.3", "1.2 .9 -.9 1.2 4 1", "0 1.9 1.9 0 0 0"}) {
    const std::string pattern = " & pattern <</Matrix[" + matrix + "]>>" + rays;
    std::string squares;
    // As 7 and 25 have no common factor, i * 7 % 25 meets each of the 25 places once, but in
    // scattered order. For i = 1 it is 7, the square at 4, 8. Together the squares cover exactly
    // what kAll covers, each as a fill of its own.
    for (std::int32_t i = 0; i < 25; ++i)
      squares += ' ' + std::to_string(i * 7 % 25 / 5 * 4) + ' ' + std::to_string(i * 7 % 5 * 4) + " 4 4 re f";
    const std::string whole = Bytes(GprRenderedImageColorStream(Render("/Pattern cs /T0 scn" + kAll + pattern, 288)));
    const std::string parts =
        Bytes(GprRenderedImageColorStream(Render("/Pattern cs /T0 scn" + squares + pattern, 288)));
    ASSERT_EQ(parts.size(), whole.size());
    std::int32_t farthest = 0;
    for (std::size_t i = 0; i < whole.size(); ++i)
      farthest = std::max(farthest, std::abs(std::uint8_t(parts[i]) - std::uint8_t(whole[i])));
    // One step of rounding is allowed, but no visible joint between squares made before and after
    // the switch to the whole picture.
    EXPECT_LE(farthest, 1) << matrix;
  }
}

// Cells must keep their coverage when they are smaller than pixels, turned, overlapping or hugely
// spaced. What is kept of a cell depends on the colour and state it is drawn with. A shading
// paints only inside its box, and its background only counts when it is used as a pattern.
TEST_F(BlenderTest, PatternsAndShadings) {
  // The two squares cover half of a cell of 10 by 10, so a correctly tiled page is half black at
  // any scale or angle.
  const std::string fill = "/Pattern cs /T0 scn" + kAll, checks = " 0 0 5 5 re 5 5 5 5 re f";
  const std::string gradient = "/ColorSpace/DeviceGray/Function<</FunctionType 2/Domain[0 1]/N 1>>";
  // With /XStep 5 each point lies in two half black cells: 75. The two transfer functions give 20
  // and 60 on half of each side, so (20 + 60) / 4 = 20; using one drawn cell for both sides would
  // miss that. The pattern set before a form keeps the page's scale: 2.5 by 20 points are 12.5 per
  // cent, not the 25 of a doubled cell. With box and background, the left half averages 75 and the
  // right stays empty: 37.5.
  Check({
      {"small cells", fill + "& pattern <</Matrix[.1 0 0 .1 .3 .3]>>" + checks, {0, 0, 0, 50}, 0.3, 36},
      {"turned cells", fill + "& pattern <</Matrix[.16 .12 -.12 .16 0 0]>>" + checks, {0, 0, 0, 50}, 1},
      {"no seams", fill + "& pattern <</Matrix[.33 0 0 .33 0 0]>> 0 0 10 10 re f", {0, 0, 0, 100}, 1e-6},
      {"no seams between cells that blend",
       fill + "& pattern <</Matrix[.93 0 0 .93 0 0]>> /Mul gs 0 0 10 10 re f",
       {0, 0, 0, 100},
       1e-6},
      {"one large cell", fill + "& pattern <</XStep 32767/YStep -32767>>" + checks, {0, 0, 0, 12.5}},
      {"no steps", fill + "& pattern <</XStep 0/YStep 0>>" + checks, {0, 0, 0, 50}},
      {"cells that overlap", fill + "& pattern <</XStep 5>> /Half gs 0 0 10 10 re f", {0, 0, 0, 75}},
      {"uncoloured, twice",
       "/P cs 1 0 0 0 /T0 scn 0 0 10 20 re f 0 1 0 0 /T0 scn 10 0 10 20 re f & res ColorSpace /P[/Pattern/DeviceCMYK]"
       " & pattern <</PaintType 2>>" +
           checks,
       {25, 25, 0, 0}},
      {"uncoloured, under two transfer functions",
       "/P cs /A gs 0 0 0 0 /T0 scn 0 0 10 20 re f /B gs 10 0 10 20 re f & res ColorSpace /P[/Pattern/DeviceCMYK]"
       " & res ExtGState /A<</TR<</FunctionType 2/Domain[0 1]/N 1/C1[.8]>>>>"
       "/B<</TR<</FunctionType 2/Domain[0 1]/N 1/C1[.4]>>>> & pattern <</PaintType 2>>" +
           checks,
       {20, 20, 20, 20}},
      {"in a half plain form", "/Half gs /Fm0 Do & form " + fill + "& pattern" + kAll, {0, 0, 0, 50}},
      {"hidden objects",
       fill + "& pattern 0 0 5 10 re f /OC /Off BDC" + kAll + "EMC /Fm0 Do & form <</OC 98 0 R>>" + kAll,
       {0, 0, 0, 50}},
      {"a stroke with holes",
       "0 0 1 0 k /Pattern CS /T0 SCN 40 w" + std::string(" 0 0 20 20 re B & pattern 1 0 0 0 k 0 0 5 10 re f"),
       {50, 0, 50, 0}},
      {"a half stroke with holes",
       "/Half gs 0 0 1 0 k /Pattern CS /T0 SCN 40 w 0 0 20 20 re B & pattern 1 0 0 0 k 0 0 5 10 re f",
       {25, 0, 25, 0}},
      {"a stroke that blends does not meet its fill",
       "1 0 0 0 k /Pattern CS /T0 SCN 40 w" + std::string(" 0 0 20 20 re B & pattern /Mul gs 0 1 0 0 k") + kAll,
       {0, 100, 0, 0}},
      {"the alpha of a tiled stroke",
       "/C gs /Pattern CS /T0 SCN 20 w 10 0 m 10 20 l S & res ExtGState /C<</ca .5>> & pattern" + kAll,
       {0, 0, 0, 50}},
      {"set before a form",
       "/Pattern cs /T0 scn /Fm0 Do & form <</Matrix[2 0 0 2 0 0]>> 0 0 2.5 10 re f & pattern 0 0 2.5 10 re f",
       {0, 0, 0, 12.5}},
      {"half a pixel of shading",
       "/S sh & res Shading /S<</ShadingType 2/Coords[0 0 1 0]/ColorSpace/DeviceGray"
       "/Function<</FunctionType 2/Domain[0 1]/N 1/C1[0]>>>>",
       {0, 0, 0, 5},
       1.7,
       36},
      {"a box beside the shading",
       "/S sh & res Shading /S<</ShadingType 2/BBox[10 0 20 20]/Coords[0 0 10 0]" + gradient + ">>",
       {0, 0, 0, 0}},
      {"box and background",
       "/Pattern cs /S scn" + kAll + "& res Pattern /S<</PatternType 2/Shading<</ShadingType 2/Coords[0 0 20 0]" +
           gradient + "/BBox[0 0 10 20]/Background[.8]>>>>",
       {0, 0, 0, 37.5}},
      {"background beside a shading",
       "/Pattern cs /S scn" + kAll + "& res Pattern /S<</PatternType 2/Shading<</ShadingType 2/Coords[0 0 10 0]" +
           gradient + "/BBox[0 0 20 10]/Background[.8]>>>>",
       {0, 0, 0, 17.5}},
      {"an axis without length",
       "/S sh & res Shading /S<</ShadingType 2/Coords[9 9 9 9]/Extend[true true]" + gradient + ">>",
       {0, 0, 0, 0}},
      {"a patch that ends with its pixels",
       "/S sh & res Shading /S 20 0 R & stream 20 <</ShadingType 6/ColorSpace/DeviceGray/BitsPerCoordinate 8"
       "/BitsPerComponent 8/BitsPerFlag 8/Decode[0 255 0 255 0 1]/Filter/ASCIIHexDecode>> "
       "00 0505 0508 050C 050F 080F 0C0F 0F0F 0F0C 0F08 0F05 0C05 0805 00000000>",
       {0, 0, 0, 25},
       1e-6},
      {"a shading with null entries",
       "/S sh & res Shading /S<</ShadingType 2/Coords[0 0 20 0]/Extend null/Domain null/BBox null/Matrix null" +
           gradient + ">>",
       {0, 0, 0, 50}},
      {"an unknown kind of shading",
       "/S sh 0 0 10 20 re f & res Shading /S<</ShadingType 8/ColorSpace/DeviceGray>>",
       {0, 0, 0, 50}},
  });
}

// Content that refers to itself or asks for an enormous amount of work must end with an error code
// and not with a hang or an exhausted stack.
TEST_F(BlenderTest, WhatWouldNeverEndFails) {
  // The loops run through a form, a cell, a glyph, a mask, and a mask that meets its own form
  // again. The tiny steps would need two million cells in each direction. The squeezed line has a
  // thousand million dashes within 20 points. The last row is different: it names an object that
  // doesn't exist, and the fill before it must not hide that.
  const std::pair<std::string, std::int32_t> cases[] = {
      {"/Fm0 Do & form /Fm0 Do", GprCode::kUsesItself},
      {"/Pattern cs /T0 scn" + kAll + "& pattern /Pattern cs /T0 scn" + kAll, GprCode::kUsesItself},
      {"BT /T 20 Tf (A) Tj ET" + Type3("1 0 d0 BT /T 1 Tf (A) Tj ET"), GprCode::kUsesItself},
      {"/M gs" + kAll + Mask("/M gs" + kAll), GprCode::kUsesItself},
      {"/Fm0 Do & form /M gs" + kAll + Mask("/Fm0 Do"), GprCode::kUsesItself},
      {"/Pattern cs /T0 scn" + kAll + "& pattern <</XStep .00001/YStep .00001>>" + kAll, GprCode::kTooComplex},
      {"1 0 0 .00000001 0 0 cm [1] 0 d 0 0 m 0 2000000000 l S", GprCode::kTooComplex},
      {"/Fm0 Do & form" + kAll + "/Nothing Do", GprCode::kDamagedContent},
  };
  // Rendering and reading are both inside the lambda, so it doesn't matter which of them throws.
  for (const auto& [page, code] : cases) EXPECT_EQ(GetThrownCode([&] { Means(Render(page)); }), code) << page;
  GprRenderedImage& image = Render(kAll + kAll + kAll);
  // The limit belongs to the image and can be changed between two reads. The second read uses the
  // same image that has just failed, and must still give the full result.
  image.SetWorkLimit(1500);
  EXPECT_EQ(GetThrownCode([&] { Means(image); }), GprCode::kTooComplex);
  image.SetWorkLimit(15000);
  ExpectNear(Means(image), {0, 0, 0, 100}, 1e-9);
}

// Each mode gets one patch of 10 points on a common ground of 160 by 10. The colours are uneven in
// all components, so that the modes which treat them together differ from those which treat each
// one separately.
TEST_F(BlenderTest, BlendModesAgreeWithGhostscript) {
  const char* const modes[] = {"Normal",     "Multiply",   "Screen",    "Overlay",   "Darken",     "Lighten",
                               "ColorDodge", "ColorBurn",  "HardLight", "SoftLight", "Difference", "Exclusion",
                               "Hue",        "Saturation", "Color",     "Luminosity"};
  for (const bool cmyk : {true, false}) {
    std::string page = std::string(cmyk ? ".7 .2 .4 .1 k" : ".3 .8 .6 rg") + " 0 0 160 10 re f " +
                       (cmyk ? ".1 .6 .3 .25 k" : ".9 .4 .7 rg"),
                states;
    for (const std::string mode : modes) {
      // The matrix moves on by 10 after each patch and is never restored, so the same rectangle
      // serves for all 16.
      page += " /" + mode + " gs 0 0 10 10 re f 1 0 0 1 10 0 cm";
      states += '/' + mode + "<</BM/" + mode + ">>";
    }
    // The box equals the rectangle that is rendered, as the comparison needs. The paper chooses
    // CMYK or RGB output.
    CompareWithGhostscript(page + " & page /MediaBox[0 0 160 10] & res ExtGState " + states,
                           cmyk ? GOColor::CMYK(0, 0, 0, 0) : GOColor::RGB(1, 1, 1), 16, {0, 0, 160, 10});
  }
}

// The same inner group is drawn inside a plain, an isolated, and an isolated knockout group, all
// at half opacity over a half painted ground.
TEST_F(BlenderTest, NestedGroupsAgreeWithGhostscript) {
  std::string page = "/Half gs 1 .2 0 0 k 0 0 40 10 re f", forms;
  int number = 0;
  for (const std::string flags : {"", "/I true", "/I true/K true"}) {
    // The number is raised before it is used because /Fm0 is the inner group. The forms get their
    // numbers by order, so the inner one has to be the first in the page below.
    page += " /Fm" + std::to_string(++number) + " Do 1 0 0 1 10 0 cm";
    forms += " & form <</Group<</S/Transparency" + flags + ">>>> /Half gs 0 0 1 0 k 0 0 10 10 re f /Fm0 Do";
  }
  // Only three patches are compared; the fourth, from x = 30, shows nothing but the ground.
  CompareWithGhostscript(
      page + " & page /MediaBox[0 0 40 10] & form " + kGroup + "/Mul gs 0 .8 0 .2 k 0 0 10 10 re f" + forms,
      GOColor::CMYK(0, 0, 0, 0), 3, {0, 0, 40, 10});
}

TEST_F(BlenderTest, ColorManagementConvertsAllButGreysAndThePagesOwnInks) {
  // Has to exist before anything is rendered and stays until the end of the test.
  const ManagedColors management;
  // Equal parts of red, green and blue stay black ink alone, and inks given in the page's own
  // space aren't converted, since otherwise overprint mode 1 could no longer tell which of them
  // were 0.
  Check({{"grey", ".4 .4 .4 rg" + kAll, {0, 0, 0, 60}},
         {"overprint", kCyan + "/OPM gs 0 0 .3 1 k" + kAll, {100, 0, 30, 100}}});
  const Values flat = Means(Render("0 .4 .8 rg" + kAll));
  EXPECT_LT(flat[3], 10);  // the formula gives 20
  // 0066CC is the same colour as 0 .4 .8, so images and fills must be converted alike.
  ExpectNear(Means(Render("20 0 0 20 0 0 cm BI /W 1/H 1/BPC 8/CS/RGB/F/AHx ID 0066CC> EI")), flat, 0.1);
}

// As a picture that is RGB, also where jobs name no profile for gray.
TEST_F(BlenderTest, GreysOfSomeElementsTakeAllInks) {
  const ManagedColors management;
  // Turns the profile for gray off for both values of the last argument, so the greys below can't
  // depend on it.
  for (const bool first : {true, false}) {
    GCColorManipulation::Instance()->SetTopProfileMode(kGCGray, true, GCColorManipulation::kOff, first);
  }
  const std::string place = "20 0 0 20 0 0 cm ";
  const Values black = Means(Render(place + "BI /W 1/H 1/BPC 8/CS/RGB/F/AHx ID 000000> EI"));
  // Makes sure that black from RGB really consists of several inks; otherwise the comparisons
  // below would prove nothing.
  EXPECT_GT(black[1], 50);
  const auto check = [&](const std::string& page, const Values& inks) {
    GprRenderedImage& image = Render(page);
    // The image and document_ belong to the latest call of Render, so the elements have to be
    // collected anew for each page.
    const GSharedObject<GOPage> rendered = document_->GetPage(0);
    std::unordered_set<const GOElement*> elements;
    for (std::int32_t i = 0; i < rendered->ReadContent()->GetObjectCount(); ++i)
      elements.insert(dynamic_cast<const GOElement*>(&rendered->ReadContent()->GetObjectAt(i)));
    // The set holds plain pointers into the page, which rendered keeps alive, and it must be
    // handed over before the image is read.
    image.UseAllInksFor(elements);
    SCOPED_TRACE(page);
    ExpectNear(Means(image), inks, 0.5);
  };
  // Both ends of the function are 0, so the shading is an even black and can be compared with the
  // flat fills.
  const std::string shading =
      "/S sh & res Shading /S<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 20 0]/Extend[true true]"
      "/Function<</FunctionType 2/Domain[0 1]/N 1/C0[0]/C1[0]>>>>";
  for (const std::string& page : {"0 0 0 rg" + kAll, "0 g" + kAll, place + kBlackImage, shading}) check(page, black);
  check("1 g" + kAll, {0, 0, 0, 0});
  // Black given in CMYK is an ink of the page itself and stays alone even for the chosen elements.
  check("0 0 0 1 k" + kAll, {0, 0, 0, 100});
  // Without a profile for RGB there is nothing to convert the greys with, and they fall back to
  // black ink alone.
  for (const bool first : {true, false}) {
    GCColorManipulation::Instance()->SetTopProfileMode(kGCRGB, true, GCColorManipulation::kOff, first);
  }
  for (const std::string& page : {"0 g" + kAll, place + kBlackImage}) check(page, {0, 0, 0, 100});
}

// Drop shadows and opacity masks are gray, also in jobs that convert RGB and CMYK only.
TEST_F(BlenderTest, GrayMasksNeedNoProfileForGray) {
  const ManagedColors management;
  // Switches gray off as source and as destination, so that a mask which needed a gray profile
  // would fail or change.
  for (const bool first : {true, false}) {
    for (const bool source : {true, false}) {
      GCColorManipulation::Instance()->SetTopProfileMode(kGCGray, source, GCColorManipulation::kOff, first);
    }
  }
  // Pure magenta, as an image. Its luminosity is 1 - .59 = .41, as for the fill in the first row,
  // so fills and images have to agree.
  const std::string image = "q 20 0 0 20 0 0 cm BI /W 1/H 1/BPC 8/CS/CMYK/F/AHx ID 00FF0000> EI Q";
  std::string calibrated = Mask(".25 g" + kAll);
  // Replaces the first /DeviceGray, which is the colour space of the mask's group; 11 is the
  // length of that name with its slash.
  calibrated.replace(calibrated.find("/DeviceGray"), 11, "[/CalGray<</WhitePoint[0.9505 1 1.089]/Gamma 2.2>>]");
  // Gray that passes through calibrated gray and back may be off by more than rounding, hence the
  // wider tolerance of 2 in the last row.
  Check({{"color", "/M gs" + kAll + Mask("0 1 0 0 k" + kAll), {0, 0, 0, 41}},
         {"image", "/M gs" + kAll + Mask(image), {0, 0, 0, 41}},
         {"gray in calibrated gray", "/M gs" + kAll + calibrated, {0, 0, 0, 25}, 2}});
}

}  // namespace
