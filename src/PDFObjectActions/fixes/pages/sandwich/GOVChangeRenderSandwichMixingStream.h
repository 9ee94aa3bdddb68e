#pragma once

#include "BasicFrameworkCoreLayer/images/GImageStream.h"
#include "renderer/coverage/GIntRect.h"
#include "renderer/inks/GprInkSet.h"

class GprRenderedImage;
class GprRenderedImageByteStream;

// All pixels of a rendering as it will look, in memory.
class GOVRenderedImageSnapshot {
 public:
  explicit GOVRenderedImageSnapshot(GprRenderedImage& rendering);

  const GIntSize& GetSize() const { return size_; }
  const GMatrix& GetMatrix() const { return matrix_; }  // from pixels to the displayed page
  std::int32_t GetBytesPerPixel() const { return bytesPerPixel_; }
  const GprInkSet& GetInks() const { return inks_; }
  // The pixel in which a point lies, or the nearest.
  const std::uint8_t* GetPixel(const GPoint& point) const;

 private:
  GIntSize size_;
  GMatrix matrix_;
  std::int32_t bytesPerPixel_;
  GprInkSet inks_;
  GBuffer pixels_;
};

// The pixels of a rendering, and where that has painted nothing those of a snapshot at the same place of the page, so
// that lossy compression and smoothing leave no fringes at the edges of a mask. All three arguments must outlive it.
class GOVChangeRenderSandwichMixingStream final : public GImageStream {
 public:
  // `alpha` has one byte for each pixel of `top`. Throws unless both have pixels of one size.
  GOVChangeRenderSandwichMixingStream(GprRenderedImage& top, const GBuffer& alpha,
                                      const GOVRenderedImageSnapshot& snapshot);

  std::unique_ptr<GInStream> Clone() const override;

 private:
  std::int32_t ReadRow(std::uint8_t* out) override;
  void Restart() override { row_ = 0; }

  const GBuffer& alpha_;
  const GOVRenderedImageSnapshot& snapshot_;
  GIntSize size_;
  GMatrix toSnapshot_;
  std::int32_t row_ = 0;
};

// All bytes of a stream over the rendering. Throws GprCode::kInvalidArea when they are too many for a buffer.
GBuffer GOVReadRendering(const GprRenderedImage& rendering, GprRenderedImageByteStream&& stream);
