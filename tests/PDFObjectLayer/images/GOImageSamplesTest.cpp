/*
 * Images are loaded from dictionary entries and hexadecimal data, and their pixels are compared as
 * values on a scale where 255 is full. The first tests follow samples through depth, Decode,
 * palette and colour key; later ones put a filter over an image, which stores new data for one
 * placement while its twin on the page keeps the old. Others check how a filter chain is fitted to
 * new data and how JPEG 2000 brings its own depth, palette and opacity. The JPEG 2000 files are
 * made with opj_compress while the tests run.
 */
#include <fstream>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "tests/PDFObjectLayer/images/ImageTest.h"
#include "tests/SourceFolder.h"

namespace {

using Pixels = std::vector<int>;
// Index 0 is red and 1 is blue.
const std::string kTwoColours = "/ColorSpace [/Indexed /DeviceRGB 1 <FF0000 0000FF>]";

class ImageSamples : public ImageTest {
 protected:
  ImageSamples() { GFileSystem::SetSpecialFolder(kICCFolder, GPathName(GetBuildPath("Resources/ICC"))); }
  // The folder is set for the whole process, so it is cleared here to keep it from reaching other
  // tests.
  ~ImageSamples() override { GFileSystem::ClearSpecialFolders(); }

  // The digits of what opj_compress makes of a file with this content.
  std::string CompressJPX(const std::string& name, const std::string& bytes, const std::string& options = "") {
    // The tool tells formats by the extension, so the name must end in that of the content.
    const std::string in = (folder_ / name).GetNative(), out = (folder_ / "image.jp2").GetNative();
    // The temporary stream closes at the end of this statement, so the file is complete before the
    // command reads it.
    std::ofstream(in, std::ios::binary) << bytes;
    // One resolution level suits images of only two by one pixels. The -v makes od print repeated
    // lines in full instead of a star, and a failed compression yields no digits.
    return Run("opj_compress -n 1 -i " + in + " -o " + out + " " + options + " >/dev/null 2>&1 && od -An -v -tx1 " +
               out);
  }
  // The digits are decoded first, then the image. The leading space lets this be appended to other
  // entries.
  static constexpr const char* kJPX = " /Filter [/ASCIIHexDecode /JPXDecode]";
};

TEST_F(ImageSamples, BecomeValuesThroughDepthDecodeAndPalette) {
  const std::string grey = "/ColorSpace /DeviceGray /Width 3 /Height 2 /BitsPerComponent ";
  // Each row starts at a new byte: A0 begins with 101 and 5F with 010, and the remaining bits are
  // padding. Decode [0 2] doubles 0x10 to 32 and cuts 0x80 to 255. An index past the palette, such
  // as 7, takes the last colour. Lab components are also multiplied by 255 but not cut, hence 100
  // * 255 = 25500. Unsupported depths give no pixels, nor does the huge CMYK image, whose rows of
  // 128000000000 bits overflow 32-bit arithmetic.
  const struct {
    std::string entries, data;
    Pixels values;
  } cases[] = {
      {grey + "1", "A0 5F", {255, 0, 255, 0, 255, 0}},
      {grey + "1 /Decode [1 0]", "A0 5F", {0, 255, 0, 255, 0, 255}},
      {grey + "2", "1B E4", {0, 85, 170, 255, 170, 85}},
      {grey + "4", "012F 345F", {0, 17, 34, 51, 68, 85}},
      {grey + "8 /Decode [0 2]",
       "00 10 80 FF 01 02 EE EE",
       {0, 32, 255, 255, 2, 4}},                           // clamped; nothing beyond the end
      {grey + "8 /Decode [1]", "00 10 80", {0, 16, 128}},  // incomplete Decode and data
      {grey + "16", "0000 8080 FFFF 01", {0, 128, 255}},
      {grey + "32", "00000000 80808080 FFFFFFFF", {0, 128, 255}},
      {grey + "3", "FFFFFF", {}},
      {grey + "-8", "FFFFFF", {}},
      {"/ImageMask true /Width 3 /Height 1", "A0", {255, 0, 255}},
      {"/Width 2 /Height 1 /BitsPerComponent 1 " + kTwoColours, "40", {255, 0, 0, 0, 0, 255}},
      {"/Width 2 /Height 1 /BitsPerComponent 1 /Decode [1 0] " + kTwoColours, "40", {0, 0, 255, 255, 0, 0}},
      {"/Width 1 /Height 1 /BitsPerComponent 8 " + kTwoColours, "07", {0, 0, 255}},
      {"/Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace [/Lab << /WhitePoint [1 1 1] >>]",
       "FF 00 FF",
       {25500, -25500, 25500}},
      {"/Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace << /PatternType 2 /Shading << /ShadingType 9 >> >>",
       "FF",
       {}},
      {"/Width 2000000000 /Height 2000000000 /BitsPerComponent 16 /ColorSpace /DeviceCMYK", "FF", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(PixelsOf(LoadImage(c.entries, c.data)), c.values) << c.entries;
}

TEST_F(ImageSamples, AColourKeyAddsAnOpacityAndBecomesAStencil) {
  // The key is compared with the samples as stored, before Decode or palette. In the first row 1,
  // 2, 3 lie within 0 to 5 and get opacity 0, though their decoded values are 254, 253, 252; the 6
  // in the second pixel lies outside and makes it opaque.
  const struct {
    std::string entries, data;
    Pixels values;
  } cases[] = {
      {"/BitsPerComponent 8 /ColorSpace /DeviceRGB /Decode [1 0 1 0 1 0] /Mask [0 5 0 5 0 5]",
       "010203 010206",
       {254, 253, 252, 0, 254, 253, 249, 255}},
      {"/BitsPerComponent 16 /ColorSpace /DeviceGray /Mask [40000 65535]", "C3C3 0000", {195, 0, 0, 255}},
      {"/BitsPerComponent 1 /Mask [1 1] " + kTwoColours, "80", {0, 0, 255, 0, 255, 0, 0, 255}},
  };
  for (const auto& c : cases) {
    GOImage& image = LoadImage("/Width 2 /Height 1 " + c.entries, c.data);
    GTable<std::int32_t> key;
    ASSERT_TRUE(image.GetColorMask(key));
    GOImageFilterSource source(image);
    source.SetColorKeyMask(key);
    // Two pixels are expected, so half of the values is the number of components, opacity
    // included.
    EXPECT_EQ(source.GetComponentCount(), static_cast<int>(c.values.size() / 2));
    EXPECT_EQ(ReadValues(source), c.values) << c.entries;

    ASSERT_TRUE(image.ConvertColorMaskToStencil());
    // The key is gone after the conversion, so a second one has nothing to do.
    EXPECT_FALSE(image.IsColorMasked() || image.ConvertColorMaskToStencil());
    // In a stencil 255 hides a pixel, the reverse of the opacity above.
    EXPECT_EQ(PixelsOf(dynamic_cast<GOImageResource&>(*image.GetStencilMask())), (Pixels{255, 0}));
    // The other placement keeps its key, so the conversion must not alter the image they shared.
    EXPECT_TRUE(Twin().IsColorMasked());
  }
}

TEST_F(ImageSamples, AnIncompleteColourKeyHidesNothing) {
  GOImage& image =
      LoadImage("/Width 2 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceRGB /Mask [0 255]", "010203 0102FF");
  // The key has one range for three components. Conversion still succeeds, with a stencil that
  // lets both pixels show.
  ASSERT_TRUE(image.ConvertColorMaskToStencil());
  EXPECT_EQ(PixelsOf(dynamic_cast<GOImageResource&>(*image.GetStencilMask())), (Pixels{0, 0}));
}

TEST_F(ImageSamples, CanBeSkippedAndPackedAgain) {
  GOImage& image = LoadImage("/ColorSpace /DeviceGray /Width 9 /Height 2 /BitsPerComponent 1", "AAFF 557F");
  auto source = std::make_unique<GOImageFilterSource>(image);
  // This passes the whole first row of 9 and 6 pixels of the second, without taking the padding
  // between them for pixels.
  EXPECT_EQ(source->SkipPixels(15), 15);
  EXPECT_EQ(ReadValues(*source), (Pixels{0, 255, 0}));
  // The source is at its end, and the number of pixels really skipped is 0.
  EXPECT_EQ(source->SkipPixels(1), 0);
  GOImageFilterSink sink(std::move(source));
  for (int round = 0; round < 2; ++round) {
    // The source was already read to its end, so even the first round depends on the rewind.
    sink.Rewind();
    Pixels bytes;
    for (std::uint8_t byte; sink.ReadInto(&byte, 1) == 1;) bytes.push_back(byte);
    // The padding is written as zeros: FF held one pixel and returns as 80, and 7F as 00.
    EXPECT_EQ(bytes, (Pixels{0xAA, 0x80, 0x55, 0x00}));
  }
  GOImageSampleEncoder encoder(*image.GetColorSpace(), 16);
  // Values outside 0 to 1 are cut and NaN becomes 0, while 0.5 * 65535 = 32767.5 rounds up to
  // 0x8000. The expected text needs its length because it contains zero bytes.
  EXPECT_EQ(encoder.Encode(std::vector<double>{-1, 0.5, 1e300, NAN}).View(),
            std::string_view("\0\0\x80\0\xFF\xFF\0\0", 8));
}

TEST_F(ImageSamples, AFilterChangesOnePlacement) {
  GOImage& image = LoadImage(
      "/ColorSpace /DeviceGray /Width 3 /Height 1 /BitsPerComponent 4 /Decode [1 0] /Interpolate true", "012F");
  // A filter that changes nothing is refused and must not mark the page as modified.
  EXPECT_FALSE(image.ApplyFilter(std::make_unique<GOImageChainingFilter>()));
  EXPECT_FALSE(Page().GetContent()->IsModified());
  EXPECT_TRUE(image.ApplyFilter(std::make_unique<InvertingFilter>()));
  // Decode turns samples 0, 1 and 2 into 255, 238 and 221, and inversion gives 0, 17 and 34.
  EXPECT_EQ(PixelsOf(image), (Pixels{0, 17, 34}));
  EXPECT_EQ(PixelsOf(Twin()), (Pixels{255, 238, 221}));
  // The new samples already include the effect of Decode, which would be applied twice if it
  // stayed.
  EXPECT_TRUE(image.GetImageResource().GetDecode().IsEmpty() && image.GetInterpolate());
  EXPECT_TRUE(Page().GetContent()->IsModified());
}

TEST_F(ImageSamples, AnIndexedImageIsFilteredByItsPaletteWhereThatIsPossible) {
  const std::string entries = "/Width 2 /Height 1 /BitsPerComponent 1 " + kTwoColours;
  const Pixels inverted{0, 255, 255, 255, 255, 0};
  GOImage& image = LoadImage(entries, "40");
  // Only the two palette entries are inverted; the indices and the colour space family stay.
  EXPECT_TRUE(image.ApplyFilter(std::make_unique<InvertingFilter>()));
  EXPECT_EQ(image.GetColorSpace()->GetFamily(), GOColorSpaceResource::kIndexed);
  EXPECT_EQ(PixelsOf(image), inverted);
  // This filter does not allow the palette to be used, so the pixels are written out as RGB with
  // the same result.
  EXPECT_TRUE(Twin().ApplyFilter(std::make_unique<InvertingFilter>(false)));
  EXPECT_EQ(Twin().GetColorSpace()->GetFamily(), GOColorSpaceResource::kDeviceRGB);
  EXPECT_EQ(PixelsOf(Twin()), inverted);
  // Its key names indices, and an image without pixels would be stored empty.
  EXPECT_FALSE(LoadImage(entries + " /Mask [1 1]", "40").ApplyFilter(std::make_unique<InvertingFilter>(false)));
  EXPECT_FALSE(LoadImage("/Width 2 /Height 1 /BitsPerComponent 3 /ColorSpace /DeviceGray", "40")
                   .ApplyFilter(std::make_unique<InvertingFilter>()));
}

TEST_F(ImageSamples, FiltersAreAdaptedToNewDataAndTheCallersStay) {
  const GOColorSpaceRef rgb = Factory().GetDeviceRGBSpace<GOColorSpaceResource>();
  // The chain is given by value, and the first filter of the adapted one is returned.
  const auto adapt = [&](const GAFilter& filter, GOImageSize size, int components, int bits) {
    return GOImageInterface::AdjustFilterChain({filter}, size, components, bits, rgb.Get())[0];
  };
  const GAFilter jpeg = GADCTFilterImp::Create(-1, 1, 1, 1, 60), fax = GACCITTFilterImp::Create(-1);
  // Sixteen bits do not fit this JPEG filter, and 66667 columns exceed the 65535 that JPEG can
  // express, so both fall back to Flate.
  EXPECT_EQ(adapt(jpeg, {40, 40}, 3, 16).GetFilterType(), kGAFlateFilter);
  EXPECT_EQ(adapt(jpeg, {66667, 1}, 3, 8).GetFilterType(), kGAFlateFilter);
  // The colour transform is used at 40 by 40 but not when one side is only 20; the quality of the
  // given filter is kept in either case.
  EXPECT_EQ(adapt(jpeg, {40, 40}, 3, 8).GetColorTransform(false), 1);
  EXPECT_EQ(adapt(jpeg, {20, 40}, 3, 8).GetColorTransform(false), 0);
  EXPECT_EQ(adapt(jpeg, {20, 40}, 3, 8).GetQuality(), 60);
  const GOColorSpaceRef icc =
      LoadImage("/ColorSpace [/ICCBased 11 0 R]", "", StreamObject(11, "/N 3", "")).GetColorSpace();
  // An ICC space of three components is treated like RGB.
  EXPECT_EQ(GOImageInterface::AdjustFilterChain({jpeg}, {40, 40}, 3, 8, icc.Get())[0].GetColorTransform(false), 1);
  const GAFilter jpx = GAJPXFilterImp::CreateDefault();
  // Firefox would look for the size of the image in a profile that stands before its data.
  for (const auto& [components, code] : {std::pair(1, 17), {3, 16}, {4, 12}}) {
    const GAFilter filter = GOImageInterface::AdjustFilterChain({jpx}, {99, 99}, components, 8, icc.Get())[0];
    EXPECT_EQ(filter.GetImp()->AsJPX()->colorSpaceCode, code);
  }
  const GOColorSpaceRef damaged =
      LoadImage("/ColorSpace [/ICCBased 11 0 R]", "", StreamObject(11, "/N 3 /Alternate /Foo", "")).GetColorSpace();
  // With an unusable Alternate the space cannot be taken for RGB, so the transform stays off.
  EXPECT_EQ(GOImageInterface::AdjustFilterChain({jpeg}, {40, 40}, 3, 8, damaged.Get())[0].GetColorTransform(false), 0);
  EXPECT_EQ(adapt(fax, {9, 2}, 1, 8).GetFilterType(), kGAFlateFilter);
  // The width of the new image replaces the columns, while the filter passed in keeps its 1728.
  EXPECT_EQ(adapt(fax, {9, 2}, 1, 1).GetImp()->AsCCITT()->columns, 9);
  EXPECT_EQ(fax.GetImp()->AsCCITT()->columns, 1728);
  EXPECT_EQ(adapt(jpx, {9, 2}, 3, 8).GetImp()->AsJPX()->colorSpaceCode, 16);
  // A tiny image is stored without loss, a larger one is not.
  EXPECT_TRUE(adapt(jpx, {9, 2}, 3, 8).GetEncodeLosslessly());
  EXPECT_FALSE(adapt(jpx, {99, 99}, 3, 8).GetEncodeLosslessly());
  EXPECT_EQ(adapt(jpx, {99, 99}, 3, 4).GetFilterType(), kGAFlateFilter);
  // pdfTeX names the filter "None" for whatever rows a PNG has. As such a photo would take twice the room.
  const GAFilter png = GAFlateFilterImp::Create(10), plain = GAFlateFilterImp::Create();
  EXPECT_EQ(adapt(png, {9, 2}, 3, 8).GetImp()->AsFlate()->predictor, 14);
  // One-bit samples keep the predictor they came with, and a filter without prediction gets none.
  EXPECT_EQ(adapt(png, {9, 2}, 1, 1).GetImp()->AsFlate()->predictor, 10);
  EXPECT_EQ(adapt(plain, {9, 2}, 3, 8).GetImp()->AsFlate()->predictor, 1);
  // Some viewers would take one of two inks for opacity, and show nothing of five.
  EXPECT_EQ(adapt(jpx, {99, 99}, 2, 8).GetFilterType(), kGAFlateFilter);
  EXPECT_EQ(adapt(jpx, {99, 99}, 5, 8).GetFilterType(), kGAFlateFilter);
}

TEST_F(ImageSamples, JPEG2000GreyKeepsItsValuesHoweverOftenItIsStored) {
  GOImage& image = LoadImage("/Width 64 /Height 64" + std::string(kJPX),
                             CompressJPX("grey.pgm", "P5\n64 64\n255\n" + std::string(64 * 64, '\x80')));
  // The dictionary states no depth, so this comes from the JPEG 2000 data.
  EXPECT_EQ(image.GetBitsPerComponent(), 8);
  for (int round = 0; round < 3; ++round) {
    // Inverting swaps 128 and 127, so the rounds see 128, 127, 128. Loss or an offset in storing
    // would show as another value in a later round.
    EXPECT_EQ(PixelsOf(image), Pixels(64 * 64, round % 2 ? 127 : 128));
    EXPECT_TRUE(image.ApplyFilter(std::make_unique<InvertingFilter>()));
  }
}

TEST_F(ImageSamples, JPEG2000OfAnOddDepthComesInTheNextOne) {
  // A maximum of 4095 means 12 bits, written as two bytes with the high one first. 0x0808 is 2056,
  // and 2056 * 255 / 4095 is about 128.
  GOImage& image = LoadImage("/Width 2 /Height 1" + std::string(kJPX),
                             CompressJPX("deep.pgm", std::string("P5\n2 1\n4095\n\x08\x08\x0F\xFF")));
  EXPECT_EQ(image.GetBitsPerComponent(), 16);
  EXPECT_EQ(PixelsOf(image), (Pixels{128, 255}));
}

TEST_F(ImageSamples, TheOpacityOfJPEG2000IsNoColourAndBecomesASoftMask) {
  // The fourth byte of each pixel is its opacity, 16 and 32.
  const std::string digits = CompressJPX(
      "alpha.pam", "P7\nWIDTH 2\nHEIGHT 1\nDEPTH 4\nMAXVAL 255\nTUPLTYPE RGB_ALPHA\nENDHDR\n\1\2\3\x10\4\5\6\x20");
  GOImage& image = LoadImage("/Width 2 /Height 1 /SMaskInData 1" + std::string(kJPX), digits);
  EXPECT_EQ(image.GetColorSpace()->GetFamily(), GOColorSpaceResource::kICCBased);
  EXPECT_EQ(PixelsOf(image), (Pixels{1, 2, 3, 4, 5, 6}));
  const GADoc doc = image.GetImageResource().GetObject().GetDoc();
  // The flag is cleared so that the check below sees only what reading the opacity does.
  doc.SetModified(false);
  EXPECT_TRUE(image.GetImageResource().CreateSoftMaskFromData());
  EXPECT_FALSE(doc.IsModified()) << "by a look at the opacity";
  ASSERT_TRUE(image.ApplyFilter(std::make_unique<InvertingFilter>()));
  EXPECT_EQ(PixelsOf(image), (Pixels{254, 253, 252, 251, 250, 249}));
  // The filter inverts colours but leaves the opacity as it was.
  EXPECT_EQ(PixelsOf(dynamic_cast<GOImageResource&>(*image.GetSoftMask())), (Pixels{16, 32}));
  // The new data holds no opacity any more, so the entry that points to it there must go.
  EXPECT_FALSE(image.GetImageResource().GetDictionary().Contains("SMaskInData"_name));
}

TEST_F(ImageSamples, AJPEG2000PaletteIsReadByItsMapping) {
  // The length of 13 is needed because the first pixel is a zero byte, at which the literal would
  // otherwise end.
  std::string stream = CompressJPX("indices.pgm", std::string("P5\n2 1\n255\n\0\1", 13));
  std::erase_if(stream, [](char c) { return !std::isxdigit(c); });
  // What precedes the start of the codestream are the boxes of opj_compress, which are replaced by
  // handmade ones.
  stream.erase(0, stream.find("ff4fff51"));
  // The columns of the palette are green, blue, red.
  const auto file = [&](const std::string& mapping) {
    // The lengths are fixed: 0x55 is 8 + 22 + 15 + 20 + 20 bytes for the header and its four
    // boxes, so a mapping must have three entries of four bytes. The zero length of the last box
    // lets it run to the end.
    return "0000000c 6a502020 0d0a870a 00000014 66747970 6a703220 00000000 6a703220 00000055 6a703268"
           "00000016 69686472 00000001 00000002 0001 07 07 00 00  0000000f 636f6c72 01 00 00 00000010"
           "00000014 70636c72 0002 03 070707 010203 040506  00000014 636d6170" +
           mapping + "00000000 6a703263" + stream;
  };
  // An entry ends in the palette column for its channel. Columns 2, 0, 1 turn the row 1, 2, 3 into
  // 3, 1, 2.
  const std::string entries = "/Width 2 /Height 1" + std::string(kJPX), good = file("00000102 00000100 00000101");
  EXPECT_EQ(PixelsOf(LoadImage(entries, good)), (Pixels{3, 1, 2, 6, 4, 5}));
  EXPECT_EQ(Twin().GetColorSpace()->GetFamily(), GOColorSpaceResource::kIndexed);
  EXPECT_EQ(PixelsOf(LoadImage(entries + " /ColorSpace /DeviceRGB", good)), (Pixels{3, 1, 2, 6, 4, 5}));
  // The bare codestream has no palette, so the indices themselves come out as grey.
  EXPECT_EQ(PixelsOf(LoadImage(entries, stream)), (Pixels{0, 1})) << "without any boxes";
  // Column 3 does not exist in a palette of three columns, counted from 0, and asking for the
  // colour space fails.
  EXPECT_EQ(CodeOf([&] { LoadImage(entries, file("00000103 00000100 00000101")).GetColorSpace(); }), 1116001);
}

}  // namespace
