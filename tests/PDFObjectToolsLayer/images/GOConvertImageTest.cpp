/*
 * Checks what becomes of an image's samples, palette, bit depth and masks when it is converted to
 * another colour space, indexed, cropped or filtered. A test builds a page from an image
 * dictionary and samples in hex, changes the loaded image in place and compares its decoded data,
 * again in hex, with bytes worked out by hand or with the conversion of single colours. Many tests
 * convert a second time as well, since an image that is already in the target space must report no
 * change.
 */
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOColorantRemap.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "PDFObjectToolsLayer/images/GOImageIndexing.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "colour/GCException.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class GOConvertImageTest : public ConversionTest {
 protected:
  // Over a green page.
  GOImage& LoadImage(int width, int height, const std::string& entries, const std::string& hex,
                     const std::string& more = "") {
    // The green rectangle is element 0 and the image element 1. The image is object 10, so `more`
    // can add the objects its entries refer to, such as 11.
    Load("0 1 0 rg 0 0 200 200 re f 200 0 0 200 0 0 cm /I Do & res XObject /I 10 0 R" +
         Image(10, width, height, entries, hex) + more);
    return At<GOImage>(1);
  }
  static std::string HexOf(GInStream& data) {
    GBuffer bytes;
    ReadFully(data, bytes, 1 << 24);
    return Hex(bytes.View());
  }
  static std::string Samples(const GOImage& image) { return HexOf(*image.GetDataStream()); }

  const std::string rgb_ = "/ColorSpace/DeviceRGB/BitsPerComponent 8",
                    gray_ = "/ColorSpace/DeviceGray/BitsPerComponent 8";
};

TEST_F(GOConvertImageTest, EveryPixelIsWhatItsColourWouldBe) {
  const ManagedColors managed;
  std::string pixels;
  // The first three pixels are black. After them come the top four bits of a pseudo-random
  // sequence, 0 to 15, and four of five are multiplied by 17 to spread them over 0 to 255. The
  // unsigned arithmetic wraps around by definition, so the pixels are the same in each run.
  for (unsigned i = 0, noise = 1; i < 3 * 100 * 90; ++i)
    pixels += static_cast<char>(i < 9 ? 0 : ((noise = noise * 1664525 + 1013904223) >> 28) * (i % 5 ? 17 : 1));
  GOImage& image = LoadImage(100, 90, rgb_, Hex(pixels));
  ASSERT_TRUE(GOConvertImageToColorSpace(image, GOSharedDeviceCMYKSpace()));
  GOImageFilterSource source(image);
  GTable<double> pixel;
  // `source` is made once and read pixel by pixel, so the reads must follow the order of `pixels`,
  // which still holds the samples from before the conversion.
  for (std::size_t i = 0; i < pixels.size(); i += 3) {
    const auto at = [&](std::size_t c) { return static_cast<unsigned char>(pixels[i + c]) / 255.0; };
    const auto wanted = GOConvertImageColor(image, GOColor::RGB(at(0), at(1), at(2)), GOSharedDeviceCMYKSpace());
    ASSERT_TRUE(source.ReadRow(pixel, 1));
    // Rounding to 8 bits costs up to half a step of 1/255; the hundredth more is for the
    // arithmetic.
    ASSERT_TRUE(Near(pixel, {wanted->View().begin(), wanted->View().end()}, 0.51 / 255)) << i;
  }
  EXPECT_FALSE(GOConvertImageToColorSpace(image, GOSharedDeviceCMYKSpace()));
}

TEST_F(GOConvertImageTest, AllKindsOfSamplesBecomeCMYK) {
  // The program leaves its two inputs on the stack and adds two zeros, so the first colorant
  // becomes cyan and the second magenta.
  const std::string function = " & stream 11 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> {0 0}";
  // The depth stays where it can hold the result: the gray bits 01 become 0001 0000, black and
  // then no ink. One bit can't hold the 0.2 of Gold, so that image gets a palette and keeps its
  // bits. Two bits grow to eight: 1B is 0, 1, 2, 3, which gives 00 55 and AA FF. Colorants named
  // Black and Cyan go straight to those inks, though the tint function would have put them into
  // cyan and magenta.
  const struct {
    std::string entries, before, after, family;
  } cases[] = {
      {rgb_ + "/Decode[1 0 1 0 1 0]", "00FFFF 000000", "00FFFF0000000000", "DeviceCMYK"},
      {"/ColorSpace/DeviceRGB/BitsPerComponent 16", "FFFF00000000 000000000000", "0000FFFFFFFF0000000000000000FFFF",
       "DeviceCMYK"},
      {"/ColorSpace/DeviceGray/BitsPerComponent 1", "40", "10", "DeviceCMYK"},
      {"/ColorSpace[/Indexed/DeviceRGB 1<FF000000FF00>]/BitsPerComponent 4", "10", "10", "Indexed"},
      {"/ColorSpace" + Spot("Gold", "0 0.2 1 0") + "/BitsPerComponent 8", "FF00", "0033FF0000000000", "DeviceCMYK"},
      {"/ColorSpace" + Spot("Gold", "0 0.2 1 0") + "/BitsPerComponent 1/Decode[1 0]", "40", "40", "Indexed"},
      {"/ColorSpace[/DeviceN[/Black/Cyan]/DeviceCMYK 11 0 R]/BitsPerComponent 8", "1122 3344", "2200001144000033",
       "DeviceCMYK"},
      {"/ColorSpace[/DeviceN[/A/B]/DeviceCMYK 11 0 R]/BitsPerComponent 2", "1B", "00550000AAFF0000", "DeviceCMYK"},
  };
  for (const auto& row : cases) {
    GOImage& image = LoadImage(2, 1, row.entries, row.before, function);
    ASSERT_TRUE(GOConvertImageToColorSpace(image, GOSharedDeviceCMYKSpace())) << row.entries;
    EXPECT_EQ(Samples(image), row.after) << row.entries;
    EXPECT_EQ(image.GetColorSpace()->GetFamilyName().View(), row.family);
    EXPECT_EQ(image.GetColorSpace()->GetUltimateBaseSpace()->GetFamily(), GOColorSpaceResource::kDeviceCMYK);
  }
  GOImage& scan = LoadImage(2, 1, cases[5].entries, "40");
  GOConvertImageToColorSpace(scan, GOSharedDeviceCMYKSpace());
  GTable<double> values;
  // The raw bits say nothing about the colours, so they are read through the palette. With
  // Decode[1 0] the first bit, 0, is full Gold and the second is no ink.
  GOImageFilterSource(scan).ReadRow(values, 2);
  EXPECT_TRUE(Near(values, {0, 0.2, 1, 0, 0, 0, 0, 0}));
}

// The second pixel becomes the same gray as the keyed one.
TEST_F(GOConvertImageTest, AColourKeyHidesTheSamePixelsAfterwards) {
  // Red becomes gray 0.3, which is 4D, so a key on gray values would hide both pixels. The mask
  // has to become a stencil made from the old samples.
  GOImage& image = LoadImage(2, 1, rgb_ + "/Mask[255 255 0 0 0 0]", "FF0000 4D4D4D");
  ASSERT_TRUE(GOConvertImageToColorSpace(image, GOSharedDeviceGraySpace()));
  EXPECT_TRUE(image.IsStencilMasked());
  const std::string page = Render(3);
  // Pixels 20 and 180 of the first row lie in the two halves of the image: the green page shows
  // through the left one, and the right one is painted.
  EXPECT_EQ(Hex(page.substr(3 * 20, 3)) + Hex(page.substr(3 * 180, 3)), "00FF004D4D4D");
  EXPECT_NE(Shell("pdfimages -list " + Saved()).find(" gray "), std::string::npos);

  // Here only the palette changes. The indices stay, and so the key on index 1 still hits the same
  // pixels.
  GOImage& indexed =
      LoadImage(2, 1, "/ColorSpace[/Indexed/DeviceRGB 1<FF000000FF00>]/BitsPerComponent 8/Mask[1 1]", "0001");
  ASSERT_TRUE(GOConvertImageToColorSpace(indexed, GOSharedDeviceGraySpace()));
  EXPECT_TRUE(indexed.IsColorMasked());
}

// The pixels are two of red and two of blue, blended with white by half and not at all.
TEST_F(GOConvertImageTest, WhatWasBlendedWithAMatteColourBecomesWhatItsPlainColoursDo) {
  const ManagedColors managed;
  const std::string blended = "FF7F7F FF0000 7F7FFF 0000FF";
  const auto convert = [&](const std::string& entries, const std::string& hex, const std::string& mask) {
    GOImage& image = LoadImage(4, 1, entries + "/SMask 11 0 R", hex, mask);
    const auto old = image.GetSoftMask();
    EXPECT_TRUE(GOConvertImageToColorSpace(image, GOSharedDeviceCMYKSpace()));
    EXPECT_FALSE(image.GetMatteColor().HasColorSpace());
    // Without a matte the mask object is kept. With one the image gets another mask, and the old
    // object must still have its Matte, as other images may share it.
    EXPECT_EQ(old == image.GetSoftMask(), mask.find("Matte") == std::string::npos);
    EXPECT_EQ(dynamic_cast<GOImageResource&>(*old).GetMatte() != nullptr, mask.find("Matte") != std::string::npos);
    return Samples(image);
  };
  // An opacity of 80 is about a half, so red over white was stored as FF7F7F, and FF leaves FF0000
  // as it was. Undoing the blend must give the bytes that plain red and blue give.
  const std::string plain = convert(rgb_, "FF0000 FF0000 0000FF 0000FF", Image(11, 4, 1, gray_, "80FF80FF"));
  const std::string mask = Image(11, 4, 1, gray_ + "/Matte[1 1 1]", "80FF80FF");
  EXPECT_EQ(convert(rgb_, blended, mask), plain);
  // The opacity belongs to pixels and not to palette entries, so the result has full samples
  // instead of indices.
  EXPECT_EQ(convert("/ColorSpace[/Indexed/DeviceRGB 3<" + blended + ">]/BitsPerComponent 8", "00010203", mask), plain);
  // Finer than the image, and with a pixel that nobody sees.
  EXPECT_EQ(convert(rgb_, "FF7F7F FFFFFF 7F7FFF 0000FF",
                    Image(11, 8, 2, gray_ + "/Matte[1 1 1]", "808000008080FFFF 808000008080FFFF")),
            plain);
}

TEST_F(GOConvertImageTest, SpotTargetsAndStencils) {
  const GOColorSpaceRef spot = Color(Spot("Coal", "0 0 0 0.5"), "1").GetColorSpace();
  const GOColorSpaceRef lab = Color("[/Lab<</WhitePoint[0.9642 1 0.8249]>>]", "50 0 0").GetColorSpace();
  GOImage& image = LoadImage(3, 1, gray_, "FF7F00");
  ASSERT_TRUE(GOConvertImageToColorSpace(image, spot));
  EXPECT_FALSE(GOConvertImageToColorSpace(image, spot));
  // The tint is one minus the gray, whatever the ink looks like: 7F becomes 80, although full Coal
  // is only a medium gray.
  EXPECT_EQ(Samples(image), "0080FF");
  GOImage& deep = LoadImage(3, 1, "/ColorSpace/DeviceGray/BitsPerComponent 16", "FFFF7F000000");
  ASSERT_TRUE(GOConvertImageToColorSpace(deep, spot));
  // 16 bits come down to 8 for a spot target.
  EXPECT_EQ(deep.GetBitsPerComponent(), 8);
  EXPECT_EQ(Samples(deep), "0080FF");
  GOImage& byLightness = LoadImage(3, 1, gray_, "FF7F00");
  GOConvertImageToColorSpaceWithReference(byLightness, spot, lab);
  // With a reference space the look decides. Coal at full strength is about as dark as 7F, so that
  // gray and black both need all of it.
  EXPECT_EQ(Samples(byLightness), "00FFFF");
  // White ink that is said to look like paper prints a picture, too.
  GOImage& inWhite = LoadImage(3, 1, gray_, "FFCC00");
  GOConvertImageToColorSpaceWithReference(inWhite, Color(Spot("White", "0 0 0 0"), "1").GetColorSpace(), lab);
  // Hex strings of equal length compare like numbers. The middle sample must lie between 40 and
  // 80, so the plain inversion of CC, 33, would not do.
  EXPECT_TRUE(Samples(inWhite) > "004000" && Samples(inWhite) < "0080FF") << Samples(inWhite);

  // A stencil has no colours of its own. What is converted is the green fill colour with which it
  // is painted.
  GOImage& stencil = LoadImage(1, 1, "/ImageMask true", "00");
  ASSERT_TRUE(GOConvertImageToColorSpace(stencil, GOSharedDeviceCMYKSpace()));
  EXPECT_TRUE(Near(stencil.GetMaskColor().View(), {1, 0, 1, 0}));
  EXPECT_FALSE(GOConvertImageToColorSpace(stencil, GOSharedDeviceCMYKSpace()));
}

TEST_F(GOConvertImageTest, TheHostsConverterReadsTheImageItselfAndItsFailureChangesNothing) {
  const ManagedColors managed;
  GCColorManipulation::Instance()->SetTopEngine(GCConverterFactory::kCallback);
  GOImage& image = LoadImage(2, 1, rgb_ + "/Mask[0 0 0 0 0 0]", "112233 445566");
  // The engine is chosen but this test has set no callback yet, so the conversion throws. The
  // colour key must still be there afterwards.
  EXPECT_EQ(GetThrownCode([&] { GOConvertImageToColorSpace(image, GOSharedDeviceGraySpace()); }),
            GCSimpleException::kConversionFailed);
  EXPECT_TRUE(image.IsColorMasked());

  // The callback leaves its input values alone and reads the image's source itself. The target has
  // one component, so the output count is the number of pixels; each takes the red of its pixel,
  // 11 and 44.
  GCCallbackConverterFactory::SetCallback(
      [](const GCConversionRequest& request, const GTable<double>&, GTable<double>& out) {
        GTable<double> pixels;
        request.GetSource().GetImageData().source->ReadRow(pixels, out.GetCount());
        for (std::int32_t i = 0; i < out.GetCount(); ++i) out[i] = pixels[3 * i];
        return true;
      });
  EXPECT_TRUE(GOConvertImageToColorSpace(image, GOSharedDeviceGraySpace()));
  // The callback is set through a static function and would outlast this test.
  GCCallbackConverterFactory::SetCallback({});
  EXPECT_EQ(Samples(image), "1144");
}

TEST_F(GOConvertImageTest, CurvesInversionCroppingAndChannels) {
  const auto apply = [&](GOImage& image, std::unique_ptr<GOImageChainingFilter> filter) {
    GOVSamples::Apply(image, std::move(filter));
    return Samples(image);
  };
  const GOTintCreatorFunction mirror;
  const std::string lab = "/ColorSpace[/Lab<</WhitePoint[1 1 1]>>]/BitsPerComponent 8";
  // The curve works on the encoded value: 10 becomes FF - 10 = EF. A null entry, and a component
  // beyond the end of the table, stay as they are.
  EXPECT_EQ(apply(LoadImage(1, 1, lab, "102030"),
                  std::make_unique<GOColorCurveFilter>(GTable<const GFunction*>{&mirror, nullptr})),
            "EF2030");
  EXPECT_EQ(apply(LoadImage(1, 1, lab, "102030"), std::make_unique<GOColorInvertingFilter>()), "EFDFCF");
  // The numbers are the left, top, right and bottom edges, counted from 0 and inclusive: column 1
  // and rows 1 to 2 hold 05 and 08. Edges beyond the image are cut to it, even at the limits of
  // the integer type.
  EXPECT_EQ(apply(LoadImage(3, 3, gray_, "010203040506070809"), std::make_unique<GOImageCropFilter>(1, 1, 1, 2)),
            "0508");
  EXPECT_EQ(apply(LoadImage(3, 3, gray_, "010203040506070809"),
                  std::make_unique<GOImageCropFilter>(INT32_MIN, 2, INT32_MAX, 7)),
            "070809");

  const GOColorSpaceRef gold = Color(Spot("Gold", "0 0 1 0"), "1").GetColorSpace();
  GOImage& image = LoadImage(1, 1, "/ColorSpace[/DeviceN[/Gold/B]/DeviceGray/Identity]/BitsPerComponent 8", "8080");
  GOColorantReplacementMap map;
  map.Put(GBuffer("B"), {gold, 0, GBuffer("Gold")});
  EXPECT_TRUE(GOApplyChannelRemapFilter(image.GetColorSpace(), map, image, gold));
  // Two tints that land on the same ink combine as overprinted layers do: 1 - (1 - 0.502)² =
  // 0.752, which is C0. A plain sum would be full ink.
  EXPECT_EQ(Samples(image), "C0");
}

TEST_F(GOConvertImageTest, DeIndexingCopiesThePalettesBytes) {
  std::string palette, indices;
  for (int i = 0; i < 256; ++i) palette.append(3, static_cast<char>(i)), indices += static_cast<char>(i);
  GOImage& image = LoadImage(
      16, 16,
      "/ColorSpace[/Indexed[/Lab<</WhitePoint[1 1 1]>>] 255<" + Hex(palette) + ">]/BitsPerComponent 8/Mask[1 1]",
      Hex(indices));
  ASSERT_TRUE(GOVSamples::DeIndex(image));
  EXPECT_EQ(Samples(image), Hex(palette));
  // The key named an index, which means nothing once the samples are colours, so it becomes a
  // stencil.
  EXPECT_TRUE(image.IsStencilMasked());
  EXPECT_FALSE(GOVSamples::DeIndex(image));
}

TEST_F(GOConvertImageTest, IndexingRefusesShortDataAndTooManyColoursOrBits) {
  GOColorPalette palette;
  // All calls share one palette, so the checks for 0 also show that a refused call empties what
  // the previous one had left there.
  const auto index = [&](const std::string& samples, GOImageSize size, int components, int bits) {
    return HexOf(
        *GOIndexImageSamples(std::make_unique<GMemoryInStream>(GBuffer(samples)), size, components, bits, palette));
  };
  // Indices are given in the order in which the colours first appear: a is 0 and b is 1.
  EXPECT_EQ(index("abab", {2, 2}, 1, 8), "00010001");
  // Three samples for four pixels: the data comes back as it was. The same goes for 16 bits below,
  // though two colours would fit.
  EXPECT_EQ(index("aba", {2, 2}, 1, 8), "616261");
  EXPECT_EQ(palette.GetCount(), 0);
  EXPECT_EQ(index("aabb", {2, 1}, 1, 16), "61616262");
  EXPECT_EQ(palette.GetCount(), 0);
  std::string colors;
  // Two bytes make a colour, so these are 257 different ones, the last being 00 01. A width of 256
  // just fills the palette and ignores the last colour; a width of 257 needs one index too many.
  for (int i = 0; i <= 256; ++i) colors += {static_cast<char>(i), static_cast<char>(i >> 8)};
  index(colors, {256, 1}, 2, 8);
  EXPECT_EQ(palette.GetCount(), 256);
  EXPECT_EQ(index(colors, {257, 1}, 2, 8), Hex(colors));
  EXPECT_EQ(palette.GetCount(), 0);
}

}  // namespace
