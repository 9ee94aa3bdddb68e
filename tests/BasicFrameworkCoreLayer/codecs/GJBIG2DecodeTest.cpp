#include "BasicFrameworkCoreLayer/codecs/GJBIG2Decode.h"

#include "BasicFrameworkCoreLayer/codecs/GCCITTStream.h"
#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

namespace {

std::string Number(std::uint32_t value, int bytes = 4) {
  std::string result;
  while (bytes-- > 0) result += static_cast<char>(value >> (8 * bytes));
  return result;
}

enum SegmentType { kSymbols = 0, kText = 6, kGeneric = 38, kPageInformation = 48 };

std::string Segment(std::uint32_t number, SegmentType type, const std::string& data, const std::string& uses = "") {
  return Number(number) + Number(type, 1) + Number(static_cast<std::uint32_t>(uses.size()) << 5, 1) + uses +
         Number(type == kSymbols ? 0 : 1, 1) + Number(static_cast<std::uint32_t>(data.size())) + data;
}

std::string Page(std::uint32_t width, std::uint32_t height) {
  return Segment(1, kPageInformation, Number(width) + Number(height) + Number(0) + Number(0) + Number(0, 3));
}

std::string Region(std::uint32_t width, std::uint32_t height, std::uint32_t x, std::uint32_t y) {
  return Number(width) + Number(height) + Number(x) + Number(y) + Number(0, 1);
}

// Bits given as digits; blanks are for the eye.
std::string Bits(const std::string& digits) {
  std::string result;
  int count = 0;
  for (const char digit : digits) {
    if (digit == ' ') continue;
    if (count++ % 8 == 0) result += '\0';
    if (digit == '1') result.back() |= static_cast<char>(0x80 >> ((count - 1) % 8));
  }
  return result;
}

// A dictionary with one symbol, an arrow of 8 by 8 pixels.
const std::string kArrow("\x18\x3C\x7E\xFF\x18\x18\x18\x18", 8);
const std::string kGlobals = Segment(0, kSymbols,
                                     Number(1, 2) + Number(1) + Number(1) +
                                         Bits("1110 100"   // height 8
                                              "1110 101"   // width 8
                                              "111111"     // no more of this height
                                              "0 0000") +  // not compressed
                                         kArrow +
                                         Bits("0 0000 0 0001"));  // all are for use

// The arrow twice, at (3, 2) and (11, 2).
const std::string kArrows =
    Page(25, 12) + Segment(2, kText,
                           Region(25, 12, 0, 2) + Number(0x0011, 2) + Number(0, 2) + Number(2) +
                               Bits("0000 0001" + std::string(33 * 4, '0') + "0") +  // the symbol's code is 0
                               Bits("0 0"                                            // row 0
                                    "00 0000011 0"                                   // column 3
                                    "00 1 0"                                         // one column on from 10
                                    "01"),                                           // no more in this row
                           std::string(1, 0));

std::string Decode(const std::string& page, const std::string* globals = nullptr) {
  GJBIG2Decode decode(Over(page), globals ? Over(*globals) : nullptr);
  return ReadRest(decode, 7);
}

std::string Invert(std::string bits) {
  for (char& byte : bits) byte = static_cast<char>(~byte);
  return bits;
}

class GJBIG2DecodeTest : public testing::Test {
  void SetUp() override {
    if (CodeOf([] { Decode(""); }) == GErrorCode::kInvalidData) GTEST_SKIP() << "built without JBIG2";
  }
};

TEST_F(GJBIG2DecodeTest, DrawsWithTheSymbolsOfTheGlobals) {
  const ToolFolder folder;
  folder.Write("globals", kGlobals);
  folder.Write("page", kArrows);
  ASSERT_TRUE(folder.Run("jbig2dec -t pbm -o pixels globals page"));
  const std::string file = folder.Read("pixels");
  const std::string expected = Invert(file.substr(file.size() - 4 * 12));
  EXPECT_EQ(expected.substr(4 * 5, 4), Invert(Bits("000 11111111 11111111 000000 0000000")));
  EXPECT_EQ(Decode(kArrows, &kGlobals), expected);
  EXPECT_EQ(Decode(kArrows), std::string(4 * 12, '\xFF'));
}

TEST_F(GJBIG2DecodeTest, ClonesAndRewindsWithoutItsSources) {
  std::string pixels;
  for (int i = 0; i < 200 * 13; ++i) pixels += static_cast<char>(i * i / 50);
  GCCITTEncode encode(Over(pixels), {.k = -1, .columns = 100, .blackIs1 = true});
  auto source = Over(Page(100, 200) + Segment(2, kGeneric, Region(100, 200, 0, 0) + Number(1, 1) + ReadRest(encode)));
  GJBIG2Decode decode(*source);
  source.reset();
  for (std::size_t i = 12; i < pixels.size(); i += 13) pixels[i] &= '\xF0';
  const std::string expected = Invert(pixels);
  EXPECT_EQ(decode.Skip(700), 700);
  const std::unique_ptr<GInStream> clone = decode.Clone();
  EXPECT_TRUE(ReadRest(decode) == expected.substr(700));
  EXPECT_TRUE(ReadRest(*clone, 1) == expected.substr(700));
  decode.Rewind();
  EXPECT_TRUE(ReadRest(decode, 1 << 20) == expected);
}

TEST_F(GJBIG2DecodeTest, DeliversWhatWasDrawnBeforeTheDamage) {
  const std::string white(4 * 12, '\xFF');
  const struct {
    const char* name;
    std::string page;
    std::string pixels;
  } cases[] = {
      {"empty", "", ""},
      {"no page", kArrows.substr(Page(25, 12).size()), ""},
      {"only a page", Page(10, 2), std::string(4, '\xFF')},
      {"cut off", kArrows.substr(0, kArrows.size() - 9), white},
      {"no JBIG2 data behind the page", Page(25, 12) + "The quick brown fox jumps over the lazy dog", white},
      {"page of 2^61 bytes", Page(0xFFFFFFF0, 0xFFFFFFF0), ""},
      {"page of 4 GB", Page(1 << 17, 1 << 18), ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Decode(c.page, &kGlobals), c.pixels) << c.name;
  EXPECT_EQ(CodeOf([] { GJBIG2Decode(std::make_unique<FailingStream>(Page(10, 2))); }), GErrorCode::kReadFailed);
}

}  // namespace
