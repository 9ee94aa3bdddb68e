#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// The two ways in which JBIG2 data code numbers (ITU-T T.88, annexes A, B and E). All throw 2452 at damage.

[[noreturn]] void JBIG2ThrowDamage();

// An adaptive state for each context in which bits are decoded.
using JBIG2Contexts = std::vector<std::uint8_t>;

class JBIG2ArithmeticDecoder {
 public:
  using NumberContexts = std::array<std::uint8_t, 512>;

  explicit JBIG2ArithmeticDecoder(std::span<const std::uint8_t> data);

  unsigned Decode(std::uint8_t& context) {
    const State& state = kStates[context];
    const std::uint32_t chance = state.chance;
    unsigned bit = context & 1u;
    interval_ -= chance;
    if (code_ >> 16 >= chance) {
      code_ -= chance << 16;
      if (interval_ & 0x8000) return bit;
      const bool expected = interval_ >= chance;
      bit ^= !expected;
      context = expected ? state.ifExpected : state.ifNot;
    } else {
      const bool expected = interval_ < chance;
      bit ^= !expected;
      context = expected ? state.ifExpected : state.ifNot;
      interval_ = chance;
    }
    do {
      if (bits_ == 0) ReadByte();
      interval_ <<= 1;
      code_ <<= 1;
      --bits_;
    } while (!(interval_ & 0x8000));
    return bit;
  }
  // Nothing for the code that ends a list.
  std::optional<std::int32_t> DecodeNumber(NumberContexts& contexts);
  // Needs a context for each number of that length.
  std::uint32_t DecodeFixed(JBIG2Contexts& contexts, int length);

 private:
  // The lowest bit of a state is the bit that it expects.
  struct State {
    std::uint16_t chance;  // that another one comes
    std::uint8_t ifExpected, ifNot;
  };
  static const std::array<State, 94> kStates;

  void ReadByte();

  std::span<const std::uint8_t> data_;
  std::size_t at_ = 0;
  std::uint32_t code_ = 0;
  std::uint32_t interval_ = 0x8000;
  int bits_ = 0;
};

class JBIG2BitReader {
 public:
  explicit JBIG2BitReader(std::span<const std::uint8_t> data) : data_(data) {}
  unsigned ReadBit();
  std::uint32_t ReadBits(int count);
  // The next bytes, from the next whole one on.
  std::span<const std::uint8_t> TakeBytes(std::int64_t count);
  std::span<const std::uint8_t> GetRest() const { return data_.subspan((position_ + 7) / 8); }

 private:
  std::span<const std::uint8_t> data_;
  std::size_t position_ = 0;  // in bits
};

// Short codes for frequent numbers. A line stands for the numbers from `low` on, of which `rangeBits` bits tell one.
class JBIG2HuffmanTable {
 public:
  struct Line {
    std::int32_t low;
    std::uint8_t codeBits;  // 0: never used
    std::uint8_t rangeBits;
    enum Kind : std::uint8_t { kUp, kDown, kEnd } kind = kUp;  // kDown: downwards from `low`; kEnd: ends a list
  };

  explicit JBIG2HuffmanTable(std::vector<Line> lines);
  // From the data of a segment that defines one.
  static JBIG2HuffmanTable Read(JBIG2BitReader& data);
  // 1 to 15.
  static const JBIG2HuffmanTable& GetStandard(int number);

  std::optional<std::int32_t> Decode(JBIG2BitReader& data) const;

 private:
  static constexpr int kMaxCodeBits = 32;

  std::vector<Line> lines_;  // by length of their codes, which ascend
  std::array<std::uint32_t, kMaxCodeBits + 1> counts_{};
};
