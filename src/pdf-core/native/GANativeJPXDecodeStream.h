#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/filters/GAJPXDecodeStream.h"

// Decodes with OpenJPEG, some rows of tiles at a time, when their samples are wanted. What is skipped is not decoded,
// and clones share what is at hand.
class GANativeJPXDecodeStream final : public GAJPXDecodeStream {
 public:
  // Takes a JPEG 2000 file or a bare code-stream. The source is read here and not needed afterwards. Components may
  // differ in size, depth (up to 16 bits) and sign: all are delivered in the image's size and the greatest depth, from
  // 0 on. Colours come first, in the order of their space; those coded as brightness and differences (sYCC) become
  // sRGB.
  explicit GANativeJPXDecodeStream(GInStream& source);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  std::int64_t Skip(std::int64_t count) override;
  void Rewind() override { position_ = 0; }
  const std::uint8_t* Peek(std::int32_t& have) override;
  void Consume(std::int32_t count) override { position_ += count; }
  const GSmartPtr<GOImageInfo>& GetImageInfo() const override { return info_; }

 private:
  struct Layout;
  struct Strip;
  // For Clone.
  GANativeJPXDecodeStream(const GANativeJPXDecodeStream& original)
      : info_(original.info_),
        codeStream_(original.codeStream_),
        layout_(original.layout_),
        strip_(original.strip_),
        position_(original.position_) {}
  std::shared_ptr<const Strip> DecodeStrip(std::int64_t index) const;

  GSmartPtr<GOImageInfo> info_;
  std::shared_ptr<const GBuffer> codeStream_;
  std::shared_ptr<const Layout> layout_;
  std::shared_ptr<const Strip> strip_;  // the last one decoded
  std::int64_t position_ = 0;
};
