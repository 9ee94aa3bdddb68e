/*
 * Supplies the default behaviour of streams and the helpers that move bytes into buffers. A class
 * needs only ReadInto: Read, Skip and the buffer form of ReadFully are built on it, and the two
 * reading ones take memory in limited steps as data arrive. GByteSource prefers bytes that the
 * stream lends through Peek and falls back to a block of its own. GPendingBytes is a queue with a
 * moving front.
 */
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

#include <algorithm>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

constexpr std::int32_t kSkipBlock = 1 << 20;
constexpr std::int32_t kSourceBlock = 1 << 15;
constexpr std::int32_t kTrustedCount = 1 << 20;  // room that is taken before any data came

// Makes room for `more` bytes behind the content, in steps that keep repeated calls linear.
void ReserveMore(GBuffer& buffer, std::int32_t more) {
  const std::int64_t needed = static_cast<std::int64_t>(buffer.GetLength()) + more;
  if (needed > 0x7FFFFFFF - 2) throw GMemoryException();
  if (buffer.IsOwned() && needed <= buffer.GetCapacity()) return;
  // Growing by a third keeps the number of moves small: 3000000 bytes with 1000 more wanted
  // reserve 4000000. The LL avoids an overflow of the product.
  const std::int64_t wanted = std::max<std::int64_t>(needed, buffer.GetLength() * 4LL / 3);
  buffer.Reserve(static_cast<std::int32_t>(std::min<std::int64_t>(wanted, 0x7FFFFFFF - 2)));
}

}  // namespace

GInStream::~GInStream() = default;

std::int32_t GInStream::Read(GBuffer& out, std::int32_t count) {
  out.SetLength(0);
  std::int32_t read = AppendFrom(*this, out, std::min(count, kTrustedCount));
  // Goes on only after a full piece, since a short one may be all there is at present. With 1.5
  // MiB in the source and 3 MiB asked, a full and a half piece are read, if the source fills its
  // reads.
  while (read == kTrustedCount && out.GetLength() < count) {
    read = AppendFrom(*this, out, std::min(count - out.GetLength(), kTrustedCount));
  }
  // With nothing read, the result of ReadInto passes through, so the end stays -1.
  return out.IsEmpty() ? read : out.GetLength();
}

std::int64_t GInStream::Skip(std::int64_t count) {
  std::int64_t skipped = 0;
  GBuffer scratch;
  while (skipped < count) {
    const std::int32_t wanted = static_cast<std::int32_t>(std::min<std::int64_t>(count - skipped, kSkipBlock));
    scratch.SetLength(wanted);
    const std::int32_t read = ReadInto(scratch.GetWritable(), wanted);
    if (read < 1) break;
    skipped += read;
  }
  return skipped;
}

const std::uint8_t* GInStream::Peek(std::int32_t& have) {
  have = 0;
  return nullptr;
}

// Nothing is lent by default, so there is nothing to take.
void GInStream::Consume(std::int32_t) {}

GOutStream::~GOutStream() = default;

std::int64_t GOutStream::Skip(std::int64_t) { return 0; }

std::int32_t AppendFrom(GInStream& source, GBuffer& out, std::int32_t count) {
  ReserveMore(out, std::max(count, 0));
  struct Content {  // set right also when the read throws
    GBuffer& buffer;
    std::int32_t length;
    ~Content() { buffer.SetLength(length); }
  } content{out, out.GetLength()};
  // The bytes land in reserved room behind the content; the destructor above then sets the length
  // that includes them.
  const std::int32_t read = source.ReadInto(out.GetWritable() + content.length, count);
  if (read > 0) content.length += read;
  return read;
}

std::int64_t ReadFully(GInStream& source, std::uint8_t* out, std::int64_t count) {
  std::int64_t total = 0;
  while (total < count) {
    const std::int32_t read =
        source.ReadInto(out + total, static_cast<std::int32_t>(std::min<std::int64_t>(count - total, 0x7FFFFFFF)));
    if (read < 1) break;
    total += read;
  }
  return total;
}

std::int32_t ReadFully(GInStream& source, GBuffer& out, std::int32_t count) {
  out.SetLength(0);
  while (out.GetLength() < count) {
    // Room already there is filled first. A fresh buffer and a count of 5000000 begin with 1 MiB,
    // and more is taken only after data came.
    const std::int32_t room = out.IsOwned() ? out.GetCapacity() - out.GetLength() : 0;
    const std::int32_t wanted = std::min(count - out.GetLength(), room > 0 ? room : kTrustedCount);
    if (AppendFrom(source, out, wanted) < 1) break;
  }
  return out.GetLength();
}

GByteSource GByteSource::CloneOver(GInStream& clone) const {
  GByteSource result(clone);
  const std::int32_t left = static_cast<std::int32_t>(end_ - at_);
  if (borrowed_) {
    // Lent bytes are not consumed yet, so the clone still stands at their start: of 100 lent with
    // 30 left, 70 are skipped. With an own block the stream is already behind it, and the rest has
    // to be copied.
    clone.Skip(borrowed_ - left);
  } else if (left) {
    result.block_.AssignData(at_, static_cast<std::size_t>(left));
    result.at_ = result.block_.begin();
    result.end_ = result.block_.end();
  }
  return result;
}

bool GByteSource::Refill() {
  // Has to come before Peek, or the stream would lend the same bytes again. Reset then zeroes the
  // count, so they are not consumed twice at the end.
  if (borrowed_) stream_->Consume(borrowed_);
  Reset();
  std::int32_t have = 0;
  if (const std::uint8_t* lent = stream_->Peek(have); lent && have > 0) {
    at_ = lent;
    borrowed_ = have;
  } else {
    block_.SetLength(kSourceBlock);
    have = stream_->ReadInto(block_.GetWritable(), kSourceBlock);
    if (have < 1) return false;
    at_ = block_.GetData();
  }
  end_ = at_ + have;
  return true;
}

// The length covers the whole room at once; Commit takes the unused part off again.
std::uint8_t* GPendingBytes::Extend(std::int32_t count) {
  const std::int32_t length = bytes_.GetLength();
  ReserveMore(bytes_, count);
  bytes_.SetLength(length + count);
  return bytes_.GetWritable() + length;
}

std::int32_t GPendingBytes::Take(std::uint8_t* out, std::int32_t count) {
  const std::int32_t taken = std::min(count, GetLength());
  if (taken < 1) return 0;
  std::memcpy(out, bytes_.GetData() + offset_, static_cast<std::size_t>(taken));
  offset_ += taken;
  if (IsEmpty()) {
    Clear();
  } else if (offset_ > GetLength()) {  // more taken than left: the move costs no more than the taking did
    bytes_.Remove(0, offset_);
    offset_ = 0;
  }
  return taken;
}
