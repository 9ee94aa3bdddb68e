/*
 * Checks the PNG and TIFF predictors in both directions, mostly by encoding raw rows, comparing
 * them with the expected bytes and decoding those again. Expected PNG rows are either written out
 * or computed by a plain reference filter, so the codecs are not only measured against each other.
 * The remaining tests aim at ties, rows that end early, unknown filter types and impossible
 * shapes.
 */
#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

#include "BasicFrameworkCoreLayer/codecs/GPNGPredictor.h"
#include "BasicFrameworkCoreLayer/codecs/GTIFFPredictor.h"

namespace {

using std::string_literals::operator""s;

// One decoder serves all the PNG encoders, because each filtered row starts with a byte that names
// its filter.
template <class Encode>
void ExpectBothWays(const std::string& raw, const std::string& filtered, int columns, int colors, int bits) {
  SCOPED_TRACE(std::to_string(columns) + " columns, " + std::to_string(colors) + " colours, " + std::to_string(bits));
  ExpectDelivers(Makes<Encode>(columns, colors, bits), raw, filtered, false);
  ExpectDelivers(Makes<GPNGOptiDecode>(columns, colors, bits), filtered, raw);
}

TEST(GPNGPredictor, FiltersTheFirstRowAgainstZeros) {
  // With nothing above, Paeth gives the same as Sub, and Average takes off half the byte to the
  // left: 11 - 10 / 2 = 6.
  const std::string row = {10, 20, 30, 11, 22, 33, 12, 24, 36};
  ExpectBothWays<GPNGNoneEncode>(row, "\0"s + row, 3, 3, 8);
  ExpectBothWays<GPNGSubEncode>(row, {1, 10, 20, 30, 1, 2, 3, 1, 2, 3}, 3, 3, 8);
  ExpectBothWays<GPNGUpEncode>(row, "\2"s + row, 3, 3, 8);
  ExpectBothWays<GPNGAvgEncode>(row, {3, 10, 20, 30, 6, 12, 18, 7, 13, 20}, 3, 3, 8);
  ExpectBothWays<GPNGPaethEncode>(row, {4, 10, 20, 30, 1, 2, 3, 1, 2, 3}, 3, 3, 8);
  // Pixels smaller than a byte look one whole byte back: 0xC0 - 0xFF / 2 = 0x41.
  ExpectBothWays<GPNGAvgEncode>("\xFF\xC0", "\3\xFF\x41", 10, 1, 1);
}

// Row by row as the format describes it, without a thought for speed.
std::string Filter(int type, const std::string& raw, std::size_t rowBytes, std::size_t step) {
  std::string result;
  for (std::size_t start = 0; start < raw.size(); start += rowBytes) {
    result += static_cast<char>(type);
    for (std::size_t i = start; i < std::min(start + rowBytes, raw.size()); ++i) {
      // Neighbours left of the row or above the first one count as 0.
      const auto at = [&](bool toLeft, bool above) -> int {
        if ((toLeft && i - start < step) || (above && start == 0)) return 0;
        return static_cast<unsigned char>(raw[i - (toLeft ? step : 0) - (above ? rowBytes : 0)]);
      };
      const int a = at(true, false), b = at(false, true), c = at(true, true);
      const int p = a + b - c;
      const int pa = std::abs(p - a), pb = std::abs(p - b), pc = std::abs(p - c);
      // Ties go to left, then above, then corner. With left 0, above 3 and corner 2, p is 1; left
      // and corner are both 1 away, and left wins.
      const int paeth = pa <= pb && pa <= pc ? a : pb <= pc ? b : c;
      const int expected[] = {0, a, b, (a + b) / 2, paeth};
      result += static_cast<char>(raw[i] - expected[type]);
    }
  }
  return result;
}

TEST(GPNGPredictor, FiltersRowsOfEveryShape) {
  // Both sizes are rounded up to whole bytes: 3 columns of 3 colours at 4 bits take 36 bits, so 5
  // bytes, and a pixel of 12 bits gives a step of 2.
  const struct {
    int columns, colors, bits;
    std::size_t rowBytes, step;
  } shapes[] = {{10, 1, 1, 2, 1},  {37, 1, 8, 37, 1}, {5, 1, 16, 10, 2},  {11, 3, 8, 33, 3}, {3, 3, 4, 5, 2},
                {21, 4, 8, 84, 4}, {7, 3, 16, 42, 6}, {2, 40, 8, 80, 40}, {1, 1, 8, 1, 1},   {70000, 1, 8, 70000, 1}};
  for (const auto& s : shapes) {
    const std::string raw = Noise(s.rowBytes > 1000 ? 150000 : 600);  // the last row is short
    ExpectBothWays<GPNGNoneEncode>(raw, Filter(0, raw, s.rowBytes, s.step), s.columns, s.colors, s.bits);
    ExpectBothWays<GPNGSubEncode>(raw, Filter(1, raw, s.rowBytes, s.step), s.columns, s.colors, s.bits);
    ExpectBothWays<GPNGUpEncode>(raw, Filter(2, raw, s.rowBytes, s.step), s.columns, s.colors, s.bits);
    ExpectBothWays<GPNGAvgEncode>(raw, Filter(3, raw, s.rowBytes, s.step), s.columns, s.colors, s.bits);
    ExpectBothWays<GPNGPaethEncode>(raw, Filter(4, raw, s.rowBytes, s.step), s.columns, s.colors, s.bits);
  }
}

TEST(GPNGPredictor, PaethBreaksEveryTieAsTheFormatDoes) {
  const unsigned char values[] = {0, 1, 2, 3, 4, 5, 6, 7, 85, 128, 170, 254, 255};
  std::string above, row;
  for (const unsigned char corner : values) {
    for (const unsigned char up : values) {
      for (const unsigned char left : values) {
        // Each triple takes two columns. The second byte of the lower row then has exactly this
        // corner, up and left around it, which covers all 13 * 13 * 13 combinations.
        above += {static_cast<char>(corner), static_cast<char>(up)};
        row += {static_cast<char>(left), 0};
      }
    }
  }
  const std::string raw = above + row;
  ExpectBothWays<GPNGPaethEncode>(raw, Filter(4, raw, row.size(), 1), static_cast<int>(row.size()), 1, 8);
}

TEST(GPNGPredictor, RunsOfPaethRowsEndAnywhere) {
  for (const std::size_t rowBytes : {7, 8, 9, 16, 61}) {
    for (const int mask : {0xFF, 3}) {  // few values make many ties
      // One byte less than 60 rows, so the last row is short.
      std::string raw = Noise(60 * rowBytes - 1);
      for (char& byte : raw) byte = static_cast<char>(byte & mask);
      std::string filtered = Filter(4, raw, rowBytes, 1);
      const std::string average = Filter(3, raw, rowBytes, 1);
      // Average rows cut the Paeth rows into runs of 4, 2, 3, 5, 6, 7, 8, 12 and 5. Rows can be
      // swapped one for one because both filters work from the same raw bytes.
      for (const std::size_t row : {4, 7, 11, 17, 24, 32, 41, 54})
        filtered.replace(row * (1 + rowBytes), 1 + rowBytes, average, row * (1 + rowBytes), 1 + rowBytes);
      ExpectDelivers(Makes<GPNGOptiDecode>(static_cast<int>(rowBytes), 1, 8), filtered, raw);

      // The unknown type stands in the last row of the first run, behind three good Paeth rows.
      filtered[3 * (1 + rowBytes)] = 5;
      GPNGOptiDecode bad(MemoryStream(filtered), static_cast<int>(rowBytes), 1, 8);
      GBuffer out;
      EXPECT_EQ(CodeOf([&] { bad.Read(out, 10000); }), GErrorCode::kPNGTag);
    }
  }
}

TEST(GPNGPredictor, KnowsBadData) {
  GBuffer out;
  GPNGOptiDecode unknown(MemoryStream("\5abcd"), 4, 1, 8);
  EXPECT_EQ(CodeOf([&] { unknown.Read(out, 4); }), GErrorCode::kPNGTag);
  // A filter byte with no row after it adds nothing and is no error.
  GPNGOptiDecode lone(MemoryStream("\2abcd\2"), 4, 1, 8);
  EXPECT_EQ(ReadRest(lone), "abcd");
  GPNGOptiDecode vast(MemoryStream("\2ab"), 0x7FFFFFFF, 1, 1);  // takes no memory for what is not there
  EXPECT_EQ(ReadRest(vast), "ab");
  // Each number must be positive by itself, as -1 * -1 would pass as a product. The product must
  // also stay below 2^31: 0x10000 * 0x8000 is just too much, while 0x7FFFFFFF was accepted above.
  const int shapes[][3] = {{0, 1, 8},
                           {1, 0, 8},
                           {1, 1, 0},
                           {-1, -1, 8},
                           {0x10000, 0x8000, 1},
                           {0x7FFFFFFF, 2, 1},
                           {0x7FFFFFFF, 0x7FFFFFFF, 0x7FFFFFFF}};
  for (const auto& s : shapes) {
    EXPECT_EQ(CodeOf([&] { GPNGOptiDecode(MemoryStream(""), s[0], s[1], s[2]); }), GErrorCode::kInvalidData);
    EXPECT_EQ(CodeOf([&] { GPNGUpEncode(MemoryStream(""), s[0], s[1], s[2]); }), GErrorCode::kInvalidData);
    EXPECT_EQ(CodeOf([&] { GTIFFPred2Decode(MemoryStream(""), s[0], s[1], s[2]); }), GErrorCode::kInvalidData);
  }
}

TEST(GTIFFPred2, DiffersWithinRows) {
  // Each sample is added to the same colour of the pixel before, modulo its own width: at 4 bits 7
  // + 9 gives 0. Samples of 16 bits have the high byte first, and each row starts afresh.
  const struct {
    int columns, colors, bits;
    std::string stored, raw;
  } cases[] = {{2, 3, 8, {10, 20, 30, 5, 5, 5}, {10, 20, 30, 15, 25, 35}},
               {2, 1, 4, "\x79\x79", "\x70\x70"},
               {2, 1, 16, "\xFF\xFF\0\2"s, "\xFF\xFF\0\1"s},
               {4, 1, 2, "\x55", "\x6C"},
               {8, 1, 1, "\xFF", "\xAA"},
               {3, 1, 1, "\x80", "\xFF"},  // what follows the last pixel is treated like it
               {2, 2, 4, "\x12\x34\x56", "\x12\x46\x56"},
               {1, 4, 8, "abcdabcd", "abcdabcd"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.bits);
    ExpectDelivers(Makes<GTIFFPred2Decode>(c.columns, c.colors, c.bits), c.stored, c.raw);
    ExpectDelivers(Makes<GTIFFPred2Encode>(c.columns, c.colors, c.bits), c.raw, c.stored, false);
  }
  for (const int bits : {1, 2, 4, 8, 16}) {
    // 5001 bytes end inside a row at each of these depths, and at 16 bits inside a sample too.
    const std::string data = Noise(5001);
    GTIFFPred2Encode encode(MemoryStream(data), 19, 3, bits);
    ExpectDelivers(Makes<GTIFFPred2Decode>(19, 3, bits), ReadRest(encode, 77), data);
  }
  // Other depths are refused on construction, before any data are read.
  for (const int bits : {3, 5, 12, 32}) {
    EXPECT_EQ(CodeOf([&] { GTIFFPred2Decode(MemoryStream(""), 1, 1, bits); }), GErrorCode::kInvalidData);
  }
}

}  // namespace
