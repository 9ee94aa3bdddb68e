#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

#include <algorithm>
#include <cstring>

namespace {

std::shared_ptr<const GBuffer> Refer(const void* data, std::int32_t length) {
  auto buffer = std::make_shared<GBuffer>();
  buffer->Reference(data, length, length);
  return buffer;
}

}  // namespace

GMemoryInStream::GMemoryInStream(const GBuffer& borrowed) : buffer_(std::shared_ptr<void>(), &borrowed) {}

GMemoryInStream::GMemoryInStream(GBuffer&& owned) : buffer_(std::make_shared<const GBuffer>(std::move(owned))) {}

GMemoryInStream::GMemoryInStream(const void* borrowed, std::int32_t length) : buffer_(Refer(borrowed, length)) {}

std::unique_ptr<GInStream> GMemoryInStream::Clone() const {
  auto clone = std::make_unique<GMemoryInStream>(*buffer_);
  // A borrowed buffer may go before the clone does.
  clone->buffer_ = buffer_.use_count() > 0 ? buffer_ : std::make_shared<const GBuffer>(*buffer_);
  clone->position_ = position_;
  clone->mark_ = mark_;
  return clone;
}

std::int32_t GMemoryInStream::Read(GBuffer& out, std::int32_t count) {
  const std::int32_t read = std::min(count, GetLength() - position_);
  if (read < 1) {
    out.SetLength(0);
    return -1;
  }
  out.AssignData(buffer_->GetData() + position_, static_cast<std::size_t>(read));
  position_ += read;
  return read;
}

std::int32_t GMemoryInStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  const std::int32_t read = std::min(count, GetLength() - position_);
  if (read < 1) return -1;
  std::memcpy(out, buffer_->GetData() + position_, static_cast<std::size_t>(read));
  position_ += read;
  return read;
}

std::int64_t GMemoryInStream::Skip(std::int64_t count) {
  const std::int64_t skipped = std::min<std::int64_t>(std::max<std::int64_t>(count, 0), GetLength() - position_);
  position_ += static_cast<std::int32_t>(skipped);
  return skipped;
}

void GMemoryInStream::Rewind() {
  position_ = 0;
  mark_ = -1;
}

const std::uint8_t* GMemoryInStream::Peek(std::int32_t& have) {
  have = GetLength() - position_;
  return have > 0 ? buffer_->GetData() + position_ : nullptr;
}

void GMemoryInStream::Consume(std::int32_t count) { position_ += count; }

std::int32_t GMemoryInStream::Unread(std::int32_t count) {
  const std::int32_t back = std::clamp(count, 0, position_);
  position_ -= back;
  return back;
}

std::int32_t GMemoryInStream::SetMark() {
  mark_ = position_;
  return position_;
}

std::int32_t GMemoryInStream::ResetToMark() {
  if (mark_ < 0) return -1;
  const std::int32_t back = position_ - mark_;
  position_ = mark_;
  mark_ = -1;
  return back;
}

std::int32_t GMemoryOutStream::WriteBytes(const void* data, std::int32_t count) {
  target_.Append(data, count);
  return std::max(count, 0);
}
