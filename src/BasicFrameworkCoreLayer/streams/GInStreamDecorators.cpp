#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"

GInStreamConnector::GInStreamConnector(std::vector<GInStreamRef> sources) : sources_(std::move(sources)) {}

std::unique_ptr<GInStream> GInStreamConnector::Clone() const {
  std::vector<GInStreamRef> clones;
  for (const GInStreamRef& source : sources_) {
    std::unique_ptr<GInStream> clone = source->Clone();
    if (!clone) return nullptr;
    clones.emplace_back(std::move(clone));
  }
  auto result = std::make_unique<GInStreamConnector>(std::move(clones));
  result->current_ = current_;
  return result;
}

std::int32_t GInStreamConnector::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t total = 0;
  while (total < count && current_ < sources_.size()) {
    const std::int32_t read = sources_[current_]->ReadInto(out + total, count - total);
    if (read > 0) {
      total += read;
    } else {
      ++current_;
    }
  }
  return total > 0 ? total : -1;
}

void GInStreamConnector::Rewind() {
  for (GInStreamRef& source : sources_) source->Rewind();
  current_ = 0;
}

GPartialInStream::GPartialInStream(const GInStream& source, std::int64_t start, std::int64_t length)
    : GPartialInStream(source.Clone(), start, length) {}

GPartialInStream::GPartialInStream(std::unique_ptr<GInStream> source, std::int64_t start, std::int64_t length)
    : source_(std::move(source)), start_(start), position_(start), length_(length) {
  if (!source_) throw GSimpleException(GErrorCode::kInvalidData);
  Rewind();
}

GPartialInStream::GPartialInStream(std::unique_ptr<GInStream> source, const GPartialInStream& from)
    : source_(std::move(source)), start_(from.start_), position_(from.position_), length_(from.length_) {}

std::unique_ptr<GInStream> GPartialInStream::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  return std::unique_ptr<GInStream>(new GPartialInStream(std::move(source), *this));
}

// `count`, or what the window still holds of it.
std::int64_t GPartialInStream::GetRest(std::int64_t count) const {
  return length_ == -1 ? count : std::min(count, length_ - (position_ - start_));
}

std::int32_t GPartialInStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  count = static_cast<std::int32_t>(std::max<std::int64_t>(GetRest(count), 0));
  if (count < 1) return -1;
  const std::int32_t read = source_->ReadInto(out, count);
  if (read > 0) position_ += read;
  return read;
}

std::int64_t GPartialInStream::Skip(std::int64_t count) {
  count = GetRest(count);
  if (count < 1) return 0;
  const std::int64_t skipped = source_->Skip(count);
  position_ += skipped;
  return skipped;
}

void GPartialInStream::Rewind() {
  source_->Rewind();
  source_->Skip(start_);
  position_ = start_;
}

const std::uint8_t* GPartialInStream::Peek(std::int32_t& have) {
  have = 0;
  if (GetRest(1) < 1) return nullptr;
  const std::uint8_t* bytes = source_->Peek(have);
  have = static_cast<std::int32_t>(GetRest(have));
  return bytes;
}

void GPartialInStream::Consume(std::int32_t count) {
  source_->Consume(count);
  position_ += count;
}

GPaddedInStream::GPaddedInStream(std::unique_ptr<GInStream> source, std::uint32_t blockSize, std::uint8_t pad)
    : source_(std::move(source)), blockSize_(std::max(blockSize, 1u)), pad_(pad) {
  source_->Rewind();
}

GPaddedInStream::GPaddedInStream(std::unique_ptr<GInStream> source, const GPaddedInStream& from)
    : source_(std::move(source)), delivered_(from.delivered_), blockSize_(from.blockSize_), pad_(from.pad_) {}

std::unique_ptr<GInStream> GPaddedInStream::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  return std::unique_ptr<GInStream>(new GPaddedInStream(std::move(source), *this));
}

std::int32_t GPaddedInStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t total = static_cast<std::int32_t>(ReadFully(*source_, out, count));
  delivered_ += total;
  for (; total < count && delivered_ % blockSize_ != 0; ++delivered_) out[total++] = pad_;
  return total > 0 ? total : -1;
}

void GPaddedInStream::Rewind() {
  source_->Rewind();
  delivered_ = 0;
}
