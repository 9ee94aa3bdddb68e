/*
 * Checks that fixes to images leave a page looking as it did. A test loads a small PDF built from
 * generated samples, renders it, runs one or more fixes named by a settings string, renders again
 * and bounds the mean difference of the bytes. Loading comes anew for each case because a run
 * alters the document that is rendered next. Two tests look elsewhere: one at the encoded length,
 * one at the file name stored with an image.
 */
#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class ImageFixesTest : public ConversionTest {
 protected:
  // Demanding a hit keeps a test from passing just because the fix found nothing to do and the
  // picture stayed the same.
  void Run(const std::string& fix) {
    const RunResult result = RunVisitors(Document(), MakeVisitors(fix));
    EXPECT_GT(result.hits, 0) << fix;
    EXPECT_EQ(result.failures, 0) << result.GetText();
  }
  // 40 x 40 pixels of a slope, half transparent by a round mask of finer pixels.
  void LoadMaskedImage() {
    std::string pixels, mask;
    for (int y = 0; y < 40; ++y) {
      // The slopes end at 39 * 6 = 234, so no sample wraps around within its byte.
      for (int x = 0; x < 40; ++x) pixels += {static_cast<char>(x * 6), static_cast<char>(y * 6), '\x40'};
    }
    for (int y = 0; y < 80; ++y) {
      // The disc has a radius of 30 mask samples, since 900 is 30 squared. Two mask samples span
      // one pixel, so the edge is lost if the mask is reduced to the size of the image.
      for (int x = 0; x < 80; ++x) mask += (x - 40) * (x - 40) + (y - 40) * (y - 40) < 900 ? '\xFF' : '\0';
    }
    Load("200 0 0 200 0 0 cm /I Do & res XObject /I 10 0 R" +
         Image(10, 40, 40, "/BitsPerComponent 8/ColorSpace/DeviceRGB/SMask 11 0 R", Hex(pixels)) +
         Image(11, 80, 80, "/BitsPerComponent 8/ColorSpace/DeviceGray", Hex(mask)));
  }
  // Pictures of different length count as 255, the largest difference there can be. Two empty ones
  // give 0 / 0, which is not a number and fails every upper limit.
  static double MeanDifference(const std::string& a, const std::string& b) {
    double sum = 0;
    for (std::size_t i = 0; i < a.size() && i < b.size(); ++i) {
      sum += std::abs(static_cast<unsigned char>(a[i]) - static_cast<unsigned char>(b[i]));
    }
    return a.size() == b.size() ? sum / static_cast<double>(a.size()) : 255;
  }
};

TEST_F(ImageFixesTest, CompressedAndResampledImagesKeepTheirLook) {
  constexpr const char* kJPEG = "2092:v=4,1=0x2524407,2=0x2100002";
  constexpr const char* kJPX = "2092:v=4,1=0x26445B7,2=0x2100002";
  constexpr const char* kRoughMask = "2092:v=4,1=0,2=0x2000002";
  // A tolerance of 0 demands identical bytes. The first entry must spell out std::pair, as the
  // bare braces after it take their type from it.
  for (const auto& [fix, tolerance] : {std::pair{"2092:v=1,1=0x2524497", 0.0},
                                       {kJPEG, 4.0},
                                       {kJPX, 4.0},
                                       {kRoughMask, 2.0},
                                       {"2052:1=4,2=10,4=false", 5.0},
                                       {"2052:1=2,2=36,4=false", 4.0}}) {
    LoadMaskedImage();
    const std::string before = Render(3);
    Run(fix);
    EXPECT_LE(MeanDifference(before, Render(3)), tolerance) << fix;
  }
}

// A grainy strip of a white picture; streaks beside it would double the size.
TEST_F(ImageFixesTest, WhatIsCutOffAPhotoTakesLittleRoomOnceResampled) {
  constexpr int kSide = 200, kStrip = 40;
  std::string pixels, mask;
  for (unsigned seed = 1, i = 0; i < kSide * kSide; ++i) {
    const bool isCutOut = i % kSide >= kStrip;
    // Unsigned overflow wraps, so the grain is the same in each run. The top five bits add 0 to
    // 31, which gives grays from 96 to 127.
    seed = seed * 1103515245 + 12345;
    pixels += isCutOut ? '\xFF' : static_cast<char>(96 + (seed >> 27));
    mask += isCutOut ? '\0' : '\xFF';
  }
  std::int64_t uncut = 0;
  // The first pass has no mask and sets the measure. The second hides all but the 40 grainy
  // columns and may take less than 1.6 times as much: with 1000 bytes uncut, the limit is 1600.
  for (const char* entry : {"", "/SMask 11 0 R"}) {
    Load("200 0 0 200 0 0 cm /I Do & res XObject /I 10 0 R" +
         Image(10, kSide, kSide, std::string("/BitsPerComponent 8/ColorSpace/DeviceGray") + entry, Hex(pixels)) +
         Image(11, kSide, kSide, "/BitsPerComponent 8/ColorSpace/DeviceGray", Hex(mask)));
    Run("2092:v=4,1=0x2524407,2=0x2100002");
    Run("2052:1=4,2=36,4=false");
    const std::int64_t length = At<GOImage>(0).GetEncodedLength();
    if (uncut == 0) uncut = length;
    EXPECT_LT(length, uncut * 8 / 5);
  }
}

// Some viewers ignore "Decode" with JPEG 2000, most don't.
TEST_F(ImageFixesTest, ImagesKeepTheirDecodeWhateverTheirCompression) {
  for (const char* from : {"2092:v=1,1=0x2524497", "2092:v=4,1=0x26D45B7"}) {
    for (const char* fix :
         {"2092:v=1,1=0x2524497", "2092:v=1,1=0x2524407", "2092:v=4,1=0x26D45B7", "2052:1=4,2=10,4=false"}) {
      LoadMaskedImage();
      Run(from);
      // Set after the first compression, so that the fix meets encoded data that already has a
      // Decode. Red is inverted, green stays, and blue runs from 0.5 down to 0: its sample 0x40,
      // about 0.25, becomes about 0.37.
      At<GOImage>(0).SetDecode({1, 0, 0, 1, 0.5, 0});
      const std::string before = Render(3);
      Run(fix);
      EXPECT_LE(MeanDifference(before, Render(3)), 5) << from << ", " << fix;
    }
  }
}

// The lowest quality is meant for photographs.
TEST_F(ImageFixesTest, SmallPicturesStayRecognizableAsJPEG2000) {
  for (const int side : {16, 28, 40, 63, 80}) {
    std::string pixels;
    for (int y = 0; y < side; ++y) {
      for (int x = 0; x < side; ++x) {
        // Doubling the distances keeps the centre on whole numbers. With a side of 16 the bar
        // takes |dx| < 4, thus columns 7 to 9, and it is tested first, so it crosses the disc from
        // top to bottom.
        const int dx = 2 * x - side, dy = 2 * y - side;
        pixels += std::abs(dx) < side / 4               ? "\x14\x14\xC8"
                  : dx * dx + dy * dy < side * side / 2 ? "\xDC\x14\x14"
                                                        : "\xFF\xFF\xFF";
      }
    }
    Load("200 0 0 200 0 0 cm /I Do & res XObject /I 10 0 R" +
         Image(10, side, side, "/BitsPerComponent 8/ColorSpace/DeviceRGB", Hex(pixels)));
    const std::string before = Render(3);
    Run("2092:v=4,1=0x24045B7");
    EXPECT_LE(MeanDifference(before, Render(3)), 8) << side;
  }
}

TEST_F(ImageFixesTest, ACroppedImageStaysInItsPlace) {
  const auto load = [&](const std::string& clip) {
    // The clip is set before the matrix, so it counts in page units, where one pixel of the image
    // measures 20. The letters make 104 bytes, of which 200 hex digits keep the 100 samples
    // needed.
    Load(clip + " re W n 200 0 0 200 0 0 cm /I Do & res XObject /I 10 0 R" +
         Image(10, 10, 10, "/BitsPerComponent 8/ColorSpace/DeviceGray",
               Hex("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTU"
                   "VWXY"
                   "Z")
                   .substr(0, 200)));
  };
  // The edges miss the pixel grid on purpose: 61 reaches just into the fourth column, 101 starts
  // just inside the sixth, and 130 halves the seventh.
  for (const char* clip : {"0 0 61 200", "101 101 30 30", "130 0 70 70"}) {
    load(clip);
    const std::string before = Render(1);
    Run("4725:1=true,2=false,3=1");
    EXPECT_LT(MeanDifference(before, Render(1)), 0.05) << clip;
  }
}

// Answers a name that already starts with "new-" unchanged, so a second run finds nothing to
// rename. The counter is a reference because the test hands over the host itself.
struct RenamingHost final : GOCallbackChangeOPI {
  explicit RenamingHost(int& calls) : calls(calls) {}
  bool ChangeOPI(const GOOPIFileNames* opi13, const GOOPIFileNames*, GBuffer& new13, GBuffer&) override {
    ++calls;
    const std::string file = opi13->file.ToStdString();
    new13 = GBuffer(file.starts_with("new-") ? file : "new-" + file);
    return false;
  }
  int& calls;
};

TEST_F(ImageFixesTest, TheHostGivesEachFileOneNewName) {
  int calls = 0;
  GOCallbackChangeOPI::Install(std::make_unique<RenamingHost>(calls));
  // The image is painted twice, yet the host may be asked once.
  Load("/I Do /I Do & res XObject /I 10 0 R" +
       Image(10, 1, 1, "/BitsPerComponent 8/ColorSpace/DeviceGray/OPI<</1.3<</F(a.tif)>>>>", "00"));
  Run("2061");
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(RunVisitors(Document(), MakeVisitors("2061")).hits, 0) << "The host answered with the name that is there.";
  // The host refers to the local counter and must not stay installed beyond this test.
  GOCallbackChangeOPI::Install(nullptr);
  // The qdf form without object streams leaves strings readable for grep, which counts the
  // matching lines.
  EXPECT_EQ(Shell("qpdf --qdf --object-streams=disable " + Saved() + " - | grep -ac '(new-a.tif)'"), "1\n");
}

}  // namespace
