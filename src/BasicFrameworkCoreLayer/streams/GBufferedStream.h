#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// An input stream that can step back. It always lends its bytes: Peek is null only at the end.
class GBufferedInStream : public GInStream {
 public:
  // Bytes really given back.
  virtual std::int32_t Unread(std::int32_t count) = 0;
  virtual std::int32_t SetMark() = 0;
  // Bytes stepped back over; -1 without a mark. Drops the mark.
  virtual std::int32_t ResetToMark() = 0;
};

// Gives any stream these abilities by reading it in chunks; it can step back over the chunk at hand and the one before.
class GBufferedInStreamDecorator final : public GBufferedInStream {
 public:
  GBufferedInStreamDecorator(GInStreamRef source, std::int32_t chunkSize);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;
  const std::uint8_t* Peek(std::int32_t& have) override;
  void Consume(std::int32_t count) override;
  std::int32_t Unread(std::int32_t count) override;
  std::int32_t SetMark() override;
  std::int32_t ResetToMark() override;

 private:
  // The system copies files faster into memory that begins with a line of the cache.
  class Chunk {
   public:
    // As in GInStream; what the chunk held before goes.
    std::int32_t ReadFrom(GInStream& source, std::int32_t count);
    void Clear() { room_.SetLength(begin_ = 0); }
    const std::uint8_t* GetData() const { return room_.GetData() + begin_; }
    std::int32_t GetLength() const { return room_.GetLength() - begin_; }

   private:
    GBuffer room_;
    std::int32_t begin_ = 0;
  };
  bool Refill();

  GInStreamRef source_;
  std::int32_t chunkSize_;
  Chunk current_, previous_, incoming_;
  bool onPrevious_ = false;  // the newer chunk waits in previous_
  std::int32_t cursor_ = 0;  // in current_
  std::int32_t markCount_ = -1;
};

// Gathers small writes into batches. Call Flush at the end: the destructor writes what is left too, but cannot say when
// that fails. After a failed write every further one fails.
class GBufferedOutStreamDecorator final : public GOutStream {
 public:
  GBufferedOutStreamDecorator(GOutStreamRef target, std::int32_t threshold);
  ~GBufferedOutStreamDecorator() override;
  std::int32_t WriteBytes(const void* data, std::int32_t count) override;
  void Flush() override;
  std::int64_t GetPosition() const override;

 private:
  void WriteThrough(const void* data, std::int32_t count);

  GOutStreamRef target_;
  std::int32_t threshold_;
  bool failed_ = false;
  GBuffer pending_;
};
