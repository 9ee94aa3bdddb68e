/*
 * Expands LZW data with codes of 9 to 12 bits as the caller asks for bytes. ReadInto gets a code
 * from NextString, which handles clear and end codes and lets Define add a table entry from the
 * previous string; Write then puts the string out. An entry keeps just its last one to eight bytes
 * in `tail` and links through `before` to the entry that ends with the eight bytes before them.
 * Strings too close to the end of the caller's buffer pass through last_, whose rest is served
 * first by the next call.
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
  for (std::int32_t i = 0; i < kFirstFree; ++i) {
    const std::uint8_t byte = static_cast<std::uint8_t>(i);
    table_[i] = {byte, 1, 0, byte};
  }
}

std::int32_t GLZWDecode::NextCode() {
  while (have_ < width_) {
    const int byte = input_.Next();
    if (byte < 0) return kEnd;
    // Bits are kept at the top of the word, the oldest first: with 8 left and a 9-bit code wanted,
    // the next byte is shifted by 48 to sit right below them, and 7 bits remain afterwards.
    bits_ |= static_cast<std::uint64_t>(byte) << (56 - have_);
    have_ += 8;
  }
  const std::int32_t code = static_cast<std::int32_t>(bits_ >> (64 - width_));
  bits_ <<= width_;
  have_ -= width_;
  return code;
}

// Defines the next entry: the string of `start` and one byte more.
void GLZWDecode::Define(const Entry& start, std::uint8_t last) {
  Entry& entry = table_[next_++];
  const int within = start.length % kStep;
  entry.length = static_cast<std::uint16_t>(start.length + 1);
  entry.first = start.first;
  // A string of 8 bytes has a full tail, so the ninth byte starts a new one and `before` names the
  // full entry; a string of 10 gets its next byte at bit 16 and keeps the link.
  entry.before = within == 0 ? static_cast<std::uint16_t>(previous_) : start.before;
  entry.tail = static_cast<std::uint64_t>(last) << (8 * within) | (within == 0 ? 0 : start.tail);
  // With early change the codes grow to 10 bits once entry 510 is defined, otherwise after entry
  // 511.
  if (next_ + earlyChange_ == 1 << width_ && width_ < kLongest) ++width_;
}

// Needs room for seven bytes more than the string has.
void GLZWDecode::Write(const Entry& entry, std::uint8_t* out) const {
  const Entry* at = &entry;
  // Goes from the end to the front: 11 bytes are written at offset 8, then at 0. Each step writes
  // eight bytes, so the one at the end can spill past the string.
  for (std::int32_t offset = (entry.length - 1) / kStep * kStep;; offset -= kStep) {
    Put(at->tail, out + offset);
    if (offset == 0) return;
    at = &table_[at->before];
  }
}

// The code of the next string to write, or -1 at the end.
std::int32_t GLZWDecode::NextString() {
  std::int32_t code = NextCode();
  while (code == kClear) {
    // Old entries stay in the table but cannot be reached, because a code above next_ is refused.
    width_ = kShortest;
    next_ = kFirstFree;
    previous_ = -1;
    code = NextCode();
  }
  if (code == kEnd) return -1;
  if (previous_ < 0) {
    if (code > kEnd) throw GSimpleException(GErrorCode::kInvalidData);
  } else {
    if (code > next_) throw GSimpleException(GErrorCode::kInvalidData);
    const Entry& previous = table_[previous_];
    // A code may name the very entry that it defines: the string before and its own first byte.
    if (next_ < kTableSize) Define(previous, code == next_ ? previous.first : table_[code].first);
  }
  previous_ = code;
  return code;
}

std::int32_t GLZWDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return -1;
  if (!started_) {
    const int first = input_.Next();
    if (first < 0 || input_.PeekByte() < 0) throw GSimpleException(GErrorCode::kInvalidData);
    bits_ = static_cast<std::uint64_t>(first) << 56;
    have_ = 8;
    width_ = kShortest;
    next_ = kFirstFree;
    previous_ = -1;
    started_ = true;
  }
  std::int32_t produced = 0;
  while (produced < count) {
    if (lastTaken_ < lastLength_) {
      const std::int32_t taken = std::min(lastLength_ - lastTaken_, count - produced);
      std::memcpy(out + produced, last_ + lastTaken_, static_cast<std::size_t>(taken));
      lastTaken_ += taken;
      produced += taken;
      continue;
    }
    const std::int32_t code = ended_ ? -1 : NextString();
    ended_ = code < 0;
    if (ended_) break;
    const Entry& entry = table_[code];
    // Write can spill seven bytes, which must still lie inside `out`.
    if (count - produced >= entry.length + kStep) {
      Write(entry, out + produced);
      produced += entry.length;
    } else {
      Write(entry, last_);
      lastLength_ = entry.length;
      lastTaken_ = 0;
    }
  }
  return produced > 0 ? produced : -1;
}

void GLZWDecode::Rewind() {
  input_.Reset();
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
  copy->bits_ = bits_;
  copy->have_ = have_;
  copy->width_ = width_;
  copy->next_ = next_;
  copy->previous_ = previous_;
  std::copy(table_ + kFirstFree, table_ + std::max(next_, kFirstFree), copy->table_ + kFirstFree);
  // Just the unread rest is copied, to the front: of 10 bytes with 4 taken, the copy gets 6 with
  // none taken.
  std::copy(last_ + lastTaken_, last_ + lastLength_, copy->last_);
  copy->lastLength_ = lastLength_ - lastTaken_;
  return copy;
}
