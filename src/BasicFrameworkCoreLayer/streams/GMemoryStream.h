#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"

// Reads a buffer. Made from a reference it borrows the buffer, which must stay alive and unchanged; made from a
// temporary it owns it, and a shared one is kept as long as it is read.
class GMemoryInStream final : public GBufferedInStream {
 public:
  explicit GMemoryInStream(const GBuffer& borrowed);
  explicit GMemoryInStream(GBuffer&& owned);
  explicit GMemoryInStream(std::shared_ptr<const GBuffer> shared) : buffer_(std::move(shared)) {}
  GMemoryInStream(const void* borrowed, std::int32_t length);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t Read(GBuffer& out, std::int32_t count) override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  std::int64_t Skip(std::int64_t count) override;
  void Rewind() override;
  const std::uint8_t* Peek(std::int32_t& have) override;
  void Consume(std::int32_t count) override;
  std::int32_t Unread(std::int32_t count) override;
  std::int32_t SetMark() override;
  std::int32_t ResetToMark() override;
  std::int32_t GetLength() const { return buffer_->GetLength(); }

 private:
  std::shared_ptr<const GBuffer> buffer_;  // shared with the clones of an owned one
  std::int32_t position_ = 0;
  std::int32_t mark_ = -1;
};

// Appends to the caller's buffer.
class GMemoryOutStream final : public GOutStream {
 public:
  explicit GMemoryOutStream(GBuffer& target) : target_(target) {}
  std::int32_t WriteBytes(const void* data, std::int32_t count) override;
  std::int64_t GetPosition() const override { return target_.GetLength(); }

 private:
  GBuffer& target_;
};
