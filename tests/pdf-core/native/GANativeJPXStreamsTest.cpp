/*
 * Runs samples through the JPEG 2000 encoder and decoder and compares what comes out, byte for
 * byte where the coding is lossless. Encode and Decode wrap the two streams around strings, and
 * MakeSamples supplies gradients or noise that can be repeated. Images of another encoder come
 * from the opj_compress tool, which must be on the path. Damaged files are made by changing bytes
 * at fixed distances from the start of the code-stream, and are judged by the error code that is
 * thrown.
 */
#include <cstdlib>

#include "pdf-core/native/GANativeJPXDecodeStream.h"
#include "pdf-core/native/GANativeJPXEncodeStream.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

using namespace std::string_literals;

// Rows are packed and begin at a whole byte. The noise comes from a fixed start value, so each run
// sees the same samples; otherwise a byte is the sum of its row and its place in the row.
std::string MakeSamples(int width, int height, int components, int bits, bool isNoise) {
  const int rowBits = width * components * bits;
  const std::size_t rowBytes = static_cast<std::size_t>((rowBits + 7) / 8);
  std::string samples(rowBytes * static_cast<std::size_t>(height), '\0');
  std::uint32_t random = 1;
  for (std::size_t i = 0; i < samples.size(); ++i) {
    random = random * 1664525 + 1013904223;
    samples[i] = static_cast<char>(isNoise ? random >> 24 : i / rowBytes + i % rowBytes);
    // Clears the bits behind the last sample of a row, since the results are compared as whole
    // bytes. Ten samples of one bit take 2 bytes, the shift is 16 - 10 = 6, and the mask C0 keeps
    // the upper two bits.
    if (i % rowBytes == rowBytes - 1) samples[i] = static_cast<char>(samples[i] & 0xFF << (rowBytes * 8 - rowBits));
  }
  return samples;
}

// A negative quality, which is the default, switches the quality off and gives a lossless file.
// Only three components are declared as sRGB; other counts go without a colour space.
std::string Encode(const std::string& samples, int width, int height, int components, int bits, double quality = -1) {
  GOImageInfo info;
  info.width = static_cast<std::uint32_t>(width);
  info.height = static_cast<std::uint32_t>(height);
  info.components = static_cast<std::uint16_t>(components);
  info.bitsPerComponent = static_cast<std::uint8_t>(bits);
  info.SetColourSpace(components == 3 ? GOImageInfo::kSRGB : GOImageInfo::kNoSpace, GBuffer());
  GJPXEncodeSettings settings(quality);
  settings.useQuality = quality >= 0;
  GMemoryInStream source(samples.data(), static_cast<std::int32_t>(samples.size()));
  GANativeJPXEncodeStream encoder(source, info, settings);
  return ReadAll(encoder);
}

std::string Decode(const std::string& file) {
  GMemoryInStream source(file.data(), static_cast<std::int32_t>(file.size()));
  GANativeJPXDecodeStream decoder(source);
  return ReadAll(decoder);
}

TEST(GANativeJPXStreamsTest, LosslessImagesComeBack) {
  const struct {
    int width, height, components, bits;
  } cases[] = {{1, 1, 1, 8},   {10, 3, 1, 1},  {300, 257, 1, 1}, {260, 20, 4, 2}, {260, 20, 1, 4},
               {1, 300, 3, 8}, {260, 9, 4, 8}, {260, 9, 5, 8},   {260, 9, 3, 16}, {7, 7, 1, 16}};
  for (const auto& test : cases) {
    for (const bool isNoise : {false, true}) {
      const std::string samples = MakeSamples(test.width, test.height, test.components, test.bits, isNoise);
      const std::string file = Encode(samples, test.width, test.height, test.components, test.bits);
      EXPECT_TRUE(Decode(file) == samples)
          << test.width << "x" << test.height << "x" << test.components << " " << test.bits;
    }
  }
}

TEST(GANativeJPXStreamsTest, QualitySetsTheSize) {
  const std::string samples = MakeSamples(256, 256, 1, 8, true);
  const auto getRatio = [&](double quality) {
    return static_cast<double>(samples.size()) / static_cast<double>(Encode(samples, 256, 256, 1, 8, quality).size());
  };
  EXPECT_NEAR(getRatio(0), 40, 5);
  // The share of the original size grows evenly with the quality: 1/40 is 2.5 percent at 0 and 1/5
  // is 20 percent at 1, so the middle is 11.25 percent.
  EXPECT_NEAR(getRatio(0.5), 100 / 11.25, 0.5);
  EXPECT_NEAR(getRatio(1), 5, 0.2);
  EXPECT_NEAR(getRatio(-1), 1, 0.1);  // lossless: small blocks would make noise larger than its samples
}

// A tile of one column would have no room for more than its headers.
TEST(GANativeJPXStreamsTest, QualityHoldsUpToTheEdge) {
  // Both widths are one more than a power of two, so that a single column is left over at the
  // right.
  for (const std::int32_t width : {257, 65537}) {
    std::string samples(static_cast<std::size_t>(width) * 257, '\0');
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = static_cast<char>(3 * (i / width) + i % width);
    const std::string coded = Decode(Encode(samples, width, 257, 1, 8, 0.75));
    ASSERT_EQ(coded.size(), samples.size());
    int worst = 0;
    // Visits the last column only, one sample per row, where a starved tile would show. The
    // gradient wraps at 256, so there are hard steps in it too.
    for (std::size_t i = width - 1; i < samples.size(); i += width) {
      worst = std::max(worst, std::abs(static_cast<std::uint8_t>(coded[i]) - static_cast<std::uint8_t>(samples[i])));
    }
    EXPECT_LT(worst, 20) << width;
  }
}

TEST(GANativeJPXStreamsTest, ShortSourcesAndOddSizesAreNotCoded) {
  const std::string samples = MakeSamples(10, 10, 3, 8, false);
  // The source has 299 of the 300 bytes that 10 x 10 x 3 samples need.
  EXPECT_EQ(GetThrownCode([&] { Encode(samples.substr(1), 10, 10, 3, 8); }), GErrorCode::kInvalidDataToEncode);
  EXPECT_EQ(GetThrownCode([&] { Encode(samples, 0, 10, 3, 8); }), GErrorCode::kInvalidDataToEncode);
  EXPECT_EQ(GetThrownCode([&] { Encode(samples, 10, 10, 3, 17); }), GErrorCode::kInvalidDataToEncode);
}

TEST(GANativeJPXStreamsTest, DecoderMovesWithinItsImage) {
  const std::string samples = MakeSamples(300, 600, 3, 8, true);
  const std::string file = Encode(samples, 300, 600, 3, 8);
  GMemoryInStream source(file.data(), static_cast<std::int32_t>(file.size()));
  GANativeJPXDecodeStream decoder(source);
  // A row has 300 * 3 = 900 bytes, so this passes 500 of the 600 rows.
  EXPECT_EQ(decoder.Skip(500 * 900), 500 * 900);
  GBuffer some;
  ReadFully(decoder, some, 10);
  EXPECT_EQ(some.View(), std::string_view(samples).substr(500 * 900, 10));
  // The clone goes on at the place of its original, behind the 10 bytes just read, and not at the
  // start.
  EXPECT_TRUE(ReadAll(*decoder.Clone()) == samples.substr(500 * 900 + 10));
  decoder.Rewind();
  EXPECT_TRUE(ReadAll(decoder) == samples);
  // The decoder is at its end here, so there is nothing left to skip.
  EXPECT_EQ(decoder.Skip(5), 0);
}

// Files and code-streams of another encoder, in all orders, with tiles in one and in many parts.
TEST(GANativeJPXStreamsTest, ReadsImagesOfOthers) {
  const TestFolder folder;
  const std::string samples = MakeSamples(150, 130, 3, 8, false);
  WriteTestFile(folder / "in.ppm", "P6\n150 130\n255\n" + samples);
  for (const char* options : {"-o a.jp2", "-o a.j2k", "-o a.jp2 -t 64,64", "-o a.j2k -t 64,64 -p RLCP -TP R -PLT",
                              "-o a.jp2 -p CPRL -c [64,64] -SOP -EPH", "-o a.jp2 -n 1", "-o a.jp2 -t 100,40 -n 3"}) {
    // The tool runs inside the folder, so the short names in the options and the log stay there.
    const std::string command =
        "cd " + folder.GetPath().GetNative() + " && opj_compress -i in.ppm " + options + " > log 2>&1";
    ASSERT_EQ(std::system(command.c_str()), 0) << options;
    // The options have to begin with "-o " and a name of five characters, because the name is cut
    // out by position.
    const GPathName path = folder / std::string(options).substr(3, 5);
    EXPECT_TRUE(Decode(ReadTestFile(path)) == samples) << options;
  }
}

// Parts of tiles that are counted too low, and no mark at the end. Tiles that are not whole are errors.
TEST(GANativeJPXStreamsTest, ReadsSlightlyDamagedImages) {
  const TestFolder folder;
  const std::string samples = MakeSamples(150, 130, 3, 8, false);
  WriteTestFile(folder / "in.ppm", "P6\n150 130\n255\n" + samples);
  const std::string command =
      "cd " + folder.GetPath().GetNative() + " && opj_compress -i in.ppm -o a.j2k -t 64,64 -p RLCP -TP R > log 2>&1";
  ASSERT_EQ(std::system(command.c_str()), 0);
  const std::string sound = ReadTestFile(folder / "a.j2k");
  std::string damaged = sound;
  int parts = 0;
  // Looks for the head of a tile part: the marker FF90 and its length 10. The length of the string
  // is given because the literal contains a zero byte.
  for (std::size_t at = 0; (at = damaged.find(std::string("\xFF\x90\0\x0A", 4), at)) != std::string::npos; ++at) {
    // Behind the marker and the length come the tile's number (2 bytes), the size of the part (4)
    // and its index (1), so byte 11 is the count of parts. A count of 1 is left alone, as 0 would
    // not be too low but unknown.
    char& count = damaged[at + 11];
    if (count > 1) --count, ++parts;
  }
  // An image of 150 x 130 has 3 x 3 tiles of 64; more than 9 changed heads prove that some tile
  // has several parts.
  EXPECT_GT(parts, 9);
  EXPECT_TRUE(Decode(damaged) == samples);
  // Two bytes are the end marker. The third one, taken away below, belongs to the last tile.
  EXPECT_TRUE(Decode(sound.substr(0, sound.size() - 2)) == samples);
  EXPECT_TRUE(Decode(sound + "\r\n") == samples);
  EXPECT_EQ(GetThrownCode([&] { Decode(sound.substr(0, sound.size() - 3)); }), GErrorCode::kInvalidData);
}

// Components of other sizes, with signs, beside an origin, and colours as brightness and differences.
TEST(GANativeJPXStreamsTest, DeliversAllComponentsAlike) {
  const TestFolder folder;
  // Raw input holds one component after the other, here 4 x 2 samples and then twice 2 x 1. The
  // literals are split because a letter such as "a" or "b" after \x8 would be read as a further
  // hex digit.
  const std::string halves =
      "\1\2\3\4\5\6\7\x8"
      "ab"
      "AB";
  const struct {
    const char* name;
    std::string in;
    const char* options;
    std::string out;
  } cases[] = {
      {"halves", halves, "-o a.j2k -F 4,2,3,8,u@1x1:2x2:2x2",
       "\1aA\2aA\3bB\4bB\5aA\6aA\7bB\x8"
       "bB"},
      {"half as wide", "\1\2\3\4\5\6xyz", "-o a.j2k -F 2,3,2,8,u@1x1:2x1", "\1x\2x\3y\4y\5z\6z"},
      {"signed", std::string("\x80\xFF\0\x7F", 4), "-o a.j2k -F 4,1,1,8,s", "\0\x7F\x80\xFF"s},
      {"origin", "abcdefgh", "-o a.j2k -F 4,2,1,8,u -d 3,5", "abcdefgh"},
      {"grey", "\x64\x80\x80", "-o a.jp2 -F 1,1,3,8,u", "\x64\x64\x64"},
      {"red", "\x64\x80\xE4", "-o a.jp2 -F 1,1,3,8,u", "\xF0\x1D\x64"},
  };
  for (const auto& test : cases) {
    WriteTestFile(folder / "in.raw", test.in);
    const std::string command =
        "cd " + folder.GetPath().GetNative() + " && opj_compress -i in.raw -mct 0 -n 1 " + test.options + " > log 2>&1";
    ASSERT_EQ(std::system(command.c_str()), 0) << test.name;
    EXPECT_EQ(Decode(ReadTestFile(folder / std::string(test.options).substr(3, 5))), test.out) << test.name;
  }
}

// A file that has its colours backwards, and something else before them.
TEST(GANativeJPXStreamsTest, DeliversColoursInTheirOrder) {
  GOImageInfo info;
  info.width = info.height = 1;
  info.components = 4;
  info.bitsPerComponent = 8;
  info.SetColourSpace(GOImageInfo::kSRGB, GBuffer());
  // An entry is the channel, its type (0 colour, 1 opacity) and the colour it belongs to. Channel
  // 0 is opacity, and channels 1 to 3 are blue, green and red.
  info.channelDefinitions = {{0, 1, 0}, {1, 0, 3}, {2, 0, 2}, {3, 0, 1}};
  GJPXEncodeSettings settings(1);
  settings.useQuality = false;
  GANativeJPXEncodeStream encoder(std::make_unique<GMemoryInStream>(GBuffer("abgr")), info, settings);
  GANativeJPXDecodeStream decoder(encoder);
  EXPECT_EQ(ReadAll(decoder), "rgba");
  // The definitions are sorted along with the samples: red, now first, still names channel 3 as
  // its source.
  EXPECT_EQ(decoder.GetImageInfo()->channelDefinitions[0].channel, 3);
  EXPECT_EQ(decoder.GetImageInfo()->channelDefinitions[3].channel, 0);
}

// The second of two components, of 100 in 8 bits, is read as one of 7 bits and brought back to 8.
TEST(GANativeJPXStreamsTest, DeliversAllComponentsInTheGreatestDepth) {
  std::string file = Encode("\x64\x64", 1, 1, 2, 8);
  // Byte 45 is the depth of the second component, stored less one, so 6 means 7 bits. The coded
  // value is 100 - 128 = -28; with 7 bits that reads as -28 + 64 = 36, and brought to 8 bits it is
  // 72 (48 in hex).
  file[file.find("\xFF\x4F\xFF\x51") + 45] = 6;
  EXPECT_EQ(Decode(file), "\x64\x48");
}

TEST(GANativeJPXStreamsTest, RefusesWhatIsNoImage) {
  const std::string samples = MakeSamples(40, 40, 3, 8, false);
  const std::string file = Encode(samples, 40, 40, 3, 8);
  const std::size_t size = file.find("\xFF\x4F\xFF\x51");
  ASSERT_NE(size, std::string::npos);
  // Overwrites bytes at a distance from the start of the code-stream and returns the code that
  // decoding throws, or 0 for none. The file keeps its length, so only the changed field can be
  // the reason.
  const auto getCode = [&](std::size_t at, const std::string& bytes) {
    std::string changed = file;
    changed.replace(size + at, bytes.size(), bytes);
    return GetThrownCode([&] { Decode(changed); });
  };
  const std::int32_t invalid = GErrorCode::kInvalidData;
  // Changes nothing, to show that the file is readable before it is damaged.
  EXPECT_EQ(getCode(0, ""), 0);
  EXPECT_EQ(getCode(8, std::string("\x7F\xFF\xFF\xFF", 4)), invalid);  // wider than there are tiles
  // The greatest width and height, no origin and tiles of 1 x 1: the number of tiles does not fit
  // into 32 bits.
  EXPECT_EQ(getCode(8, std::string(8, '\xFF') + std::string(8, '\0') + std::string("\0\0\0\x01\0\0\0\x01", 8)),
            invalid);
  EXPECT_EQ(getCode(8, std::string("\0\0\0\0", 4)), invalid);     // no width
  EXPECT_EQ(getCode(16, std::string("\0\0\0\x28", 4)), invalid);  // an origin behind the end
  EXPECT_EQ(getCode(24, std::string("\0\0\0\0", 4)), invalid);    // tiles without width
  EXPECT_EQ(getCode(40, std::string("\x40\0", 2)), invalid);      // more components than bytes
  EXPECT_EQ(getCode(42, std::string("\x10", 1)), invalid);        // 17 bits
  EXPECT_EQ(getCode(46, std::string("\0", 1)), invalid);          // samples at no distance
  EXPECT_EQ(GetThrownCode([&] { Decode("no image at all"); }), GErrorCode::kUnexpectedEnd);
  EXPECT_EQ(GetThrownCode([&] { Decode(file.substr(0, size + 60)); }), invalid);
  EXPECT_EQ(GetThrownCode([&] { Decode(""); }), invalid);
}

}  // namespace
