/*
 * Expands and produces run-length data, in which a length byte precedes either bytes to copy or
 * one byte to repeat. The decoder keeps the current run in left_ and repeated_, so a run can
 * stretch over several calls. The encoder builds one block at a time in pending_ and hands it out
 * piecemeal; EncodeBlock collects literal bytes and leaves a run that it meets to PutRun.
 */
#include "BasicFrameworkCoreLayer/codecs/GRunLengthStream.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr std::int32_t kLongestRun = 128;  // of what one length byte covers
constexpr std::uint8_t kEndMark = 128;

}  // namespace

GRunLengthDecode::GRunLengthDecode(GInStreamRef source) : source_(std::move(source)), input_(*source_) {}

// Length bytes 0 to 127 announce 1 to 128 bytes to copy, and 129 to 255 announce 128 down to 2
// repeats: 254 means three.
bool GRunLengthDecode::NextRun() {
  const int length = ended_ ? -1 : input_.Next();
  if (length < 0) return false;
  ended_ = length == kEndMark;
  if (ended_) return false;
  repeated_ = -1;
  left_ = length + 1;
  if (length > kEndMark) {
    repeated_ = input_.Next();
    // If the byte to repeat is missing, the run is empty; ReadInto then finds nothing to copy and
    // stops.
    left_ = repeated_ < 0 ? 0 : 257 - length;
  }
  return true;
}

std::int32_t GRunLengthDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t produced = 0;
  while (produced < count && (left_ > 0 || NextRun())) {
    std::int32_t part = std::min(left_, count - produced);
    if (repeated_ >= 0) {
      std::memset(out + produced, repeated_, static_cast<std::size_t>(part));
    } else {
      std::int32_t have;
      const std::uint8_t* bytes = input_.GetBlock(have);
      // A literal may reach beyond the block at hand; left_ keeps the rest for another round.
      part = std::min(part, have);
      if (part < 1) {
        left_ = 0;
        break;
      }
      std::memcpy(out + produced, bytes, static_cast<std::size_t>(part));
      input_.Advance(part);
    }
    produced += part;
    left_ -= part;
  }
  return produced > 0 ? produced : -1;
}

void GRunLengthDecode::Rewind() {
  input_.Reset();
  // repeated_ may stay, as NextRun sets it before it is used again.
  left_ = 0;
  ended_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GRunLengthDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GRunLengthDecode>(std::move(source));
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->left_ = left_;
  copy->repeated_ = repeated_;
  copy->ended_ = ended_;
  return copy;
}

GRunLengthEncode::GRunLengthEncode(GInStreamRef source) : source_(std::move(source)), input_(*source_) {}

// Writes a run that began with `length` equal bytes and takes what follows of it.
void GRunLengthEncode::PutRun(std::uint8_t byte, std::int32_t length) {
  // The end of the source shows as a negative number, which equals no byte. The limit of 128 keeps
  // the length byte at 129 or more, clear of the end mark.
  while (length < kLongestRun && input_.PeekByte() == byte) {
    input_.Advance(1);
    ++length;
  }
  const std::uint8_t run[] = {static_cast<std::uint8_t>(257 - length), byte};
  pending_.Append(run, sizeof run);
}

// Two equal bytes at the start of a block are a run; inside a literal it takes three, which end it.
void GRunLengthEncode::EncodeBlock() {
  std::uint8_t block[1 + kLongestRun];
  std::uint8_t* const literal = block + 1;
  std::int32_t length = 0;
  std::int32_t run = 0;
  int next = 0;
  // The length is tested before a byte is taken, so a full literal does not swallow the byte after
  // it.
  while (length < kLongestRun && run == 0 && (next = input_.Next()) >= 0) {
    if (length > 0 && next == literal[length - 1] && (length == 1 || next == literal[length - 2])) {
      // Bytes of the run that are already in the literal are taken back. For a b c c c c the third
      // c finds four bytes there; two remain, and the output is 1 a b 253 c.
      run = std::min(length + 1, 3);
      length -= run - 1;
    } else {
      literal[length++] = static_cast<std::uint8_t>(next);
    }
  }
  if (length > 0) {
    block[0] = static_cast<std::uint8_t>(length - 1);
    pending_.Append(block, 1 + length);
  }
  if (run > 0) PutRun(static_cast<std::uint8_t>(next), run);
  // Looking ahead puts the end mark behind the last block, once; an empty source yields the mark
  // alone.
  ended_ = input_.PeekByte() < 0;
  if (ended_) pending_.AppendByte(kEndMark);
}

std::int32_t GRunLengthEncode::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t produced = 0;
  while (produced < count && !(pending_.IsEmpty() && ended_)) {
    if (pending_.IsEmpty()) EncodeBlock();
    produced += pending_.Take(out + produced, count - produced);
  }
  return produced > 0 ? produced : -1;
}

void GRunLengthEncode::Rewind() {
  input_.Reset();
  pending_.Clear();
  ended_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GRunLengthEncode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GRunLengthEncode>(std::move(source));
  copy->input_ = input_.CloneOver(*copy->source_);
  // Between calls a block is complete in pending_, so no half-built literal has to be copied.
  copy->pending_ = pending_;
  copy->ended_ = ended_;
  return copy;
}
