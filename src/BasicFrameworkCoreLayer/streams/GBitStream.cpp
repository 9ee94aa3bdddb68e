/*
 * Converts between whole bytes and numbers of fewer or more bits, highest bit first. The expander
 * and the compressor are pull streams that take bytes through a GByteSource and keep their place
 * inside a byte or row between calls, so Rewind and Clone have to handle that place along with the
 * source. GBitWriter pushes instead: bits collect in an accumulator, whole bytes in a block, and
 * blocks go to the target. Its last bits arrive there only through Finish.
 */
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

constexpr std::int32_t kWriteBlock = 1024;

}  // namespace

// Any size but 1, 2 and 4 is stored as 8, which ReadInto takes as the sign to pass bytes through.
GBitExpander::GBitExpander(GInStreamRef source, std::int32_t bitsPerSample)
    : source_(std::move(source)),
      input_(*source_),
      bits_(bitsPerSample == 1 || bitsPerSample == 2 || bitsPerSample == 4 ? bitsPerSample : 8) {}

std::int32_t GBitExpander::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (bits_ == 8) return source_->ReadInto(out, count);
  std::int32_t produced = 0;
  while (produced < count) {
    if (samples_ == 0) {
      const int byte = input_.Next();
      if (byte < 0) break;
      byte_ = static_cast<std::uint32_t>(byte);
      samples_ = 8 / bits_;
    }
    const std::int32_t part = std::min(samples_, count - produced);
    for (std::int32_t i = 0; i < part; ++i) {
      // With 2 bits, 0xB4 gives 2, 3, 1, 0: the top bits are taken, then the rest moves up and the
      // mask cuts what left the byte.
      out[produced + i] = static_cast<std::uint8_t>(byte_ >> (8 - bits_));
      byte_ = byte_ << bits_ & 0xFF;
    }
    produced += part;
    samples_ -= part;
  }
  return produced > 0 ? produced : -1;
}

void GBitExpander::Rewind() {
  input_.Reset();
  // Samples left from the old position would otherwise come out first. `byte_` needs no reset, as
  // it is loaded anew when no samples are left.
  samples_ = 0;
  source_->Rewind();
}

std::unique_ptr<GInStream> GBitExpander::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GBitExpander>(std::move(source), bits_);
  // Tied to the copy's own source; reading through this stream's source would move both.
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->byte_ = byte_;
  copy->samples_ = samples_;
  return copy;
}

GBitCompressor::GBitCompressor(GInStreamRef source, std::int32_t bitsPerSample, std::int32_t rowLength)
    : source_(std::move(source)), input_(*source_), bits_(bitsPerSample), rowLength_(rowLength) {
  if (bits_ != 1 && bits_ != 2 && bits_ != 4 && bits_ != 8) throw GSimpleException(GErrorCode::kInvalidDataToEncode);
}

std::int32_t GBitCompressor::ReadInto(std::uint8_t* out, std::int32_t count) {
  const std::uint32_t mask = (1u << bits_) - 1;
  std::int32_t produced = 0;
  for (; produced < count; ++produced) {
    std::int32_t samples = 8 / bits_;
    // The last byte of a row takes only the samples that remain. With 1 bit and rows of 10
    // samples, a row gives a byte of 8 and a byte of 2 with six zero bits behind.
    if (rowLength_ > 0) samples = std::min(samples, rowLength_ - rowPosition_);
    std::uint32_t byte = 0;
    std::int32_t taken = 0;
    // With 4 bits the samples 0xA and 0x3 are shifted by 4 and 0 and give 0xA3. If the source ends
    // early, the low bits stay zero.
    for (int next; taken < samples && (next = input_.Next()) >= 0; ++taken)
      byte |= (static_cast<std::uint32_t>(next) & mask) << (8 - (taken + 1) * bits_);
    if (taken == 0) break;
    if (rowLength_ > 0) rowPosition_ = (rowPosition_ + taken) % rowLength_;
    out[produced] = static_cast<std::uint8_t>(byte);
  }
  return produced > 0 ? produced : -1;
}

void GBitCompressor::Rewind() {
  input_.Reset();
  rowPosition_ = 0;
  source_->Rewind();
}

std::unique_ptr<GInStream> GBitCompressor::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GBitCompressor>(std::move(source), bits_, rowLength_);
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->rowPosition_ = rowPosition_;
  return copy;
}

GBitWriter::~GBitWriter() {
  try {
    Finish();
  } catch (...) {  // whoever needs to know has called Finish
  }
}

void GBitWriter::PutBits(std::uint32_t value, std::int32_t count) {
  // At most 7 waiting bits and 32 new ones fit in 64. The mask is built in 64 bits because a
  // 32-bit shift by 32 is undefined.
  bits_ = bits_ << count | (value & ((std::uint64_t{1} << count) - 1));
  have_ += count;
  while (have_ >= 8) {
    have_ -= 8;
    // A full block goes out only when another byte follows, so up to 1024 bytes can wait for
    // Finish.
    if (block_.GetLength() == kWriteBlock) {
      target_.Write(block_);
      block_.SetLength(0);
    }
    block_.AppendByte(static_cast<std::uint8_t>(bits_ >> have_));
  }
}

void GBitWriter::PutBits64(std::uint64_t value, std::int32_t count) {
  // The high part goes first: of 40 bits, the upper 8 and then the lower 32.
  if (count > 32) PutBits(static_cast<std::uint32_t>(value >> 32), count - 32);
  PutBits(static_cast<std::uint32_t>(value), std::min(count, 32));
}

void GBitWriter::PutRepeatedBit(std::int32_t bit, std::int32_t count) {
  // 70 bits go out as 32, 32 and 6.
  for (; count > 0; count -= 32) PutBits(bit == 1 ? 0xFFFFFFFF : 0, std::min(count, 32));
}

// With 3 bits waiting 5 zeros follow; with none the remainder makes it 0 instead of 8.
void GBitWriter::AlignToByte() { PutBits(0, (8 - have_) % 8); }

void GBitWriter::Finish() {
  AlignToByte();
  if (block_.IsEmpty()) return;
  target_.Write(block_);
  block_.SetLength(0);
}
