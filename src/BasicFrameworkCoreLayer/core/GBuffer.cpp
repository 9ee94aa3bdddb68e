/*
 * Manages the storage behind a byte string that either owns a heap block or points at foreign
 * memory; the top bit of capacity_ tells which. Code about to write first makes sure of an owned
 * block with room for the content and two zero bytes, which Grow supplies. Grow leaves the
 * terminator to its caller, so Terminate follows once length_ is right. Assigning asks for the
 * exact size, appending and splicing for about a third more.
 */
#include "BasicFrameworkCoreLayer/core/GBuffer.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

// Leaves two bytes for the terminator, so that a full capacity still stays clear of the kOwned
// bit.
constexpr std::int64_t kMaxLength = 0x7FFFFFFF - 2;

std::int32_t CheckedLength(std::int64_t length) {
  if (length > kMaxLength) throw GMemoryException();
  return static_cast<std::int32_t>(std::max<std::int64_t>(length, 0));
}

// Capacity for a buffer that grows to `needed` bytes, perhaps not for the last time.
std::int64_t WithSpare(std::int64_t needed) {
  // `needed` already includes the terminator. For example, 30 becomes 40 and 3 is raised to 8;
  // near the limit the spare is cut down.
  if (needed > kMaxLength + 2) throw GMemoryException();
  return std::clamp<std::int64_t>(needed + needed / 3, 8, kMaxLength + 2);
}

// Lets the out-of-memory handler make room, as operator new does: the largest blocks of all are buffers.
char* Reallocate(char* block, std::size_t size) {
  // A failed realloc leaves the old block as it was, so trying again with the same pointer is
  // valid once the handler returns.
  for (;;) {
    if (void* moved = std::realloc(block, size)) return static_cast<char*>(moved);
    const std::new_handler makeRoom = std::get_new_handler();
    if (!makeRoom) throw GMemoryException();
    makeRoom();
  }
}

}  // namespace

// Foreign bytes are shared by pointer, but owned ones need a block of their own, or two
// destructors would free the same one.
GBuffer::GBuffer(const GBuffer& other) {
  if (other.IsOwned()) {
    AssignData(other.data_, static_cast<std::size_t>(other.length_));
  } else {
    data_ = other.data_, length_ = other.length_, capacity_ = other.capacity_;
  }
}

GBuffer& GBuffer::operator=(const GBuffer& other) {
  if (this == &other) return *this;
  if (other.IsOwned()) {
    AssignData(other.data_, static_cast<std::size_t>(other.length_));
  } else {
    Reference(other.data_, other.length_, static_cast<std::int32_t>(other.capacity_));
  }
  return *this;
}

const GBuffer& GBuffer::EmptyBuffer() {
  // Never deleted, so the reference stays valid even for destructors that run at process exit.
  static const GBuffer& empty = *new GBuffer;
  return empty;
}

GBuffer GBuffer::FromData(const void* data, std::int32_t length) {
  GBuffer result;
  if (length > 0) result.AssignData(data, static_cast<std::size_t>(length));
  return result;
}

// Leaves data_ dangling, so callers must overwrite the fields at once.
void GBuffer::Free() {
  if (IsOwned()) std::free(data_);
}

void GBuffer::Grow(std::int64_t capacity) {
  if (capacity > kMaxLength + 2) throw GMemoryException();
  // A null pointer makes realloc allocate afresh, so foreign memory never reaches it. The fields
  // change only once the block exists; an exception leaves them as they were.
  char* block = Reallocate(IsOwned() ? data_ : nullptr, static_cast<std::size_t>(capacity));
  if (!IsOwned() && length_ > 0) std::memcpy(block, data_, static_cast<std::size_t>(length_));
  data_ = block;
  capacity_ = static_cast<std::uint32_t>(capacity) | kOwned;
}

void GBuffer::Reference(const void* data, std::int32_t length, std::int32_t capacity) {
  // With nothing to refer to, an owned block is kept for reuse and only its content is dropped.
  if (!data || length < 1) {
    length_ = 0;
    if (IsOwned()) Terminate();
    return;
  }
  Free();
  data_ = const_cast<char*>(static_cast<const char*>(data));
  length_ = length;
  capacity_ = static_cast<std::uint32_t>(std::max(capacity, length));
}

// A capacity of -1 means that a zero byte follows the text. Counting it lets CStr look at that
// byte and return the text without a copy.
void GBuffer::ReferenceCString(const char* text, std::int32_t length, std::int32_t capacity) {
  Reference(text, length, capacity == -1 ? length + 1 : capacity);
}

void GBuffer::AttachCString(const char* text) {
  if (text) ReferenceCString(text, CheckedLength(static_cast<std::int64_t>(std::strlen(text))));
}

void GBuffer::AssignData(const void* data, std::size_t length) {
  // A huge size is first replaced by one just past the limit, since converting it to a signed type
  // could make it negative and pass for 0.
  const std::int32_t newLength =
      CheckedLength(length > static_cast<std::size_t>(kMaxLength) ? kMaxLength + 1 : static_cast<std::int64_t>(length));
  if (!data || newLength == 0) {
    length_ = 0;
    if (IsOwned()) Terminate();
    return;
  }
  // The source may be a piece of this buffer, as when Mid writes to its own object. It then fits
  // already, and memmove copes with the overlap.
  const bool within = IsOwned() && data >= data_ && data < data_ + (capacity_ & ~kOwned);
  if (!within) {
    if (!IsOwned() || newLength + 2u > (capacity_ & ~kOwned)) {
      // Keeps Grow from copying foreign content that is about to be replaced.
      length_ = 0;
      Grow(newLength + 2LL);
    }
    std::memcpy(data_, data, length);
  } else {
    std::memmove(data_, data, length);
  }
  length_ = newLength;
  Terminate();
}

void GBuffer::Swap(GBuffer& other) noexcept {
  std::swap(data_, other.data_);
  std::swap(length_, other.length_);
  std::swap(capacity_, other.capacity_);
}

std::int32_t GBuffer::GetCapacity() const {
  const std::uint32_t capacity = capacity_ & ~kOwned;
  return capacity < 2 ? 0 : static_cast<std::int32_t>(capacity - 2);
}

std::uint8_t* GBuffer::GetWritable() {
  if (!IsOwned()) {
    Grow(length_ + 2LL);
    Terminate();
  }
  return reinterpret_cast<std::uint8_t*>(data_);
}

void GBuffer::Reserve(std::int64_t length) {
  if (length < 0) return;
  if (IsOwned() && length + 2 <= static_cast<std::int64_t>(capacity_ & ~kOwned)) return;
  // A foreign buffer comes here even when it asks for less than it holds, and its content must
  // survive.
  Grow(std::max<std::int64_t>(length, length_) + 2);
  Terminate();
}

void GBuffer::SetLength(std::int64_t length) {
  if (length < 1 && !IsOwned()) {
    Forget();
    return;
  }
  length = std::max<std::int64_t>(length, 0);
  // Throws for a length above the limit, so the cast below cannot cut it.
  Reserve(length);
  length_ = static_cast<std::int32_t>(length);
  Terminate();
}

const char* GBuffer::CStr() const {
  if (!data_) return "";
  if (!IsOwned()) {
    // The capacity is tested first, because the byte at length_ may lie outside the foreign
    // memory. If no zero is known to follow, the bytes are copied, so this const method can change
    // data_ and the ownership, though not the content.
    if (capacity_ > static_cast<std::uint32_t>(length_) && data_[length_] == 0) return data_;
    GBuffer* self = const_cast<GBuffer*>(this);
    self->Grow(length_ + 2LL);
    self->Terminate();
  }
  return data_;
}

void GBuffer::Append(const void* data, std::int64_t length) {
  if (!data || length < 1) return;
  const std::int64_t needed = length_ + length + 2;
  if (!IsOwned() || needed > static_cast<std::int64_t>(capacity_ & ~kOwned)) {
    const char* source = static_cast<const char*>(data);
    // Kept as an offset, because Grow may move the block when a buffer is appended to itself.
    const std::ptrdiff_t within = source >= data_ && source < data_ + length_ ? source - data_ : -1;
    Grow(WithSpare(needed));
    if (within >= 0) data = data_ + within;
  }
  std::memcpy(data_ + length_, data, static_cast<std::size_t>(length));
  length_ += static_cast<std::int32_t>(length);
  Terminate();
}

void GBuffer::AppendPString(const std::uint8_t* text) {
  if (text) Append(text + 1, text[0]);
}

GBuffer GBuffer::Concat(const GBuffer& a, const GBuffer& b) {
  GBuffer result;
  result.Reserve(static_cast<std::int64_t>(a.length_) + b.length_);
  result.AppendBuffer(a);
  result.AppendBuffer(b);
  return result;
}

// Makes room, shifts the tail, then fills the gap. With "abcdef", position 1, count 2 and "XYZ",
// the tail "def" moves from 3 to 4 and the result is "aXYZdef".
void GBuffer::Splice(std::int32_t position, std::int32_t count, const void* data, std::int32_t length) {
  const char* source = static_cast<const char*>(data);
  GBuffer copy;
  if (length > 0 && source >= data_ && source < data_ + length_) {  // our own bytes are about to move
    copy.AssignData(data, static_cast<std::size_t>(length));
    source = copy.data_;
  }
  const std::int64_t newLength = static_cast<std::int64_t>(length_) + length - count;
  const std::int64_t needed = newLength + 2;
  if (!IsOwned() || needed > static_cast<std::int64_t>(capacity_ & ~kOwned)) {
    // The old length counts too: Grow copies the whole of a foreign content, even if the result is
    // shorter.
    Grow(std::max<std::int64_t>(WithSpare(needed), length_ + 2LL));
  }
  std::memmove(data_ + position + length, data_ + position + count,
               static_cast<std::size_t>(length_ - position - count));
  if (length > 0) std::memcpy(data_ + position, source, static_cast<std::size_t>(length));
  length_ = static_cast<std::int32_t>(newLength);
  Terminate();
}

// Builds the result apart and swaps it in last, so the pattern or replacement may be this very
// buffer. The search goes on behind each match in the old content, so inserted text is not
// searched again: "aaa" with "aa" replaced by "b" gives "ba".
bool GBuffer::ReplaceAll(std::int32_t start, const GBuffer& pattern, const GBuffer& by) {
  if (pattern.IsEmpty()) return false;
  std::int32_t at = Find(pattern, start);
  if (at < 0) return false;
  GBuffer result = SubBuffer(0, at);
  for (std::int32_t next; at >= 0; at = next) {
    result.AppendBuffer(by);
    const std::int32_t after = at + pattern.length_;
    next = Find(pattern, after);
    result.Append(data_ + after, (next < 0 ? length_ : next) - after);
  }
  Swap(result);
  return true;
}

bool GBuffer::ReplaceByte(std::int32_t start, std::uint8_t from, std::uint8_t to) {
  const std::int32_t first = FindByte(from, start);
  if (first < 0) return false;
  // Asked for only after a match, so a foreign buffer without one is not copied.
  std::uint8_t* bytes = GetWritable();
  std::replace(bytes + first, bytes + length_, from, to);
  return true;
}

void GBuffer::Mid(std::int32_t offset, std::int32_t count, GBuffer& target) const {
  if (offset > length_ || offset < 0) {
    target.SetLength(0);
    return;
  }
  const std::int32_t rest = length_ - offset;
  // Comparing with the rest avoids the sum offset + count, which could overflow.
  const std::int32_t taken = count < 0 || count > rest ? rest : count;
  target.AssignData(data_ + offset, static_cast<std::size_t>(taken));
}

GBuffer GBuffer::SubBuffer(std::int32_t offset, std::int32_t count) const {
  GBuffer result;
  Mid(offset, count, result);
  return result;
}

// Starts from the length, then rotates left by 4 bits and XORs in each byte. For "AB": 2, then
// 0x20 ^ 0x41 = 0x61, then 0x610 ^ 0x42 = 0x652.
std::uint32_t GBuffer::HashOf(std::string_view bytes) {
  std::uint32_t hash = static_cast<std::uint32_t>(bytes.size());
  for (const char byte : bytes) hash = ((hash << 4) | (hash >> 28)) ^ static_cast<std::uint8_t>(byte);
  return hash;
}

std::uint32_t GBuffer::Hash() const { return HashOf(View()); }

std::int32_t GBuffer::FindByte(std::uint8_t byte, std::int32_t start) const {
  if (start < 0) start = 0;
  // Also keeps the null pointer of an empty buffer away from memchr.
  if (start >= length_) return -1;
  const void* at = std::memchr(data_ + start, byte, static_cast<std::size_t>(length_ - start));
  return at ? static_cast<std::int32_t>(static_cast<const char*>(at) - data_) : -1;
}

std::int32_t GBuffer::FindUnit(std::uint16_t unit, std::int32_t start) const {
  for (std::int32_t i = std::max(start, 0); i < GetUnitCount(); ++i) {
    if (GetUnit(i) == unit) return i;
  }
  return -1;
}

std::int32_t GBuffer::FindFirstOf(const void* set, std::int32_t count, std::int32_t start) const {
  const std::string_view wanted(static_cast<const char*>(set), static_cast<std::size_t>(std::max(count, 0)));
  const std::size_t at = View().find_first_of(wanted, static_cast<std::size_t>(std::max(start, 0)));
  return at == std::string_view::npos ? -1 : static_cast<std::int32_t>(at);
}

std::int32_t GBuffer::FindFirstNotOf(const void* set, std::int32_t count, std::int32_t start) const {
  if (count < 1) return start;
  const std::string_view passed(static_cast<const char*>(set), static_cast<std::size_t>(count));
  const std::size_t at = View().find_first_not_of(passed, static_cast<std::size_t>(std::max(start, 0)));
  return at == std::string_view::npos ? -1 : static_cast<std::int32_t>(at);
}

std::int32_t GBuffer::FindFirstOfUnits(const std::uint16_t* set, std::int32_t count, std::int32_t start) const {
  for (std::int32_t i = std::max(start, 0); i < GetUnitCount(); ++i) {
    if (std::find(set, set + count, GetUnit(i)) != set + count) return i;
  }
  return -1;
}

std::int32_t GBuffer::FindFirstNotOfUnits(const std::uint16_t* set, std::int32_t count, std::int32_t start) const {
  if (count < 1) return start;
  for (std::int32_t i = std::max(start, 0); i < GetUnitCount(); ++i) {
    if (std::find(set, set + count, GetUnit(i)) == set + count) return i;
  }
  return -1;
}

// The limit is itself searched; one past the end is lowered to the last byte, and a negative one
// finds nothing.
std::int32_t GBuffer::FindLastByte(std::uint8_t byte, std::int32_t limit) const {
  for (std::int32_t i = std::min(limit, length_ - 1); i >= 0; --i) {
    if (static_cast<std::uint8_t>(data_[i]) == byte) return i;
  }
  return -1;
}

std::int32_t GBuffer::FindLastUnit(std::uint16_t unit, std::int32_t limit) const {
  for (std::int32_t i = std::min(limit, GetUnitCount() - 1); i >= 0; --i) {
    if (GetUnit(i) == unit) return i;
  }
  return -1;
}

std::int32_t GBuffer::Find(const GBuffer& pattern, std::int32_t start, bool twoByte) const {
  if (IsEmpty()) return -1;
  if (pattern.IsEmpty()) return 0;
  const std::int32_t width = twoByte ? 2 : 1;
  // Cuts off an odd last byte, so that no two-byte match can include it.
  const std::string_view all = View().substr(0, static_cast<std::size_t>(length_ / width * width));
  std::size_t from = static_cast<std::size_t>(std::max(start, 0)) * static_cast<std::size_t>(width);
  for (;;) {
    const std::size_t at = all.find(pattern.View(), from);
    if (at == std::string_view::npos) return -1;
    // A match at an odd offset straddles two units and is passed over. In 11 22 33 44 22 33, the
    // pattern 22 33 is rejected at byte 1 and accepted at byte 4, which is unit 2.
    if (!twoByte || at % 2 == 0) return static_cast<std::int32_t>(at) / width;
    from = at + 1;
  }
}
