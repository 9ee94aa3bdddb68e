#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Codes samples as a JPEG 2000 file: rows from top to bottom, the components of a pixel side by side. Samples of up to
// 4 bits are packed, those above 8 bits take two bytes, the high one first. The first read codes the whole image; a
// source that ends inside it is an error (2462).
class GANativeJPXEncodeStream final : public GInStream {
 public:
  GANativeJPXEncodeStream(GInStreamRef source, const GOImageInfo& info, const GJPXEncodeSettings& settings);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  std::int64_t Skip(std::int64_t count) override;
  void Rewind() override;

 private:
  GInStream& GetResult() const;

  mutable GInStreamRef source_;
  GOImageInfo info_;
  GJPXEncodeSettings settings_;
  mutable std::unique_ptr<GInStream> result_;
};
