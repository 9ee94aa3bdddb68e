#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/images/GOImageFilter.h"

class GOImageInterface;
class GOImageResource;

// The two ends of the sample pipeline, and the arithmetic between samples and values. Samples are "expanded" here: one
// byte each up to 8 bits, else two or four, the highest first.

// 1, 2, 4, 8, 16 or 32. Images of other depths have no pixels.
bool GOIsSampleDepth(std::int32_t bitsPerComponent);
// The ranges of the space, all indices for an Indexed one, nothing for a pattern. Without a space: that of a mask.
GTable<double> GOGetDefaultDecode(const GOColorSpaceResource* space, std::int32_t bitsPerComponent);

// How an image's data are to be read: all that the pipeline asks of an image, also of one that is only a mask.
struct GOSampleFormat {
  explicit GOSampleFormat(const GOImageInterface& image);
  explicit GOSampleFormat(const GOImageResource& image);
  GOSampleFormat(const GOSampleFormat&);
  ~GOSampleFormat();

  // Whether data of this format hold any pixels.
  bool IsReadable() const;
  std::int32_t GetBytesPerSample() const { return (bitsPerComponent + 7) / 8; }

  GOImageSize size;
  std::int32_t bitsPerComponent = 0;
  std::int32_t components = 0;                // 0 without a usable space
  GSharedObject<GOColorSpaceResource> space;  // empty for an image mask
  bool isImageMask = false;
  GTable<double> decode;  // two numbers a component: the default where the image's own is missing or incomplete
};

// The expanded samples of an image, without the bits that fill its rows.
std::unique_ptr<GInStream> GOImageBitExpander(std::unique_ptr<GInStream> data, const GOSampleFormat& format);

// From expanded samples to values: through Decode, and clamped to the ranges of the space. For an Indexed image the
// values are indices.
class GOImageSampleDecoder {
 public:
  explicit GOImageSampleDecoder(const GOSampleFormat& format);
  explicit GOImageSampleDecoder(const GOImageInterface& image) : GOImageSampleDecoder(GOSampleFormat(image)) {}

  // One value a sample; the first sample is the first of a pixel.
  void DecodeInto(std::span<const std::uint8_t> samples, GTable<double>& values) const;
  // The same into a table of its own, valid until the next call.
  const GTable<double>& Decode(std::span<const std::uint8_t> samples);
  double DecodeSample(std::int32_t component, std::uint32_t sample) const;

 private:
  struct Component {
    double offset, scale, low, high;
  };

  std::int32_t bytesPerSample_;
  std::vector<Component> components_;
  std::vector<double> tables_;  // up to 8 bits: the value of each byte, component after component
  GTable<double> output_;
};

// From values in the ranges of a space to expanded samples, rounded and clamped.
class GOImageSampleEncoder {
 public:
  GOImageSampleEncoder(const GOColorSpaceResource& space, std::int32_t bitsPerComponent);

  // Of one or more whole pixels; valid until the next call.
  const GBuffer& Encode(std::span<const double> values);

 private:
  struct Component {
    double offset, scale;
  };

  std::int32_t bytesPerSample_;  // 0 for a depth that no image has
  double maxValue_;
  std::vector<Component> components_;
  GBuffer output_;
};

// The first stage: the pixels of an image as values, those of an Indexed image as the colours of its palette. It reads
// the data that the image had when it was made, and needs the image no longer. Data that are too short end it early;
// what lies behind the last row is not read.
class GOImageFilterSource final : public GOImageFilter {
 public:
  explicit GOImageFilterSource(const GOImageInterface& image);
  explicit GOImageFilterSource(const GOImageResource& image);  // of a soft mask or a stencil mask, too

  GOImageSize GetSize() const override { return format_.size; }
  std::int32_t GetComponentCount() const override { return colorComponents_ + (colorKey_ ? 1 : 0); }
  std::int32_t GetBitsPerComponent() const override;
  GSharedObject<GOColorSpaceResource> GetColorSpace() const override;
  bool IsImageMask() const override { return format_.isImageMask; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  void Rewind() override;
  bool IsPassThrough() const override { return true; }

  // From now on each pixel ends with one more value: 0 where all its samples, before Decode, lie within their pairs of
  // lowest and highest, else 1.
  void SetColorKeyMask(const GTable<std::int32_t>& ranges) { colorKey_ = ranges; }
  // Passes over pixels without making values of them; how many there were.
  std::int64_t SkipPixels(std::int64_t count);

 private:
  explicit GOImageFilterSource(const GOSampleFormat& format);
  void LookUpColors(const GTable<double>& indices, GTable<double>& values) const;
  void AddOpacities(GTable<double>& values) const;

  GOSampleFormat format_;
  GOImageSampleDecoder decoder_;
  std::unique_ptr<GInStream> samples_;  // null when the format has no pixels
  bool isIndexed_;
  std::int32_t colorComponents_;
  std::int32_t bytesPerPixel_;
  std::int64_t pixelsRead_ = 0;
  std::vector<double> palette_;  // the colour of each index
  std::optional<GTable<std::int32_t>> colorKey_;
  GBuffer bytes_;
};

// Whether a pixel of expanded samples is one that the colour key makes transparent.
bool GOIsKeyedOut(const std::uint8_t* pixel, const GOSampleFormat& format, const GTable<std::int32_t>& ranges);

// The end of a pipeline, which it owns: the pixels of the last stage as the data of an image, not yet compressed.
class GOImageFilterSink final : public GInStream {
 public:
  explicit GOImageFilterSink(std::unique_ptr<GOImageFilter> filter);

  // Null: a pipeline can't be copied.
  std::unique_ptr<GInStream> Clone() const override { return nullptr; }
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  bool Produce();
  void Pack(const GBuffer& samples);
  void EndByte();

  std::unique_ptr<GOImageFilter> filter_;
  std::int32_t bitsPerComponent_;
  std::int64_t rowSamples_;
  GOImageSampleEncoder encoder_;
  GTable<double> values_;
  GPendingBytes bytes_;
  // Below 8 bits: the samples packed of the current row, and the byte that they have not filled yet.
  std::int64_t column_ = 0;
  std::uint32_t heldByte_ = 0;
  std::int32_t heldBits_ = 0;
};
