#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Several sources read one after another.
class GInStreamConnector final : public GInStream {
 public:
  explicit GInStreamConnector(std::vector<GInStreamRef> sources);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  std::vector<GInStreamRef> sources_;
  std::size_t current_ = 0;
};

// A window of a source; a length of -1 reaches to the source's end.
class GPartialInStream final : public GInStream {
 public:
  // Works on a clone of the source; throws 2452 when it cannot be cloned.
  GPartialInStream(const GInStream& source, std::int64_t start, std::int64_t length);
  GPartialInStream(std::unique_ptr<GInStream> source, std::int64_t start, std::int64_t length);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  std::int64_t Skip(std::int64_t count) override;
  void Rewind() override;
  const std::uint8_t* Peek(std::int32_t& have) override;
  void Consume(std::int32_t count) override;
  void SetLength(std::int64_t length) { length_ = length; }

 private:
  GPartialInStream(std::unique_ptr<GInStream> source, const GPartialInStream& from);
  std::int64_t GetRest(std::int64_t count) const;

  std::unique_ptr<GInStream> source_;
  std::int64_t start_;
  std::int64_t position_;
  std::int64_t length_;
};

// Pads the end of a source to a whole number of blocks.
class GPaddedInStream final : public GInStream {
 public:
  GPaddedInStream(std::unique_ptr<GInStream> source, std::uint32_t blockSize, std::uint8_t pad);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  GPaddedInStream(std::unique_ptr<GInStream> source, const GPaddedInStream& from);

  std::unique_ptr<GInStream> source_;
  std::int64_t delivered_ = 0;
  std::uint32_t blockSize_;
  std::uint8_t pad_;
};
