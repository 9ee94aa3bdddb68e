#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// A source of bytes, read forward. A result smaller than asked is not the end: only -1 is (see ReadFully). Streams are
// used from one thread.
class GInStream {
 public:
  GInStream() = default;
  GInStream(const GInStream&) = delete;
  GInStream& operator=(const GInStream&) = delete;
  virtual ~GInStream();

  // An independent stream at the same position; null where the class cannot.
  virtual std::unique_ptr<GInStream> Clone() const = 0;
  // Up to `count` bytes to `out`; -1 at the end and for most classes when count is below 1.
  virtual std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) = 0;
  // The same into a buffer, whose length becomes what was read.
  virtual std::int32_t Read(GBuffer& out, std::int32_t count);
  // Bytes really skipped.
  virtual std::int64_t Skip(std::int64_t count);
  virtual void Rewind() = 0;

  // Borrowed bytes at the position, valid until the next call, or null where the stream has none at hand. Taking them
  // needs Consume, with a count up to `have`.
  virtual const std::uint8_t* Peek(std::int32_t& have);
  virtual void Consume(std::int32_t count);
};

// Reads until `count` bytes came or the source ended; the number read.
std::int64_t ReadFully(GInStream& source, std::uint8_t* out, std::int64_t count);
// The same into a buffer, whose length becomes what was read; grows it as data come, so that a false count takes no
// memory.
std::int32_t ReadFully(GInStream& source, GBuffer& out, std::int32_t count);
// Appends what one read of up to `count` bytes gives; the result of that read.
std::int32_t AppendFrom(GInStream& source, GBuffer& out, std::int32_t count);

// A stream that a decorator reads from or writes to: borrowed when made from a reference, owned from a unique_ptr.
template <class T>
class GStreamRef {
 public:
  GStreamRef(T& borrowed) : stream_(&borrowed) {}
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  GStreamRef(std::unique_ptr<U> owned) : stream_(owned.get()), owned_(std::move(owned)) {}

  T* Get() const { return stream_; }
  T* operator->() const { return stream_; }
  T& operator*() const { return *stream_; }
  explicit operator bool() const { return stream_ != nullptr; }
  bool IsOwned() const { return owned_ != nullptr; }

 private:
  T* stream_;
  std::unique_ptr<T> owned_;
};
class GOutStream;
using GInStreamRef = GStreamRef<GInStream>;
using GOutStreamRef = GStreamRef<GOutStream>;

// A sink of bytes. Destructors never report errors: whoever writes calls Flush (and Close where there is one) at the
// end.
class GOutStream {
 public:
  GOutStream() = default;
  GOutStream(const GOutStream&) = delete;
  GOutStream& operator=(const GOutStream&) = delete;
  virtual ~GOutStream();

  // Writes all of it or throws; the count written.
  virtual std::int32_t WriteBytes(const void* data, std::int32_t count) = 0;
  std::int32_t Write(const GBuffer& data) { return WriteBytes(data.GetData(), data.GetLength()); }
  std::int32_t WriteView(std::string_view data) {
    return WriteBytes(data.data(), static_cast<std::int32_t>(data.size()));
  }
  // Moves the write position forward; the distance moved.
  virtual std::int64_t Skip(std::int64_t count);
  virtual void Rewind() {}
  virtual void Flush() {}
  // 0 where the class does not know.
  virtual std::int64_t GetPosition() const { return 0; }
};

// Reads a stream byte by byte at the speed of a pointer: one virtual call a block, none a byte. While it reads, nobody
// else should: where the stream stands meanwhile is open.
class GByteSource {
 public:
  explicit GByteSource(GInStream& stream) : stream_(&stream) {}
  GByteSource(GByteSource&&) = default;
  GByteSource& operator=(GByteSource&&) = default;

  // The next byte, or -1 at the end.
  int Next() {
    if (at_ == end_ && !Refill()) return -1;
    return *at_++;
  }
  int PeekByte() {
    if (at_ == end_ && !Refill()) return -1;
    return *at_;
  }
  // The bytes at hand; at least one unless the data ended.
  const std::uint8_t* GetBlock(std::int32_t& have) {
    if (at_ == end_) Refill();
    have = static_cast<std::int32_t>(end_ - at_);
    return at_;
  }
  void Advance(std::int32_t count) { at_ += count; }
  // Forgets the bytes at hand, for a stream that was rewound.
  void Reset() {
    at_ = end_ = nullptr;
    borrowed_ = 0;
  }
  // A source over `clone`, a clone of this one's stream, that delivers what this one would.
  GByteSource CloneOver(GInStream& clone) const;

 private:
  bool Refill();

  GInStream* stream_;
  const std::uint8_t* at_ = nullptr;
  const std::uint8_t* end_ = nullptr;
  std::int32_t borrowed_ = 0;  // bytes before end_ that the stream lent; they are consumed with the next block
  GBuffer block_;
};

// Output that a codec made ahead of what was asked: appended behind, delivered in front, both in constant time.
class GPendingBytes {
 public:
  bool IsEmpty() const { return offset_ == bytes_.GetLength(); }
  std::int32_t GetLength() const { return bytes_.GetLength() - offset_; }
  void Append(const void* data, std::int32_t count) { bytes_.Append(data, count); }
  void AppendByte(std::uint8_t byte) { bytes_.AppendByte(byte); }
  // Room for `count` more bytes at the end; call Commit with what was used.
  std::uint8_t* Extend(std::int32_t count);
  void Commit(std::int32_t unused) { bytes_.SetLength(bytes_.GetLength() - unused); }
  std::int32_t Take(std::uint8_t* out, std::int32_t count);
  void Clear() {
    bytes_.SetLength(0);
    offset_ = 0;
  }

 private:
  GBuffer bytes_;
  std::int32_t offset_ = 0;
};
