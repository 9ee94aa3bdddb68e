#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Unpacks samples of 1, 2 or 4 bits, highest bits first, to a byte each; other sizes pass through. Values stay as they
// are: a sample of one bit gives 0 or 1.
class GBitExpander final : public GInStream {
 public:
  GBitExpander(GInStreamRef source, std::int32_t bitsPerSample);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  GInStreamRef source_;
  GByteSource input_;
  std::int32_t bits_;
  std::uint32_t byte_ = 0;    // the samples at hand, from bit 7 on
  std::int32_t samples_ = 0;  // their number
};

// Packs samples of a byte each to 1, 2, 4 or 8 bits, highest bits first. With a row length every row begins with a
// whole byte. Other sizes are errors (2462).
class GBitCompressor final : public GInStream {
 public:
  GBitCompressor(GInStreamRef source, std::int32_t bitsPerSample, std::int32_t rowLength = 0);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  GInStreamRef source_;
  GByteSource input_;
  std::int32_t bits_;
  std::int32_t rowLength_;        // in samples; 0 or less: no rows
  std::int32_t rowPosition_ = 0;  // samples read of the current row
};

// Reads numbers of any size, highest bit first.
class GBitReader {
 public:
  explicit GBitReader(GInStream& source) : bytes_(source) {}

  // 0 to 32 bits; false when the data end before, with zeros for what is missing.
  bool GetBits(std::int32_t count, std::uint32_t& value) {
    while (have_ < count) {
      const int byte = bytes_.Next();
      if (byte < 0) {
        value = static_cast<std::uint32_t>((bits_ & Mask(have_)) << (count - have_));
        have_ = 0;
        return false;
      }
      bits_ = bits_ << 8 | static_cast<std::uint32_t>(byte);
      have_ += 8;
    }
    have_ -= count;
    value = static_cast<std::uint32_t>(bits_ >> have_ & Mask(count));
    return true;
  }
  void AlignToByte() { have_ = 0; }

 private:
  static std::uint64_t Mask(std::int32_t count) { return (std::uint64_t{1} << count) - 1; }

  GByteSource bytes_;
  std::uint64_t bits_ = 0;
  std::int32_t have_ = 0;  // unread bits at the low end, less than 8 between calls
};

// Writes numbers of any size, highest bit first. Call Finish at the end: the destructor writes what is left too, but
// cannot say when that fails.
class GBitWriter {
 public:
  explicit GBitWriter(GOutStream& target) : target_(target) {}
  GBitWriter(const GBitWriter&) = delete;
  GBitWriter& operator=(const GBitWriter&) = delete;
  ~GBitWriter();

  void PutBits(std::uint32_t value, std::int32_t count);    // 0 to 32
  void PutBits64(std::uint64_t value, std::int32_t count);  // 0 to 64
  void PutRepeatedBit(std::int32_t bit, std::int32_t count);
  void AlignToByte();
  void Finish();

 private:
  GOutStream& target_;
  GBuffer block_;
  std::uint64_t bits_ = 0;
  std::int32_t have_ = 0;  // unwritten bits at the low end, less than 8 between calls
};
