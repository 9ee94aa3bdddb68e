/*
 * Checks the JPEG decoder and encoder against each other and against the djpeg and cjpeg tools.
 * Helpers make wavy pixels, wrap them as image files or run them through GDCTEncode, and the tests
 * read GDCTDecode to its end and compare bytes. The decoder must match djpeg exactly, while a trip
 * through the lossy encoder is held to a greatest difference per byte. Further tests cover colour
 * transforms, truncated or hostile data, rewinding, cloning and the error codes that callers get.
 */
#include "BasicFrameworkCoreLayer/codecs/GDCTStream.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

namespace {

// Neither size is a multiple of 8 (157 = 19 * 8 + 5, 93 = 11 * 8 + 5), so the right and bottom
// blocks are only partly filled by the image.
constexpr std::int32_t kWidth = 157, kHeight = 93;

// Soft waves, another one for each component.
std::string MakePhotoPixels(std::int32_t components) {
  std::string pixels;
  for (std::int32_t y = 0; y < kHeight; ++y) {
    for (std::int32_t x = 0; x < kWidth; ++x) {
      for (std::int32_t c = 0; c < components; ++c) {
        // The two waves add at most 120 to either side of 128, so values stay within 8 to 248 and
        // the cast never wraps.
        pixels += static_cast<char>(128 + std::lround(60 * std::sin(x / (9.0 + c)) + 60 * std::cos(y / (7.0 + 2 * c))));
      }
    }
  }
  return pixels;
}

std::string MakeImageFile(std::int32_t components) {
  return (components == 3 ? "P6\n" : "P5\n") + std::to_string(kWidth) + " " + std::to_string(kHeight) + "\n255\n" +
         MakePhotoPixels(components);
}

// The header ends with the greatest value, "255\n". Its first occurrence is the right one because
// neither 157 nor 93 contains it.
std::string WithoutImageHeader(const std::string& file) { return file.substr(file.find("255\n") + 4); }

std::string Encode(const std::string& pixels, std::int32_t width, std::int32_t height, std::int32_t components,
                   std::int32_t transform = -1, std::int32_t quality = 95) {
  GDCTEncode encode(Over(pixels), width, height, components, transform, quality);
  return ReadRest(encode, 1000);
}

std::string MakeJPEG() { return Encode(MakePhotoPixels(3), kWidth, kHeight, 3); }

// A JPEG segment is a two-byte marker and a big-endian length that counts itself but not the
// marker, hence the 2 added. Only the low length byte is read, which is enough for a short
// segment. The marker must be present.
std::string WithoutAdobeMarker(std::string jpeg) {
  const std::size_t marker = jpeg.find("\xFF\xEE");
  return jpeg.erase(marker, 2 + static_cast<std::size_t>(jpeg[marker + 3]));
}

int GetGreatestDifference(const std::string& a, const std::string& b) {
  // Strings of unequal length yield 256, more than two bytes can ever differ, so they fail every
  // bound used here.
  int difference = a.size() == b.size() ? 0 : 256;
  for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
    // Without the casts a signed char would make 0xFF and 0x00 differ by 1 instead of 255.
    difference = std::max(difference, std::abs(static_cast<std::uint8_t>(a[i]) - static_cast<std::uint8_t>(b[i])));
  }
  return difference;
}

TEST(GDCTDecode, DeliversThePixelsOfDjpeg) {
  const ToolFolder folder;
  folder.Write("3", MakeImageFile(3));
  folder.Write("1", MakeImageFile(1));
  // Each entry ends with the name of the input file, "3" or "1" after its number of components;
  // what stands before it are options of cjpeg.
  for (const char* options : {"3", "1", "-rgb 3", "-sample 1x1 3", "-sample 2x1 3", "-restart 1 3", "-progressive 3",
                              "-arithmetic 3", "-optimize -quality 20 3"}) {
    ASSERT_TRUE(folder.Run(std::string("cjpeg -outfile jpeg ") + options + " && djpeg -outfile pixels jpeg"));
    GDCTDecode decode(Over(folder.Read("jpeg")));
    EXPECT_TRUE(ReadRest(decode, 1000) == WithoutImageHeader(folder.Read("pixels"))) << options;
  }
}

TEST(GDCTDecode, PassesOverWhatStandsBeforeTheImage) {
  const std::string jpeg = MakeJPEG();
  GDCTDecode plain(Over(jpeg));
  const std::string pixels = ReadRest(plain, 1000);
  for (const char* front : {"\r\n", " ", " \n\n", "junk"}) {
    GDCTDecode decode(Over(front + jpeg));
    EXPECT_TRUE(ReadRest(decode, 1000) == pixels) << front;
  }
  // Skipping must end with an error when no image follows at all.
  GDCTDecode none(Over("junk"));
  EXPECT_THROW(ReadRest(none, 1000), GSimpleException);
}

TEST(GDCTDecode, TakesTheHeightFromTheCallerWhereTheDataLeaveItOpen) {
  std::string jpeg = MakeJPEG();
  GDCTDecode plain(Over(jpeg));
  const std::string pixels = ReadRest(plain, 1000);
  // Behind the frame marker stand two bytes of length and one of precision, so the height lies 5
  // bytes in. Zero there means that the frame header leaves it open.
  jpeg.replace(jpeg.find("\xFF\xC0") + 5, 2, 2, '\0');
  GDCTDecode decode(Over(jpeg), -1, kHeight), unknown(Over(jpeg));
  EXPECT_TRUE(ReadRest(decode, 1000) == pixels);
  EXPECT_THROW(ReadRest(unknown, 1000), GSimpleException);
}

TEST(GDCTDecode, TransformsColoursAsTheMarkerOrTheCallerSays) {
  struct Case {
    std::string pixel;
    std::int32_t encodeTransform;
    bool marker;
    std::int32_t transform;
    std::string decoded;
  };
  // The same colour in four forms: RGB 200, 100, 50 is 124, 86, 182 as YCbCr. The CMY values are
  // 255 minus the RGB ones, so they transform to the same three bytes, and the fourth component
  // passes unchanged.
  const std::string rgb = "\xC8\x64\x32", ycc = "\x7C\x56\xB6", cmyk = "\x37\x9B\xCD\x1E", ycck = ycc + "\x1E";
  // With the marker present its word beats the caller's, as the first two cases show. Without it
  // the caller's 0 or 1 decides, and -1 means transforming three components but not four. One or
  // two components are never transformed.
  const Case cases[] = {
      {rgb, 1, true, 0, rgb},        {ycc, 0, true, 1, ycc},
      {rgb, 1, false, 0, ycc},       {rgb, 1, false, 1, rgb},
      {rgb, -1, false, -1, rgb},     {cmyk, 1, true, 0, cmyk},
      {cmyk, 0, true, 1, cmyk},      {cmyk, 1, false, -1, ycck},
      {cmyk, 1, false, 0, ycck},     {cmyk, 1, false, 1, cmyk},
      {cmyk, -1, true, 1, cmyk},     {cmyk, -1, false, -1, cmyk},
      {"\x50", 1, false, 1, "\x50"}, {"\x50\x90", -1, true, -1, "\x50\x90"},
  };
  for (const Case& c : cases) {
    std::string pixels, expected;
    // A block of 8 by 8 equal pixels loses next to nothing to quantisation, so a wrong transform
    // stands out clearly from the 2 allowed for rounding.
    for (int i = 0; i < 64; ++i) pixels += c.pixel, expected += c.decoded;
    std::string jpeg = Encode(pixels, 8, 8, static_cast<std::int32_t>(c.pixel.size()), c.encodeTransform);
    if (!c.marker) jpeg = WithoutAdobeMarker(jpeg);
    // The length is given because the segment contains zero bytes, at which a C string would end.
    const std::string jfif("\xFF\xE0\0\x10JFIF\0\1\1\0\0\1\0\1\0\0", 18);  // says nothing of it
    // The insertion changes jpeg itself, right behind the two-byte start marker, so the decoder of
    // the plain data has to be declared first.
    GDCTDecode decode(Over(jpeg), c.transform), marked(Over(jpeg.insert(2, jfif)), c.transform);
    EXPECT_LE(GetGreatestDifference(ReadRest(decode), expected), 2) << &c - cases;
    EXPECT_LE(GetGreatestDifference(ReadRest(marked), expected), 2) << &c - cases;
  }
}

TEST(GDCTEncode, KeepsBlackAndWhiteAtEveryQuality) {
  for (const std::int32_t components : {1, 3, 4}) {
    for (const char level : {'\x00', '\xFF'}) {
      const std::string flat(64 * components, level);
      // A flat block consists of its mean alone. Coarse quantisation could shift that mean and
      // turn black or white into grey, so equality is exact even at quality 0.
      for (std::int32_t quality = 0; quality <= 95; ++quality) {
        GDCTDecode decode(Over(Encode(flat, 8, 8, components, -1, quality)));
        EXPECT_TRUE(ReadRest(decode) == flat) << components << " components, quality " << quality;
      }
    }
  }
}

TEST(GDCTEncode, KeepsTheEdgesOfColoursAtTheBestQuality) {
  constexpr std::int32_t kSize = 33;
  for (const std::int32_t components : {3, 4}) {
    std::string disc;
    for (std::int32_t i = 0; i < kSize * kSize; ++i) {
      const std::int32_t x = i % kSize - kSize / 2, y = i / kSize - kSize / 2;
      // The disc has a radius of 10 around the centre at (16, 16). The fourth byte is cut off
      // again where there are only three components.
      const std::string colour = x * x + y * y < 100 ? "\xE6\x28\x1E\x10" : "\x5A\x8C\xD2\x10";
      disc += colour.substr(0, static_cast<std::size_t>(components));
    }
    // Transform 1 sends the colours through a luma and chroma form. Chroma stored at a lower
    // resolution would smear across the sharp edge and exceed the bound of 30.
    GDCTDecode decode(Over(Encode(disc, kSize, kSize, components, 1, 95)));
    EXPECT_LE(GetGreatestDifference(ReadRest(decode), disc), 30) << components;
  }
}

TEST(GDCTDecode, CompletesTruncatedImagesAndTells) {
  const std::string jpeg = MakeJPEG();
  // The whole image, the image without its two-byte end marker, and half of it.
  for (const std::size_t length : {jpeg.size(), jpeg.size() - 2, jpeg.size() / 2}) {
    const GDamageWatch watch;
    // The flag is global, so it is set again for each length; otherwise one truncated image would
    // spoil the result of the next.
    GDCTDataComplete = true;
    GDCTDecode decode(Over(jpeg.substr(0, length)));
    const std::string pixels = ReadRest(decode, kWidth * kHeight * 3 + 1);
    EXPECT_EQ(pixels.size(), std::size_t{kWidth * kHeight * 3});
    // Only the first 8 rows are compared, since half of the data still covers them; what is filled
    // in further down may look different.
    EXPECT_LE(GetGreatestDifference(pixels.substr(0, kWidth * 8 * 3), MakePhotoPixels(3).substr(0, kWidth * 8 * 3)),
              40);
    decode.Rewind();
    EXPECT_EQ(GDCTDataComplete, length == jpeg.size());
    // A missing end marker alone makes the data incomplete but is not reported as damage.
    EXPECT_EQ(watch.HasSeenDamage(), length < jpeg.size() - 2);
  }
}

TEST(GDCTDecode, ClonesAndRewindsInsideARow) {
  const std::string jpeg = MakeJPEG();
  GDCTDecode decode(Over(jpeg));
  const std::string pixels = ReadRest(decode, 100000);
  std::uint8_t byte;
  // A count of 0 tells the two states apart: -1 at the end, 0 while pixels remain.
  EXPECT_EQ(decode.ReadInto(&byte, 0), -1);
  decode.Rewind();
  EXPECT_EQ(decode.ReadInto(&byte, 0), 0);
  // A row has 157 * 3 = 471 bytes, so 5000 stops 290 bytes into the eleventh row, in the middle of
  // a pixel.
  EXPECT_EQ(decode.Skip(5000), 5000);
  const std::unique_ptr<GInStream> clone = decode.Clone();
  EXPECT_TRUE(ReadRest(decode, 1) == pixels.substr(5000));
  EXPECT_TRUE(ReadRest(*clone, 700) == pixels.substr(5000));
}

TEST(GDCTDecode, FailsUntilItIsRewound) {
  const std::string jpeg = MakeJPEG();
  std::string twice = jpeg;  // a second start of an image inside the first
  twice.replace(jpeg.find("\xFF\xDA"), 2, "\xFF\xD8");
  GBuffer out;
  for (const std::string& data : {std::string("no image"), std::string(), twice}) {
    GDCTDecode decode(Over(data));
    for (int i = 0; i < 3; ++i) {
      EXPECT_EQ(CodeOf([&] { decode.Read(out, 10); }), GErrorCode::kJPEG);
      // The second read shows that the failure lasts, the third that rewinding starts afresh and
      // meets the same bad data.
      if (i == 1) decode.Rewind();
    }
  }
  // The error of the source comes through unchanged the first time; after that the decoder itself
  // counts as failed and reports kJPEG.
  GDCTDecode decode(std::make_unique<FailingStream>(jpeg.substr(0, jpeg.size() / 2)));
  EXPECT_EQ(CodeOf([&] { ReadRest(decode); }), GErrorCode::kReadFailed);
  EXPECT_EQ(CodeOf([&] { ReadRest(decode); }), GErrorCode::kJPEG);
}

// A few hundred bytes that claim a progressive image of the greatest size must not take its memory.
TEST(GDCTDecode, GivesUpOnImagesThatTheDataCannotFill) {
  const ToolFolder folder;
  folder.Write("3", MakeImageFile(3));
  ASSERT_TRUE(folder.Run("cjpeg -progressive -outfile jpeg 3"));
  std::string jpeg = folder.Read("jpeg");
  // Height and width follow each other 5 bytes behind the marker; both become 0xFFDC, which is
  // 65500.
  jpeg.replace(jpeg.find("\xFF\xC2") + 5, 4, "\xFF\xDC\xFF\xDC");
  GDCTDecode decode(Over(jpeg));
  GBuffer out;
  EXPECT_EQ(CodeOf([&] { decode.Read(out, 10); }), GErrorCode::kJPEG);
}

TEST(GDCTEncode, DjpegReadsItsOutput) {
  const ToolFolder folder;
  for (const std::int32_t components : {1, 3}) {
    const std::string pixels = MakePhotoPixels(components);
    const std::string jpeg = Encode(pixels, kWidth, kHeight, components);
    EXPECT_EQ(jpeg.substr(0, 4), "\xFF\xD8\xFF\xEE");
    EXPECT_EQ(jpeg.find("JFIF"), std::string::npos);
    folder.Write("jpeg", jpeg);
    ASSERT_TRUE(folder.Run("djpeg -outfile pixels jpeg"));
    EXPECT_LE(GetGreatestDifference(WithoutImageHeader(folder.Read("pixels")), pixels), 8) << components;
    // Quality 120 gives the same bytes as the default of 95, so larger values are cut to that.
    // Negative ones are accepted too and give a far smaller file.
    EXPECT_TRUE(Encode(pixels, kWidth, kHeight, components, -1, 120) == jpeg);
    EXPECT_LT(Encode(pixels, kWidth, kHeight, components, -1, -5).size(), jpeg.size() / 3);
  }
}

TEST(GDCTEncode, NeedsAllRows) {
  const std::string pixels = MakePhotoPixels(3);
  // One row more than the pixels fill is an early end of the source, whereas impossible sizes are
  // errors of the JPEG side.
  EXPECT_EQ(CodeOf([&] { Encode(pixels, kWidth, kHeight + 1, 3); }), GErrorCode::kUnexpectedEnd);
  EXPECT_EQ(CodeOf([&] { Encode(pixels, kWidth, 0, 3); }), GErrorCode::kJPEG);
  EXPECT_EQ(CodeOf([&] { Encode(pixels, -1, 1, 3); }), GErrorCode::kJPEG);
  // The source fails before it has given all 43803 bytes, and its own error must win over
  // kUnexpectedEnd.
  GDCTEncode encode(std::make_unique<FailingStream>(pixels.substr(9999)), kWidth, kHeight, 3, -1, 50);
  EXPECT_EQ(CodeOf([&] { ReadRest(encode); }), GErrorCode::kReadFailed);
}

}  // namespace
