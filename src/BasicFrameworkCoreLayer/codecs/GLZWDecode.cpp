/*
 * Turns a stream of LZW codes back into bytes on demand. ReadInto draws codes through NextString,
 * which fetches them with NextCode and usually adds a table entry, and Write lays a string out
 * from its last eight bytes to its first. A string goes straight to the caller where there is
 * room, otherwise into last_, from which the following rounds or calls take it. The position in
 * the data is shared between input_ and the State, so the two have to be kept, cloned and
 * restarted together.
 */
#include "BasicFrameworkCoreLayer/codecs/GLZWDecode.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

constexpr std::int32_t kClear = 256;
constexpr std::int32_t kEnd = 257;
constexpr std::int32_t kFirstFree = 258;
constexpr int kShortest = 9;
constexpr int kLongest = 12;
constexpr int kStep = 8;

void Put(std::uint64_t tail, std::uint8_t* out) {
  if constexpr (std::endian::native == std::endian::big) tail = __builtin_bswap64(tail);
  std::memcpy(out, &tail, kStep);
}

}  // namespace

GLZWDecode::GLZWDecode(GInStreamRef source, bool earlyChange)
    : source_(std::move(source)), input_(*source_), earlyChange_(earlyChange) {
  // Codes 256 and 257 get entries too, but NextString acts on them instead of returning them, so
  // theirs are not looked up.
  for (std::int32_t i = 0; i < kFirstFree; ++i) {
    const std::uint8_t byte = static_cast<std::uint8_t>(i);
    table_[i] = {byte, 1, 0, byte};
  }
}

inline std::int32_t GLZWDecode::NextCode(State& state) {
  if (state.have < state.width) {
    std::int32_t have;
    const std::uint8_t* bytes = input_.GetBlock(have);
    if (have >= 8) {
      std::uint64_t more;
      std::memcpy(&more, bytes, 8);
      if constexpr (std::endian::native == std::endian::little) more = __builtin_bswap64(more);
      // As many whole bytes as keep `have` below 64: with 5 bits left, 7 bytes make 61. The 3
      // surplus bits below them do no harm, since the same bits are ORed over them later.
      const int taken = (63 - state.have) / 8;
      state.bits |= more >> state.have;  // with a part of the next byte, which comes again
      state.have += 8 * taken;
      input_.Advance(taken);
    } else {
      while (state.have < state.width) {
        const int byte = input_.Next();
        // A source that runs dry looks like an end code; leftover bits too few for a code are
        // dropped.
        if (byte < 0) return kEnd;
        state.bits |= static_cast<std::uint64_t>(byte) << (56 - state.have);
        state.have += 8;
      }
    }
  }
  const std::int32_t code = static_cast<std::int32_t>(state.bits >> (64 - state.width));
  state.bits <<= state.width;
  state.have -= state.width;
  return code;
}

// Needs room for seven bytes more than the string has.
inline void GLZWDecode::Write(const Entry& entry, std::uint8_t* out) const {
  const Entry* at = &entry;
  // A string of 20 bytes has its tail at offset 16; the entries reached through `before` fill
  // offsets 8 and 0.
  std::int32_t offset = (entry.length - 1) / kStep * kStep;
  for (; offset > 0; offset -= kStep) {
    Put(at->tail, out + offset);
    at = &table_[at->before];
  }
  Put(at->tail, out);
}

// The code of the next string to write, or -1 at the end.
inline std::int32_t GLZWDecode::NextString(State& state) {
  std::int32_t code = NextCode(state);
  while (code == kClear) {
    state.width = kShortest;
    // Old entries stay in the table, but codes beyond `next` are refused, so none is reached
    // before it is defined anew.
    state.next = kFirstFree;
    state.previous = -1;
    code = NextCode(state);
  }
  if (code == kEnd) return -1;
  if (state.previous < 0) {
    if (code > kEnd) throw GSimpleException(GErrorCode::kInvalidData);
  } else {
    if (code > state.next) throw GSimpleException(GErrorCode::kInvalidData);
    if (state.next < kTableSize) {
      // The string before and a byte more: the first of this code, which may be the very one that is being defined.
      const Entry& previous = table_[state.previous];
      const std::uint64_t last = code == state.next ? previous.first : table_[code].first;
      // After a string of 8 bytes the tail is full: the new one of 9 starts a tail with the last
      // byte alone and points back to the previous code. After one of 9 the byte goes to bits 8 to
      // 15 of the copied tail, and `before` is inherited.
      const int within = previous.length % kStep;
      table_[state.next++] = {
          last << (8 * within) | (within == 0 ? 0 : previous.tail), static_cast<std::uint16_t>(previous.length + 1),
          within == 0 ? static_cast<std::uint16_t>(state.previous) : previous.before, previous.first};
      // With early change, defining entry 510 makes `next` 511, and 511 + 1 = 512 turns the width
      // to 10; without it that happens one entry later.
      if (state.next + earlyChange_ == 1 << state.width && state.width < kLongest) ++state.width;
    }
  }
  state.previous = code;
  return code;
}

std::int32_t GLZWDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return -1;
  if (!started_) {
    const int first = input_.Next();
    if (first < 0 || input_.PeekByte() < 0) throw GSimpleException(GErrorCode::kInvalidData);
    state_ = {static_cast<std::uint64_t>(first) << 56, 8, kShortest, kFirstFree, -1};
    started_ = true;
  }
  std::int32_t produced = 0;
  State state = state_;  // where the bytes written to `out` cannot touch it
  while (produced < count) {
    if (lastTaken_ < lastLength_) {
      const std::int32_t taken = std::min(lastLength_ - lastTaken_, count - produced);
      std::memcpy(out + produced, last_ + lastTaken_, static_cast<std::size_t>(taken));
      lastTaken_ += taken;
      produced += taken;
      continue;
    }
    const std::int32_t code = ended_ ? -1 : NextString(state);
    ended_ = code < 0;
    if (ended_) break;
    const Entry& entry = table_[code];
    // The margin covers the bytes that Put writes behind the end of a string.
    if (count - produced >= entry.length + kStep) {
      Write(entry, out + produced);
      produced += entry.length;
    } else {
      Write(entry, last_);
      lastLength_ = entry.length;
      lastTaken_ = 0;
    }
  }
  state_ = state;
  return produced > 0 ? produced : -1;
}

void GLZWDecode::Rewind() {
  input_.Reset();
  // state_ may stay, since the next read sets it anew once started_ is false.
  started_ = ended_ = false;
  lastLength_ = lastTaken_ = 0;
  source_->Rewind();
}

std::unique_ptr<GInStream> GLZWDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GLZWDecode>(std::move(source), earlyChange_);
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->started_ = started_;
  copy->ended_ = ended_;
  copy->state_ = state_;
  // The constructor has made the entries below 258. Before the first read `next` is 0, and the
  // maximum leaves the range empty.
  std::copy(table_ + kFirstFree, table_ + std::max(state_.next, kFirstFree), copy->table_ + kFirstFree);
  // What is undelivered moves to the front, so lastTaken_ of the copy stays 0.
  std::copy(last_ + lastTaken_, last_ + lastLength_, copy->last_);
  copy->lastLength_ = lastLength_ - lastTaken_;
  return copy;
}
