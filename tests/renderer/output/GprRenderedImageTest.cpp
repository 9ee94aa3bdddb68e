/*
 * Renders small pages and checks the plates, the alpha channels and the preview that mixes all
 * inks into the colours of the paper. Mostly one pixel stands for one case, so the expected
 * numbers can be worked out from the operators of the page. Painting waits until colours are asked
 * for, which lets tests change the selection, the overprint or the work limit after the image has
 * been made. Other tests compare renderings with each other: bands with a whole page, shared
 * images with unshared ones, and the plates with those of Ghostscript.
 */
#include <cstdlib>
#include <numbers>

#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "renderer/painting/GprSampledImages.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/renderer/RenderingTest.h"

namespace {

using RenderedImageTest = RenderingTest;
using Plates = GprRenderedImageColorStream;

TEST_F(RenderedImageTest, SizesAreRoundedAndTested) {
  // 100 points at 100 dpi are 138.9 pixels and become 139, while 0.1 points still get one row.
  EXPECT_EQ(GprGetBoundsSize(Render("", 100, {10, 20, 110, 20.1})), (GIntSize{139, 1}));
  // Rows count downwards from the top: at two pixels per point, row 200 is the lower border of the
  // page's 100 points.
  EXPECT_EQ(GPoint({0, 200}).Transform(GprGetDeviceToPageMatrix(Render("", 144, {10, 20, 110, 120}))),
            GPoint({10, 20}));
  for (const double resolution : {0.0, -72.0, 1e6, 1e300, double(NAN)}) {
    EXPECT_EQ(GetThrownCode([&] { Render("", resolution); }), GprCode::kInvalidArea) << resolution;
  }
  for (const GRect& rect : {GRect{0, 0, HUGE_VAL, 1}, GRect(), GRect{0, 0, 9, 0}}) {
    EXPECT_EQ(GetThrownCode([&] { Render("", 72, rect); }), GprCode::kInvalidArea);
  }
}

TEST_F(RenderedImageTest, OnlySelectedObjectsArePainted) {
  GprRenderedImage& image = Render("0 0 10 20 re f 10 0 10 10 re f");
  // This comes after Render and still counts. Without the first object, the 10 by 10 points of the
  // second are a quarter of the image, all in black.
  document_->GetPage(0)->GetContent()->GetObjectAt(0).PushSelection(false);
  ExpectNear(Means(image), {0, 0, 0, 25}, 1e-9);
}

TEST_F(RenderedImageTest, StreamsDeliverChannels) {
  GprRenderedImage& image = Render("1 0 0 .5 k 0 0 1 1 re f /Duo cs 0 1 scn 1 0 1 1 re f", 72, {0, 0, 3, 1});
  using namespace std::string_literals;
  EXPECT_EQ(GprGetInks(image)[0].name.View(), "Gold");
  // Five channels per pixel, gold behind the process inks. The third pixel is bare paper.
  EXPECT_EQ(Bytes(Plates(image)), "\xFF\0\0\x7F\0\0\0\0\0\xFF\0\0\0\0\0"s);
  EXPECT_EQ(Bytes(Plates(image, Plates::kProcess)), "\xFF\0\0\x7F\0\0\0\0\0\0\0\0"s);
  EXPECT_EQ(Bytes(Plates(image, Plates::kSpot, 0)), "\0\xFF\0"s);
  // There is no second spot ink, which gives an empty stream and no error.
  EXPECT_EQ(Bytes(Plates(image, Plates::kSpot, 1)), "");

  Plates stream(image);
  std::uint8_t bytes[9];
  EXPECT_EQ(stream.ReadInto(bytes, 0), -1);
  EXPECT_EQ(stream.ReadInto(bytes, 9), 9);
  // The clone goes on where the stream stands: 9 of 15 bytes are read, 6 are left.
  EXPECT_EQ(Bytes(std::move(*stream.Clone())), "\xFF\0\0\0\0\0"s);
  stream.Rewind();
  EXPECT_EQ(Bytes(std::move(stream)).size(), 15u);

  // The paper is made from a colour space alone, and the streams then show how far the page itself
  // covers. In the second pixel half the shape, 80, with half the opacity, 7F, makes an alpha of
  // 40.
  GprRenderedImage& bare =
      Render("/Half gs 0 0 1.5 1 re f", 72, {0, 0, 3, 1}, GOColor(GOColor::Gray(0).GetColorSpace()));
  using Alpha = GprRenderedImageAlphaStream;
  EXPECT_EQ(Bytes(Alpha(bare)), "\x7F\x40\0"s);
  EXPECT_EQ(Bytes(Alpha(bare, Alpha::kShape)), "\xFF\x80\0"s);
  EXPECT_EQ(Bytes(Alpha(bare, Alpha::kOpacity)), "\x7F\x7F\0"s);
}

TEST_F(RenderedImageTest, ThePreviewMixesSpotInksIn) {
  const std::string bytes = Bytes(GprRenderedImageOutputPreviewStream(
      Render(".2 .4 .6 .8 k 0 0 1 1 re f /Gold cs .01 sc 1 0 1 1 re f 1 sc 2 0 1 1 re f", 72, {0, 0, 3, 1})));
  Values found;
  for (const std::uint8_t byte : bytes) found.push_back(byte);
  EXPECT_EQ(bytes.substr(0, 4), "\x33\x66\x99\xCC");
  // Gold has the alternate 0 .2 1 0, so full ink gives 51 and 255, and one per cent still leaves a
  // trace of yellow.
  ExpectNear(found, {51, 102, 153, 204, 0, 0, 2, 0, 0, 51, 255, 0}, 1.5);
}

// As in other programs: nearly black. Green and magenta have a product that RGB doesn't hold.
TEST_F(RenderedImageTest, ThePreviewKeepsInkOverInkDark) {
  const std::string page =
      "0 1 0 0 k 0 0 2 1 re f /OP gs /Green cs 1 sc 0 0 1 1 re f .5 sc 1 0 1 1 re f"
      " & res ColorSpace /Green[/Separation/Green/DeviceCMYK<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[.8 0 1 "
      "0]>>]";
  // The space of the paper decides how many bytes a pixel has, three or four.
  const auto show = [&](const GOColor& paper) {
    Values found;
    for (const std::uint8_t byte : Bytes(GprRenderedImageOutputPreviewStream(Render(page, 72, {0, 0, 2, 1}, paper)))) {
      found.push_back(byte);
    }
    return found;
  };
  ExpectNear(show(GOColor::RGB(1, 1, 1)), {51, 0, 0, 153, 0, 128}, 1.5);
  // The inks add up: magenta 0 1 0 0 and green .8 0 1 0 make 204 255 255 0. The values for RGB are
  // what these leave of the light, 255 - 204 = 51 and so on.
  ExpectNear(show(GOColor::CMYK(0, 0, 0, 0)), {204, 255, 255, 0, 102, 255, 128, 0}, 1.5);
}

// On press cyan shows through white and gray that overprint it.
TEST_F(RenderedImageTest, InksPrintThroughOthersInRGBAsWell) {
  const std::string given = ".6 0 0 0 k 0 0 3 1 re f /OPM gs 0 0 0 0 k 0 0 1 1 re f 0 0 0 .4 k 1 0 1 1 re f",
                    groupSpace = " & page /Group<</S/Transparency/CS/Device";
  const auto show = [&](const std::string& page, bool overprints) {
    GprRenderedImage& image = Render(page, 72, {0, 0, 3, 1}, GOColor::RGB(1, 1, 1));
    image.PrepareForPreview();
    if (!overprints) image.IgnoreOverprint();
    Values found;
    for (const std::uint8_t byte : Bytes(GprRenderedImageOutputPreviewStream(image))) found.push_back(byte);
    return found;
  };
  // The printed second pixel has cyan .6 and black .4, which leaves no red and 153 of the others.
  // Where gray covers the cyan, 153 remains in all three.
  const Values printed{102, 255, 255, 0, 153, 153, 102, 255, 255}, covered{255, 255, 255, 153, 153, 153, 102, 255, 255};
  ExpectNear(show(given, true), printed, 1.5);
  ExpectNear(show(given + groupSpace + "CMYK>>", true), printed, 1.5);
  // In a group of RGB there are no separate inks left to print through, so the result is the same
  // as with overprint ignored.
  ExpectNear(show(given + groupSpace + "RGB>>", true), covered, 1.5);
  ExpectNear(show(given, false), covered, 1.5);
  // The same gray as a shading in the ink Black. Both ends have the tint .4, so the clipped pixel
  // has to match the one painted with k.
  const std::string gradient =
      ".6 0 0 0 k 0 0 3 1 re f /OP gs 1 0 1 1 re W n /Fade sh & res Shading /Fade<</ShadingType 2/Coords[0 0 3 0]"
      "/ColorSpace[/Separation/Black/DeviceGray<</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>]"
      "/Function<</FunctionType 2/Domain[0 1]/N 1/C0[.4]/C1[.4]>>>>";
  ExpectNear(show(gradient, true), {102, 255, 255, 0, 153, 153, 102, 255, 255}, 1.5);
}

// Profiles would give the whole page the colors of the press.
TEST_F(RenderedImageTest, WhatIsHiddenOverprintsNothing) {
  const ManagedColors colors;
  GprRenderedImage& image =
      Render("0 1 0 rg 0 0 1 1 re f /OPM gs 0 0 0 .4 k 0 0 1 1 re f", 72, {0, 0, 1, 1}, GOColor::RGB(1, 1, 1));
  // The overprinting gray is object 1. Once it is hidden, the green has to stay pure although
  // profiles are in use.
  document_->GetPage(0)->GetContent()->GetObjectAt(1).PushSelection(false);
  ExpectNear(Means(image), {0, 100, 0}, 1);
}

// Whichever comes first on the page, the ink's own space or a mixture that only comes near its colour.
TEST_F(RenderedImageTest, ThePreviewTakesAnInkFromItsOwnSpace) {
  // /Mix turns Sun 1 into CMYK 0 1 1 0, a red. Both pixels still have to show the orange of the
  // ink's own space, FF 66 00.
  const std::string own = "/Sun cs 1 sc 0 0 1 1 re f ", mixed = "/Mix cs 0 1 sc 1 0 1 1 re f ";
  for (const std::string& page : {own + mixed, mixed + own}) {
    const std::string bytes = Bytes(GprRenderedImageOutputPreviewStream(
        Render(page + " & res ColorSpace /Sun[/Separation/Sun/DeviceRGB<</FunctionType 2/Domain[0 1]/N 1/C0[1 1 1]"
                      "/C1[1 .4 0]>>]/Mix[/DeviceN[/Black/Sun]/DeviceCMYK 11 0 R]"
                      " & stream 11 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> {0 exch dup 3 -1 roll}",
               72, {0, 0, 2, 1}, GOColor::RGB(1, 1, 1))));
    EXPECT_EQ(bytes, std::string("\xFF\x66\0\xFF\x66\0", 6)) << page;
  }
}

// A bitmap of a page has to print like the page itself.
TEST_F(RenderedImageTest, ThePreviewKeepsTheBlackInkWithProfiles) {
  const ManagedColors management;
  const GOColorSpaceRef space = GOCreateICCBasedColorSpace(ManagedColors::Profile("default_cmyk"));
  const std::string page =
      "0 g 0 0 1 1 re f .4 .4 .4 rg 1 0 1 1 re f 0 0 0 1 k 2 0 2 1 re f /OP gs /Gold cs 1 sc 3 0 1 1 re f"
      " /Noir cs 4 0 1 1 re f"
      " & res ColorSpace /Noir[/Separation/Noir/DeviceGray<</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>]";
  Values found;
  // Four zeros in the profile's space are blank paper, and the preview comes in its four channels.
  for (const std::uint8_t byte : Bytes(GprRenderedImageOutputPreviewStream(
           Render(page, 72, {0, 0, 5, 1}, GOColor(space, std::vector<double>(4)))))) {
    found.push_back(byte);
  }
  // RGB gray .4 becomes 153 of black and nothing else, gold adds 51 and 255 to the black beneath
  // it, and /Noir counts as full black.
  ExpectNear(found, {0, 0, 0, 255, 0, 0, 0, 153, 0, 0, 0, 255, 0, 51, 255, 255, 0, 0, 0, 255}, 1.5);
}

// Agencies make CMYK for coated paper, and RGB becomes CMYK for newsprint: both stand in the file as they print.
TEST_F(RenderedImageTest, PlatesKeepTheirInksWhenOtherColorsAreConvertedForAnotherPress) {
  const ManagedColors management;
  for (const bool first : {true, false}) {
    GCColorManipulation::Instance()->SetTopProfile(kGCCMYK, ManagedColors::Profile("ps_cmyk"), false, first);
  }
  const std::string page =
      "1 .9 .8 .7 k 0 0 1 1 re f q 1 0 0 1 1 0 cm BI /W 1 /H 1 /BPC 8 /CS /CMYK /F /AHx ID FFCC9966> EI Q"
      " 1 0 0 0 k 2 0 1 1 re f /OPM gs 0 0 0 1 k 2 0 1 1 re f";
  // Means covers a whole image, so each pixel is rendered as a page area of its own.
  const auto pixel = [&](double x) { return Means(Render(page, 72, {x, 0, x + 1, 1})); };
  ExpectNear(pixel(0), {100, 90, 80, 70}, 0.1);
  // The bytes FF CC 99 66 of the inline image, in per cent.
  ExpectNear(pixel(1), {100, 80, 60, 40}, 0.1);
  ExpectNear(pixel(2), {100, 0, 0, 100}, 0.1);
}

// Ink over ink is darker and light with light is lighter, yet each has its plate.
TEST_F(RenderedImageTest, ThePreviewShowsColorantsOfLightAsTheirAlternate) {
  const std::string page =
      "1 0 0 0 k 0 0 3 1 re f /RGB cs 1 1 1 sc 0 0 1 1 re f 1 .2 0 sc 1 0 1 1 re f /OP gs /Gold cs 1 sc 2 0 1 1 re f"
      " & res ColorSpace /RGB[/DeviceN[/Red/Green/Blue]/DeviceRGB 11 0 R]"
      " & stream 11 <</FunctionType 4/Domain[0 1 0 1 0 1]/Range[0 1 0 1 0 1]>> {}";
  GprRenderedImage& plates = Render(page, 72, {0, 0, 3, 1});
  // Behind CMYK the plates follow by name: Blue, Gold, Green, Red. Green has 1 and .2 in two of
  // three pixels, which makes 40. Cyan is left only in the third, where gold overprints it.
  ExpectNear(Means(plates), {100 / 3.0, 0, 0, 0, 100 / 3.0, 100 / 3.0, 40, 200 / 3.0}, 0.1);
  GprRenderedImage& image = Render(page, 72, {0, 0, 3, 1}, GOColor::RGB(1, 1, 1));
  image.PrepareForPreview();
  const std::string bytes = Bytes(GprRenderedImageOutputPreviewStream(image));
  EXPECT_EQ(bytes.substr(0, 6), std::string("\xFF\xFF\xFF\xFF\x33\0", 6)) << testing::PrintToString(bytes);
  // Gold alone would leave the red of the paper as it is, so a low value proves the cyan beneath.
  EXPECT_LT(std::uint8_t(bytes[6]), 200) << "gold has knocked cyan out";
}

// A strip 50,000 pixels wide has bands of ten rows.
TEST_F(RenderedImageTest, BandsLeaveNoTrace) {
  std::string ring = "38 12 m";
  for (int i = 1; i < 150; ++i) {
    const double angle = i * std::numbers::pi / 75;
    ring += ' ' + std::to_string(20 + 18 * std::cos(angle)) + ' ' + std::to_string(12 + 10 * std::sin(angle)) + " l";
  }
  const std::string page =
      ring +
      " s q /Pattern cs /T0 scn 0 0 40 24 re f Q q 30 0 0 22 5 1 cm /Im0 Do Q q /M gs /Sh0 sh Q 2 w 0 0 m 40 24 l S"
      " BT /F1 30 Tf (Ag) Tj ET 45000 0 m 49000 24 l 2 24 l f & pattern 0 0 5 7 re f"
      " & res ExtGState /M<</SMask<</S/Alpha/G 12 0 R>>>> & stream 12 <</Subtype/Form/BBox[10 2 30 8]>> 0 0 99 99 re f";
  // The same page at a width of 40 serves as the pattern for the first 40 pixels of each row.
  const std::string whole = Bytes(Plates(Render(page, 72, {0, 0, 40, 24})));
  GprRenderedImage& image = Render(page, 72, {0, 0, 50000, 24});
  GTable<double> values;
  // The rows jump over the border between 9 and 10 and back again, so bands have to be made anew
  // without a difference.
  for (const int y : {0, 9, 10, 11, 21, 12, 22, 3, 23}) {  // as two readers would
    GprRenderColorRange(image, y * 50000, y * 50000 + 40, values);
    for (int i = 0; i < 160; ++i) ASSERT_NEAR(values[i] * 255, std::uint8_t(whole[y * 160 + i]), 3) << y << ' ' << i;
  }
  // The long triangle runs from 45000, 0 up to a side from 2 to 49000. At the lowest row it begins
  // near 44000, so pixel 30000 is empty, while at the top row it begins below 1000 and covers it.
  GprRenderColorRange(image, 23 * 50000 + 30000, 23 * 50000 + 30001, values);
  EXPECT_EQ(values[3], 0);
  GprRenderColorRange(image, 30000, 30001, values);
  EXPECT_EQ(values[3], 1);
}

// Reading a photo takes most of the time; who looks at a page twice reads it once.
TEST_F(RenderedImageTest, LargeImagesServeTwoRenderings) {
  constexpr int kSide = 400, kWork = 20000;
  std::string samples;
  for (int i = 0; i < kSide * kSide; ++i) samples += static_cast<char>('a' + (i / 40 + i / kSide / 50) % 26);
  const std::string side = std::to_string(kSide);
  // Only the document is needed from this call; the lambda below makes its own images.
  Render(
      "q 20 0 0 20 0 0 cm /I Do Q & res XObject /I 20 0 R & stream 21 <</Subtype/Image/BitsPerComponent 8"
      "/ColorSpace/DeviceGray/Width 2/Height 1>> zA & stream 20 <</SMask 21 0 R/Subtype/Image/BitsPerComponent 8"
      "/ColorSpace/DeviceGray/Width " +
      side + "/Height " + side + ">> " + samples);
  GprSampledImages images;
  const auto render = [&](bool isShared, std::int64_t work) {
    GprRenderedImage image(GSharedObject<GOPage>(document_->GetPage(0)), {0, 0, 20, 20}, 72, true);
    if (isShared) image.ShareImages(images);
    image.SetWorkLimit(work);
    return Bytes(Plates(image));
  };
  const std::string alone = render(false, kWork * 100);
  // The first shared rendering may work as much as it needs and fills the images. The second gets
  // a hundredth of that and succeeds only because the samples are already there, as the unshared
  // one shows by failing.
  EXPECT_EQ(render(true, kWork * 100), alone);
  EXPECT_EQ(render(true, kWork), alone);
  EXPECT_EQ(GetThrownCode([&] { render(false, kWork); }), GprCode::kTooComplex);

  // Its samples stay as they are when it loses its mask.
  auto& photo = static_cast<GOImage&>(document_->GetPage(0)->GetContent()->GetObjectAt(0));
  photo.DisableMasking();
  const std::string whole = render(true, kWork);
  EXPECT_NE(whole, alone);
  EXPECT_EQ(whole, render(false, kWork * 100));
  // Inverting the greys changes what the samples mean. The shared rendering gets the full limit
  // again and has to equal one that reads everything anew.
  photo.SetDecode({1, 0});
  EXPECT_EQ(render(true, kWork * 100), render(false, kWork * 100));
}

TEST_F(RenderedImageTest, PlatesAgreeWithGhostscript) {
  const std::string page =
      ".6 .3 0 0 k 0 0 100 100 re f q /OP gs /Gold cs .8 sc 0 0 30 60 re f /Duo cs .5 .2 scn 20 40 30 60 re f"
      " q 60 0 40 30 re W n /S sh Q Q /All cs 1 sc 90 90 10 10 re f /None cs 1 sc 50 50 50 30 re f"
      " q /T gs 0 0 1 0 k 0 1 0 0 K 8 w 60 40 20 20 re f 60 40 20 20 re S Q /Pattern cs /T0 scn 30 0 30 40 re f"
      " 20 0 0 20 60 80 cm /D Do & page /MediaBox[0 0 100 100]"
      " & res ExtGState /T<</OP true/op false/OPM 1>> & pattern 0 0 0 1 k 0 0 5 5 re 5 5 5 5 re f"
      " & obj 10 [/Separation/Blue/DeviceGray<</FunctionType 2/Domain[0 1]/N 1>>]"
      " & res Shading /S<</ShadingType 2/ColorSpace 10 0 R/Coords[60 0 100 0]/Function<</FunctionType 2/Domain[0 1]/N "
      "1>>>>"
      " & res XObject /D 11 0 R & stream 11 <</Subtype/Image/Width 2/Height 1/BitsPerComponent 8"
      "/ColorSpace[/DeviceN[/Black/Gold]/DeviceCMYK 99 0 R]/Filter/ASCIIHexDecode>> 20E08040>";
  WriteTestFile(folder_ / "in.pdf", Pdf(page).GetBytes());
  // 720 dpi make 1000 by 1000 pixels of the 100 points. Without compression the pixels can be
  // taken from the file as they are.
  const std::string command = "cd " + folder_.GetPath().GetNative() +
                              " && gs -q -dUseFastColor -r720 -sDEVICE=tiffsep -sCompression=none -o p.tif in.pdf";
  ASSERT_EQ(std::system(command.c_str()), 0);
  constexpr int kPixels = 1000 * 1000;
  Values theirs;
  // In the order in which our channels come, process inks first and then the spots by name.
  for (const std::string ink : {"Cyan", "Magenta", "Yellow", "Black", "Blue", "Gold"}) {
    const std::string plate = ReadTestFile(folder_ / ("p(" + ink + ").tif"));
    ASSERT_GT(plate.size(), kPixels) << ink;
    std::int64_t sum = 0;
    // The pixels are the last bytes of the file, and 255 stands for no ink. A full plate sums up
    // to 255 for each pixel, which the division by 2.55 turns into 100 per cent.
    for (const std::uint8_t light : plate.substr(plate.size() - kPixels)) sum += 255 - light;
    theirs.push_back(sum / 2.55 / kPixels);
  }
  // Means don't depend on the resolution, so 36 dpi are enough here.
  ExpectNear(Means(Render(page, 36, {0, 0, 100, 100})), theirs, 0.4);
}

}  // namespace
