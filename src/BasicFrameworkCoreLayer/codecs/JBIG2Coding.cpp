/*
 * Decodes the numbers of JBIG2 data, either with an adaptive arithmetic decoder or with prefix
 * codes taken from a bit reader. The arithmetic side keeps a code register that ReadByte refills,
 * while the caller owns the context bytes, which index kStates and adapt as bits are decoded. The
 * prefix side sorts the lines of a table by code length once and then finds codes by counting,
 * without storing them. DecodeNumber and the table's Decode both pass their results through
 * ToNumber and report the end of a list as an empty optional.
 */
#include "BasicFrameworkCoreLayer/codecs/JBIG2Coding.h"

#include <algorithm>
#include <limits>

#include "BasicFrameworkCoreLayer/core/GException.h"

void JBIG2ThrowDamage() { throw GSimpleException(GErrorCode::kInvalidData); }

namespace {

// Numbers are put together in 64 bits; one that does not fit in 32 is damage, not a wrapped value.
std::int32_t ToNumber(std::int64_t number) {
  if (number < std::numeric_limits<std::int32_t>::min() || number > std::numeric_limits<std::int32_t>::max()) {
    JBIG2ThrowDamage();
  }
  return static_cast<std::int32_t>(number);
}

}  // namespace

constinit const std::array<JBIG2ArithmeticDecoder::State, 94> JBIG2ArithmeticDecoder::kStates = [] {
  // Table E.1: the chance, the next state when the expected bit came, the next one otherwise, and whether that one
  // expects the other bit.
  constexpr struct {
    std::uint16_t chance;
    std::uint8_t ifExpected, ifNot;
    bool turns;
  } kTable[] = {
      {0x5601, 1, 1, true},    {0x3401, 2, 6, false},   {0x1801, 3, 9, false},   {0x0AC1, 4, 12, false},
      {0x0521, 5, 29, false},  {0x0221, 38, 33, false}, {0x5601, 7, 6, true},    {0x5401, 8, 14, false},
      {0x4801, 9, 14, false},  {0x3801, 10, 14, false}, {0x3001, 11, 17, false}, {0x2401, 12, 18, false},
      {0x1C01, 13, 20, false}, {0x1601, 29, 21, false}, {0x5601, 15, 14, true},  {0x5401, 16, 14, false},
      {0x5101, 17, 15, false}, {0x4801, 18, 16, false}, {0x3801, 19, 17, false}, {0x3401, 20, 18, false},
      {0x3001, 21, 19, false}, {0x2801, 22, 19, false}, {0x2401, 23, 20, false}, {0x2201, 24, 21, false},
      {0x1C01, 25, 22, false}, {0x1801, 26, 23, false}, {0x1601, 27, 24, false}, {0x1401, 28, 25, false},
      {0x1201, 29, 26, false}, {0x1101, 30, 27, false}, {0x0AC1, 31, 28, false}, {0x09C1, 32, 29, false},
      {0x08A1, 33, 30, false}, {0x0521, 34, 31, false}, {0x0441, 35, 32, false}, {0x02A1, 36, 33, false},
      {0x0221, 37, 34, false}, {0x0141, 38, 35, false}, {0x0111, 39, 36, false}, {0x0085, 40, 37, false},
      {0x0049, 41, 38, false}, {0x0025, 42, 39, false}, {0x0015, 43, 40, false}, {0x0009, 44, 41, false},
      {0x0005, 45, 42, false}, {0x0001, 45, 43, false}, {0x5601, 46, 46, false},
  };
  std::array<State, 94> states{};
  for (std::size_t i = 0; i < states.size(); ++i) {
    const auto& line = kTable[i / 2];
    const unsigned expected = i & 1;
    states[i] = {line.chance, static_cast<std::uint8_t>(line.ifExpected * 2 + expected),
                 static_cast<std::uint8_t>(line.ifNot * 2 + (expected ^ line.turns))};
  }
  return states;
}();

JBIG2ArithmeticDecoder::JBIG2ArithmeticDecoder(std::span<const std::uint8_t> data) : data_(data) {
  // The first byte goes in by hand, and ReadByte, which looks at the byte at at_ before it moves
  // on, adds the second. Seven bits are shifted in at once, so one or none is left before the next
  // refill.
  code_ = (data_.empty() ? 0xFFu : data_[0]) << 16;
  ReadByte();
  code_ <<= 7;
  bits_ -= 7;
}

void JBIG2ArithmeticDecoder::ReadByte() {
  // Writers leave out what the decoder makes up: 1 bits for as long as it needs them, which may be half a page.
  const auto get = [this](std::size_t at) { return at < data_.size() ? data_[at] : 0xFFu; };
  // A byte after 0xFF carries 7 new bits and so is shifted by 9 instead of 8. One above 0x8F is a
  // marker: at_ stays where it is and 1 bits are supplied from then on. Behind the data, get gives
  // 0xFF twice, which takes the same way, so at_ never passes the size.
  if (get(at_) == 0xFF) {
    const unsigned next = get(at_ + 1);
    if (next > 0x8F) {
      code_ += 0xFF00;
      bits_ = 8;
    } else {
      ++at_;
      code_ += next << 9;
      bits_ = 7;
    }
  } else {
    ++at_;
    code_ += get(at_) << 8;
    bits_ = 8;
  }
}

// Reads a sign, up to five 1 bits that pick a range, and an offset into it. The bits 0, 1, 0 and
// 0101 give range 1 and 4 + 5 = 9; a negative zero ends a list.
std::optional<std::int32_t> JBIG2ArithmeticDecoder::DecodeNumber(NumberContexts& contexts) {
  // A range starts where the one before ends: 20 = 4 + 2^4, 84 = 20 + 2^6.
  constexpr struct {
    int bits;
    std::int64_t low;
  } kRanges[] = {{2, 0}, {4, 4}, {6, 20}, {8, 84}, {12, 340}, {32, 4436}};
  unsigned before = 1;
  const auto decode = [&] {
    const unsigned bit = Decode(contexts[before]);
    // The context is a leading 1 and the bits so far, so prefixes of different length stay apart.
    // Once it has nine bits, it keeps the last eight decoded below a fixed 256, which holds it
    // within the 512 contexts.
    before = before < 256 ? before << 1 | bit : ((before << 1 | bit) & 511) | 256;
    return bit;
  };
  const bool negative = decode();
  int range = 0;
  while (range < 5 && decode()) ++range;
  std::int64_t number = 0;
  for (int i = 0; i < kRanges[range].bits; ++i) number = number << 1 | decode();
  number += kRanges[range].low;
  if (negative && number == 0) return std::nullopt;
  return ToNumber(negative ? -number : number);
}

std::uint32_t JBIG2ArithmeticDecoder::DecodeFixed(JBIG2Contexts& contexts, int length) {
  // The leading 1 gives each prefix its own context: the bits 1, 0, 1 use contexts 1, 3 and 6 and
  // leave 13, from which 8 is taken to get 5. There must be at least 2^length contexts, and length
  // must stay below 32 for the shift.
  std::uint32_t number = 1;
  for (int i = 0; i < length; ++i) number = number << 1 | Decode(contexts[number]);
  return number - (1u << length);
}

unsigned JBIG2BitReader::ReadBit() {
  if (position_ / 8 >= data_.size()) JBIG2ThrowDamage();
  const unsigned bit = data_[position_ / 8] >> (7 - position_ % 8) & 1u;
  ++position_;
  return bit;
}

std::uint32_t JBIG2BitReader::ReadBits(int count) {
  std::uint32_t bits = 0;
  while (count-- > 0) bits = bits << 1 | ReadBit();
  return bits;
}

std::span<const std::uint8_t> JBIG2BitReader::TakeBytes(std::int64_t count) {
  const std::size_t start = (position_ + 7) / 8;
  // The start cannot pass the end, because ReadBit stops there, so the difference does not wrap. A
  // caller that has no size may pass -1 to get the error.
  if (count < 0 || static_cast<std::uint64_t>(count) > data_.size() - start) JBIG2ThrowDamage();
  position_ = (start + static_cast<std::size_t>(count)) * 8;
  return data_.subspan(start, static_cast<std::size_t>(count));
}

JBIG2HuffmanTable::JBIG2HuffmanTable(std::vector<Line> lines) : lines_(std::move(lines)) {
  // The codes follow from the order alone: shorter ones first, and among equal lengths the order
  // given. An unstable sort could hand codes to the wrong lines.
  std::stable_sort(lines_.begin(), lines_.end(), [](const Line& a, const Line& b) { return a.codeBits < b.codeBits; });
  for (const Line& line : lines_) {
    if (line.codeBits > kMaxCodeBits) JBIG2ThrowDamage();
    ++counts_[line.codeBits];
  }
}

// Grows the code bit by bit and checks whether it falls among the codes of that length. In
// standard table 1 the lengths 1, 2, 3 and 3 give the codes 0, 10, 110 and 111; the bits 10 reach
// the line from 16 on, and eight more bits of value 5 give 21.
std::optional<std::int32_t> JBIG2HuffmanTable::Decode(JBIG2BitReader& data) const {
  std::uint64_t code = 0, first = 0;  // `first` is the first code of a length
  // Lines of length 0 are sorted to the front and have no code, so the search starts behind them.
  std::size_t line = counts_[0];
  for (int length = 1; length <= kMaxCodeBits; ++length) {
    code = code << 1 | data.ReadBit();
    first <<= 1;
    if (code >= first && code - first < counts_[length]) {
      const Line& found = lines_[line + (code - first)];
      if (found.kind == Line::kEnd) return std::nullopt;
      const std::int64_t more = data.ReadBits(found.rangeBits);
      return ToNumber(found.kind == Line::kDown ? found.low - more : found.low + more);
    }
    first += counts_[length];
    line += counts_[length];
  }
  JBIG2ThrowDamage();
}

JBIG2HuffmanTable JBIG2HuffmanTable::Read(JBIG2BitReader& data) {
  constexpr std::size_t kMaxLines = 1 << 16;
  const std::uint32_t flags = data.ReadBits(8);
  // Both widths are stored less one: flags of 0x42 give code lengths of 2 bits and range lengths
  // of 5.
  const int codeBits = (flags >> 1 & 7) + 1, rangeBits = (flags >> 4 & 7) + 1;
  const std::int32_t low = static_cast<std::int32_t>(data.ReadBits(32));
  const std::int32_t high = static_cast<std::int32_t>(data.ReadBits(32));
  const auto readLength = [&](int bits) { return static_cast<std::uint8_t>(data.ReadBits(bits)); };
  std::vector<Line> lines;
  for (std::int64_t at = low; at < high;) {
    const std::uint8_t length = readLength(codeBits), range = readLength(rangeBits);
    // The range is checked before it becomes a shift. The number of lines is bounded because
    // ranges of 0 bits take a line for each number, and low and high may lie almost 2^32 apart.
    if (range > 32 || lines.size() >= kMaxLines) JBIG2ThrowDamage();
    lines.push_back({static_cast<std::int32_t>(at), length, range});
    at += std::int64_t{1} << range;
  }
  // Two open lines cover what lies below and above; the lower one counts down from low - 1. Their
  // lengths follow in the data in this order, then that of the end line.
  lines.push_back({ToNumber(std::int64_t{low} - 1), readLength(codeBits), 32, Line::kDown});
  lines.push_back({high, readLength(codeBits), 32});
  if (flags & 1) lines.push_back({0, readLength(codeBits), 0, Line::kEnd});
  return JBIG2HuffmanTable(std::move(lines));
}

const JBIG2HuffmanTable& JBIG2HuffmanTable::GetStandard(int number) {
  constexpr auto kDown = Line::kDown;
  constexpr auto kEnd = Line::kEnd;
  // A line gives the lowest number, the code length and the range bits. The order matters, as
  // lines of equal length get ascending codes in it; sorting them by number would change what is
  // decoded. The tables are built at the first call and then shared.
  static const JBIG2HuffmanTable kTables[] = {
      JBIG2HuffmanTable({{0, 1, 4}, {16, 2, 8}, {272, 3, 16}, {65808, 3, 32}}),
      JBIG2HuffmanTable({{0, 1, 0}, {1, 2, 0}, {2, 3, 0}, {3, 4, 3}, {11, 5, 6}, {75, 6, 32}, {0, 6, 0, kEnd}}),
      JBIG2HuffmanTable({{-256, 8, 8},
                         {0, 1, 0},
                         {1, 2, 0},
                         {2, 3, 0},
                         {3, 4, 3},
                         {11, 5, 6},
                         {-257, 8, 32, kDown},
                         {75, 7, 32},
                         {0, 6, 0, kEnd}}),
      JBIG2HuffmanTable({{1, 1, 0}, {2, 2, 0}, {3, 3, 0}, {4, 4, 3}, {12, 5, 6}, {76, 5, 32}}),
      JBIG2HuffmanTable(
          {{-255, 7, 8}, {1, 1, 0}, {2, 2, 0}, {3, 3, 0}, {4, 4, 3}, {12, 5, 6}, {-256, 7, 32, kDown}, {76, 6, 32}}),
      JBIG2HuffmanTable({{-2048, 5, 10},
                         {-1024, 4, 9},
                         {-512, 4, 8},
                         {-256, 4, 7},
                         {-128, 5, 6},
                         {-64, 5, 5},
                         {-32, 4, 5},
                         {0, 2, 7},
                         {128, 3, 7},
                         {256, 3, 8},
                         {512, 4, 9},
                         {1024, 4, 10},
                         {-2049, 6, 32, kDown},
                         {2048, 6, 32}}),
      JBIG2HuffmanTable({{-1024, 4, 9},
                         {-512, 3, 8},
                         {-256, 4, 7},
                         {-128, 5, 6},
                         {-64, 5, 5},
                         {-32, 4, 5},
                         {0, 4, 5},
                         {32, 5, 5},
                         {64, 5, 6},
                         {128, 4, 7},
                         {256, 3, 8},
                         {512, 3, 9},
                         {1024, 3, 10},
                         {-1025, 5, 32, kDown},
                         {2048, 5, 32}}),
      JBIG2HuffmanTable({{-15, 8, 3},         {-7, 9, 1},    {-5, 8, 1},     {-3, 9, 0},  {-2, 7, 0},  {-1, 4, 0},
                         {0, 2, 1},           {2, 5, 0},     {3, 6, 0},      {4, 3, 4},   {20, 6, 1},  {22, 4, 4},
                         {38, 4, 5},          {70, 5, 6},    {134, 5, 7},    {262, 6, 7}, {390, 7, 8}, {646, 6, 10},
                         {-16, 9, 32, kDown}, {1670, 9, 32}, {0, 2, 0, kEnd}}),
      JBIG2HuffmanTable({{-31, 8, 4},   {-15, 9, 2},         {-11, 8, 2},   {-7, 9, 1},     {-5, 7, 1},  {-3, 4, 1},
                         {-1, 3, 1},    {1, 3, 1},           {3, 5, 1},     {5, 6, 1},      {7, 3, 5},   {39, 6, 2},
                         {43, 4, 5},    {75, 4, 6},          {139, 5, 7},   {267, 5, 8},    {523, 6, 8}, {779, 7, 9},
                         {1291, 6, 11}, {-32, 9, 32, kDown}, {3339, 9, 32}, {0, 2, 0, kEnd}}),
      JBIG2HuffmanTable({{-21, 7, 4},         {-5, 8, 0},    {-4, 7, 0},     {-3, 5, 0},  {-2, 2, 2},    {2, 5, 0},
                         {3, 6, 0},           {4, 7, 0},     {5, 8, 0},      {6, 2, 6},   {70, 5, 5},    {102, 6, 5},
                         {134, 6, 6},         {198, 6, 7},   {326, 6, 8},    {582, 6, 9}, {1094, 6, 10}, {2118, 7, 11},
                         {-22, 8, 32, kDown}, {4166, 8, 32}, {0, 2, 0, kEnd}}),
      JBIG2HuffmanTable({{1, 1, 0},
                         {2, 2, 1},
                         {4, 4, 0},
                         {5, 4, 1},
                         {7, 5, 1},
                         {9, 5, 2},
                         {13, 6, 2},
                         {17, 7, 2},
                         {21, 7, 3},
                         {29, 7, 4},
                         {45, 7, 5},
                         {77, 7, 6},
                         {141, 7, 32}}),
      JBIG2HuffmanTable({{1, 1, 0},
                         {2, 2, 0},
                         {3, 3, 1},
                         {5, 5, 0},
                         {6, 5, 1},
                         {8, 6, 1},
                         {10, 7, 0},
                         {11, 7, 1},
                         {13, 7, 2},
                         {17, 7, 3},
                         {25, 7, 4},
                         {41, 8, 5},
                         {73, 8, 32}}),
      JBIG2HuffmanTable({{1, 1, 0},
                         {2, 3, 0},
                         {3, 4, 0},
                         {4, 5, 0},
                         {5, 4, 1},
                         {7, 3, 3},
                         {15, 6, 1},
                         {17, 6, 2},
                         {21, 6, 3},
                         {29, 6, 4},
                         {45, 6, 5},
                         {77, 7, 6},
                         {141, 7, 32}}),
      JBIG2HuffmanTable({{-2, 3, 0}, {-1, 3, 0}, {0, 1, 0}, {1, 3, 0}, {2, 3, 0}}),
      JBIG2HuffmanTable({{-24, 7, 4},
                         {-8, 6, 2},
                         {-4, 5, 1},
                         {-2, 4, 0},
                         {-1, 3, 0},
                         {0, 1, 0},
                         {1, 3, 0},
                         {2, 4, 0},
                         {3, 5, 1},
                         {5, 6, 2},
                         {9, 7, 4},
                         {-25, 7, 32, kDown},
                         {25, 7, 32}}),
  };
  return kTables[number - 1];
}
