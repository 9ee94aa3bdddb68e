#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

class GprRenderedImage;
class GprSpotSimulation;

// The pixels of a rendered image as bytes, row after row with nothing between; they are rendered as they are read. The
// image is borrowed and must outlive the stream. A derived class gives Clone, GetBytesPerPixel and AppendPixels.
class GprRenderedImageByteStream : public GInStream {
 public:
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

  // A stream with none ends at once.
  virtual std::int32_t GetBytesPerPixel() const = 0;

  // Cut, not rounded: 0.5 gives 127, and only 1 gives 255.
  static std::uint8_t ToByte(double value) {
    constexpr double kNoise = 1e-9;  // a sample that was divided by 255 comes back as it was
    const double scaled = value * 255 + kNoise;
    return static_cast<std::uint8_t>(scaled > 0 ? (scaled < 255 ? scaled : 255) : 0);
  }

 protected:
  explicit GprRenderedImageByteStream(GprRenderedImage& image);
  // For Clone: at the same position.
  GprRenderedImageByteStream(const GprRenderedImageByteStream& other);

  // Puts the values of these pixels into pixels_: their colours, unless a derived class wants something else.
  virtual void RenderPixels(std::int64_t first, std::int64_t last);
  // Appends the bytes of all pixels in pixels_. Equal pixels must give equal bytes: of a blank stretch only the first
  // is rendered, unless KeepEveryPixel was called.
  virtual void AppendPixels(GBuffer& buffer) = 0;
  // For a derived class that counts pixels or goes by their places.
  void KeepEveryPixel() { repeatsBlanks_ = false; }
  // Makes the buffer longer, and answers where the new bytes begin.
  static std::uint8_t* Extend(GBuffer& buffer, std::int32_t count);

  GprRenderedImage& image_;
  const std::int32_t processCount_;
  const std::int32_t spotCount_;
  GTable<double> pixels_;

 private:
  bool Produce(std::int32_t wanted);

  std::int64_t position_ = 0;  // the next pixel to render
  GBuffer pending_;
  std::int32_t delivered_ = 0;  // of pending_
  bool repeatsBlanks_ = true;
};

// One byte a pixel. It tells something only of an image without a background.
class GprRenderedImageAlphaStream final : public GprRenderedImageByteStream {
 public:
  enum Mode : std::int32_t { kAlpha = 0, kOpacity = 1, kShape = 2 };

  explicit GprRenderedImageAlphaStream(GprRenderedImage& image, Mode mode = kAlpha)
      : GprRenderedImageByteStream(image), mode_(mode) {}
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t GetBytesPerPixel() const override { return 1; }

 private:
  void RenderPixels(std::int64_t first, std::int64_t last) override;
  void AppendPixels(GBuffer& buffer) override;

  Mode mode_;
};

// The plates: one byte for each channel of the mode, or for one channel alone.
class GprRenderedImageColorStream final : public GprRenderedImageByteStream {
 public:
  enum Mode : std::int32_t { kProcessAndSpot = 0, kProcess = 1, kSpot = 2 };
  static constexpr std::int32_t kAllChannels = -1;

  // `channel` counts the spot inks in kSpot, else all channels. For one that the image lacks the stream is empty.
  explicit GprRenderedImageColorStream(GprRenderedImage& image, Mode mode = kProcessAndSpot,
                                       std::int32_t channel = kAllChannels);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t GetBytesPerPixel() const override { return channelCount_; }

 private:
  void AppendPixels(GBuffer& buffer) override;

  std::int32_t firstChannel_;
  std::int32_t channelCount_;
};

// The page as it will look: one byte for each component of the image's space, with the spot inks mixed in. Pixels
// without a spot ink keep their values.
class GprRenderedImageOutputPreviewStream final : public GprRenderedImageByteStream {
 public:
  explicit GprRenderedImageOutputPreviewStream(GprRenderedImage& image) : GprRenderedImageByteStream(image) {}
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t GetBytesPerPixel() const override { return processCount_; }

 private:
  void AppendPixels(GBuffer& buffer) override;

  std::shared_ptr<GprSpotSimulation> simulation_;  // made for the first pixels of an image with spot inks
  GTable<double> simulated_;
};
