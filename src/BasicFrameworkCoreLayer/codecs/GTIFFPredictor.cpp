/*
 * Applies or undoes horizontal differencing of samples while a stream is read. ReadInto pulls rows
 * from the source, lets the virtual ProcessRow change them in place and hands the bytes out,
 * keeping what did not fit of a row in row_ for the next call. The decoder adds and the encoder
 * subtracts; both go through ForSamples, which picks an accessor for the sample size, so that one
 * loop serves them all.
 */
#include "BasicFrameworkCoreLayer/codecs/GTIFFPredictor.h"

#include <algorithm>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

// Samples of a row by position.
class Bytes {
 public:
  explicit Bytes(std::uint8_t* row) : row_(row) {}
  std::uint32_t Get(std::int64_t at) const { return row_[at]; }
  void Set(std::int64_t at, std::uint32_t value) const { row_[at] = static_cast<std::uint8_t>(value); }

 private:
  std::uint8_t* row_;
};

// Samples of 16 bits, the high byte first whatever the byte order of the machine.
class Words {
 public:
  explicit Words(std::uint8_t* row) : row_(row) {}
  std::uint32_t Get(std::int64_t at) const { return static_cast<std::uint32_t>(row_[2 * at]) << 8 | row_[2 * at + 1]; }
  void Set(std::int64_t at, std::uint32_t value) const {
    row_[2 * at] = static_cast<std::uint8_t>(value >> 8);
    row_[2 * at + 1] = static_cast<std::uint8_t>(value);
  }

 private:
  std::uint8_t* row_;
};

template <int kBits>
class Parts {
 public:
  explicit Parts(std::uint8_t* row) : row_(row) {}
  std::uint32_t Get(std::int64_t at) const { return row_[at / kPerByte] >> GetShift(at) & kMask; }
  void Set(std::int64_t at, std::uint32_t value) const {
    std::uint8_t& byte = row_[at / kPerByte];
    byte = static_cast<std::uint8_t>((byte & ~(kMask << GetShift(at))) | (value & kMask) << GetShift(at));
  }

 private:
  static constexpr int kPerByte = 8 / kBits;
  static constexpr std::uint32_t kMask = (1 << kBits) - 1;
  // The first sample of a byte lies in its highest bits: with 2 bits, sample 5 is in byte 1 and
  // shifted by 8 - 2 - 1 * 2 = 4.
  static int GetShift(std::int64_t at) { return 8 - kBits - static_cast<int>(at % kPerByte) * kBits; }

  std::uint8_t* row_;
};

// Calls `process` with the samples of a row and their number.
template <class Process>
void ForSamples(int bits, std::uint8_t* row, std::int32_t length, const Process& process) {
  // Bits at the end that make no whole sample stay as they are.
  const std::int64_t count = length * 8LL / bits;
  switch (bits) {
    case 1:
      return process(Parts<1>(row), count);
    case 2:
      return process(Parts<2>(row), count);
    case 4:
      return process(Parts<4>(row), count);
    case 8:
      return process(Bytes(row), count);
    case 16:
      return process(Words(row), count);
  }
}

}  // namespace

GTIFFPred2::GTIFFPred2(GInStreamRef source, std::int32_t columns, std::int32_t colors, std::int32_t bitsPerComponent)
    : colors_(colors),
      bits_(bitsPerComponent),
      source_(std::move(source)),
      rowBytes_(RowLayout(columns, colors, bitsPerComponent).rowBytes) {
  if (bits_ > 16 || (bits_ & (bits_ - 1)) != 0) throw GSimpleException(GErrorCode::kInvalidData);
}

GTIFFPred2::GTIFFPred2(std::unique_ptr<GInStream> source, const GTIFFPred2& original)
    : colors_(original.colors_),
      bits_(original.bits_),
      source_(std::move(source)),
      rowBytes_(original.rowBytes_),
      row_(original.row_),
      held_(original.held_),
      ended_(original.ended_) {}

std::int32_t GTIFFPred2::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (ended_ && held_ == 0) return -1;
  if (count < 1) return 0;
  std::int32_t produced = 0;
  for (;;) {
    if (const std::int32_t taken = std::min(held_, count - produced); taken > 0) {
      std::memcpy(out + produced, row_.end() - held_, static_cast<std::size_t>(taken));
      held_ -= taken;
      produced += taken;
    }
    if (produced == count || ended_) return produced > 0 ? produced : -1;

    // Whole rows go straight into the caller's buffer and skip row_. With rows of 100 bytes and a
    // count of 250, 200 bytes are read directly, then a third row goes to row_, gives 50 and holds
    // 50.
    if (const std::int32_t whole = (count - produced) / rowBytes_ * rowBytes_; whole > 0) {
      const std::int32_t have = static_cast<std::int32_t>(ReadFully(*source_, out + produced, whole));
      for (std::int32_t at = 0; at < have; at += rowBytes_)
        ProcessRow(out + produced + at, std::min(rowBytes_, have - at));
      produced += have;
      // A short read marks the end; a source that ends exactly with a row shows it by the empty
      // read that follows.
      ended_ = have < whole;
    } else {
      held_ = ReadFully(*source_, row_, rowBytes_);
      ended_ = held_ < rowBytes_;
      if (held_ > 0) ProcessRow(row_.GetWritable(), held_);
    }
  }
}

void GTIFFPred2::Rewind() {
  held_ = 0;
  ended_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GTIFFPred2Decode::Clone() const {
  std::unique_ptr<GInStream> source = GetSource().Clone();
  if (!source) return nullptr;
  return std::unique_ptr<GInStream>(new GTIFFPred2Decode(std::move(source), *this));
}

void GTIFFPred2Decode::ProcessRow(std::uint8_t* row, std::int32_t length) const {
  ForSamples(bits_, row, length, [this](const auto& samples, std::int64_t count) {
    // Goes upwards because the sample to the left must already be restored. Set cuts the sum to
    // the sample size, so 250 + 10 gives 4 with 8 bits.
    for (std::int64_t i = colors_; i < count; ++i) samples.Set(i, samples.Get(i) + samples.Get(i - colors_));
  });
}

std::unique_ptr<GInStream> GTIFFPred2Encode::Clone() const { return nullptr; }

void GTIFFPred2Encode::ProcessRow(std::uint8_t* row, std::int32_t length) const {
  ForSamples(bits_, row, length, [this](const auto& samples, std::int64_t count) {
    // Goes downwards so that the sample to the left still has its original value; 5 - 250 wraps to
    // 11 with 8 bits.
    for (std::int64_t i = count; i-- > colors_;) samples.Set(i, samples.Get(i) - samples.Get(i - colors_));
  });
}
