/*
 * Adds stepping back to an input stream and batching to an output stream. On the input side data
 * come in whole chunks: Peek lends what is left of the current chunk and calls Refill when nothing
 * is, and ReadInto is built on Peek and Consume. Unread moves the cursor back, if needed into the
 * chunk before, and the mark is a count of bytes consumed since it was set. On the output side
 * small writes gather in a buffer until they reach the threshold or Flush is called.
 */
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"

GBufferedInStreamDecorator::GBufferedInStreamDecorator(GInStreamRef source, std::int32_t chunkSize)
    : source_(std::move(source)), chunkSize_(std::max(chunkSize, 1)) {}

std::unique_ptr<GInStream> GBufferedInStreamDecorator::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto clone = std::make_unique<GBufferedInStreamDecorator>(std::move(source), chunkSize_);
  clone->current_ = current_;
  clone->previous_ = previous_;
  clone->onPrevious_ = onPrevious_;
  clone->cursor_ = cursor_;
  clone->markCount_ = markCount_;
  return clone;
}

std::int32_t GBufferedInStreamDecorator::Chunk::ReadFrom(GInStream& source, std::int32_t count) {
  constexpr std::int32_t kCacheLine = 64;
  room_.SetLength(std::int64_t{count} + kCacheLine);
  std::uint8_t* const room = room_.GetWritable();
  // Distance from the start of the room to the next multiple of 64: an address that is 16 past one
  // gives 48. It is at most 63, so the 64 extra bytes always leave space for `count`.
  begin_ = static_cast<std::int32_t>(-reinterpret_cast<std::uintptr_t>(room) % kCacheLine);
  const std::int32_t read = source.ReadInto(room + begin_, count);
  room_.SetLength(begin_ + std::max(read, 0));
  return read;
}

bool GBufferedInStreamDecorator::Refill() {
  // The newer chunk was stepped over completely, so it is read again from its first byte, without
  // touching the source.
  if (onPrevious_) {
    std::swap(current_, previous_);
    onPrevious_ = false;
  } else {
    // Reading into the third chunk leaves the other two intact at the end of the source, so Unread
    // still works there.
    if (incoming_.ReadFrom(*source_, chunkSize_) < 1) return false;
    // The two swaps rotate the chunks: current becomes previous, the new one current, and the
    // oldest lends its memory to the next read.
    std::swap(previous_, current_);
    std::swap(current_, incoming_);
  }
  cursor_ = 0;
  return true;
}

std::int32_t GBufferedInStreamDecorator::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t total = 0;
  while (total < count) {
    std::int32_t have;
    const std::uint8_t* bytes = Peek(have);
    if (!bytes) break;
    have = std::min(have, count - total);
    std::memcpy(out + total, bytes, static_cast<std::size_t>(have));
    Consume(have);
    total += have;
  }
  return total > 0 ? total : -1;
}

void GBufferedInStreamDecorator::Rewind() {
  source_->Rewind();
  current_.Clear();
  previous_.Clear();
  onPrevious_ = false;
  cursor_ = 0;
  markCount_ = -1;
}

const std::uint8_t* GBufferedInStreamDecorator::Peek(std::int32_t& have) {
  have = 0;
  // A loop, since Unread on a fresh stream swaps two empty chunks and the first Refill only swaps
  // them back.
  while (cursor_ == current_.GetLength()) {
    if (!Refill()) return nullptr;
  }
  have = current_.GetLength() - cursor_;
  return current_.GetData() + cursor_;
}

void GBufferedInStreamDecorator::Consume(std::int32_t count) {
  cursor_ += count;
  if (markCount_ >= 0) markCount_ += count;
}

// Goes back one chunk at most. With chunks of 100 bytes and the cursor at 30, Unread(50) gives
// back 30, swaps, and sets the cursor to 80 for the other 20.
std::int32_t GBufferedInStreamDecorator::Unread(std::int32_t count) {
  std::int32_t done = std::clamp(count, 0, cursor_);
  cursor_ -= done;
  if (done < count && !onPrevious_) {
    std::swap(current_, previous_);
    onPrevious_ = true;
    const std::int32_t more = std::min(current_.GetLength(), count - done);
    cursor_ = current_.GetLength() - more;
    done += more;
  }
  // Stepping back behind the mark drops it: the count falls to -1.
  if (markCount_ >= 0) markCount_ = std::max(markCount_ - done, -1);
  return done;
}

std::int32_t GBufferedInStreamDecorator::SetMark() { return markCount_ = 0; }

std::int32_t GBufferedInStreamDecorator::ResetToMark() {
  const std::int32_t count = markCount_;
  // Cleared first, so that Unread does not count against the mark. A mark further back than the
  // chunks held gives a smaller result than the distance read.
  markCount_ = -1;
  return count > 0 ? Unread(count) : count;
}

GBufferedOutStreamDecorator::GBufferedOutStreamDecorator(GOutStreamRef target, std::int32_t threshold)
    : target_(std::move(target)), threshold_(threshold) {}

GBufferedOutStreamDecorator::~GBufferedOutStreamDecorator() {
  try {
    if (!failed_) Flush();
  } catch (...) {  // whoever needs to know has called Flush
  }
}

std::int32_t GBufferedOutStreamDecorator::WriteBytes(const void* data, std::int32_t count) {
  if (failed_) throw GSimpleException(GErrorCode::kWriteFailed);
  if (count < 1) return 0;
  // With a threshold of 100 and 90 bytes pending, a write of 20 sends all 110 in one call. The sum
  // is taken in 64 bits so that it cannot overflow.
  if (static_cast<std::int64_t>(pending_.GetLength()) + count < threshold_) {
    pending_.Append(data, count);
  } else if (pending_.IsEmpty()) {
    WriteThrough(data, count);
  } else {
    pending_.Append(data, count);
    WriteThrough(pending_.GetData(), pending_.GetLength());
    pending_.SetLength(0);
  }
  return count;
}

void GBufferedOutStreamDecorator::Flush() {
  if (failed_) throw GSimpleException(GErrorCode::kWriteFailed);
  if (!pending_.IsEmpty()) {
    WriteThrough(pending_.GetData(), pending_.GetLength());
    pending_.SetLength(0);
  }
  target_->Flush();
}

std::int64_t GBufferedOutStreamDecorator::GetPosition() const { return target_->GetPosition() + pending_.GetLength(); }

void GBufferedOutStreamDecorator::WriteThrough(const void* data, std::int32_t count) {
  // An exception skips the reset below, so the flag stays set and later calls throw.
  failed_ = true;  // nobody knows how much of a failed write arrived
  target_->WriteBytes(data, count);
  failed_ = false;
}
