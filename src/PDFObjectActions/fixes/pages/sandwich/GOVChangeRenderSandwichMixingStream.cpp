/*
 * Fills the unpainted places of one rendering with pixels of another. A snapshot reads a rendering
 * into memory with its size, matrix and inks. The mixing stream then reads a second rendering row
 * by row and replaces each pixel whose alpha is 0 by the snapshot's pixel at the same place of the
 * page.
 */
#include "PDFObjectActions/fixes/pages/sandwich/GOVChangeRenderSandwichMixingStream.h"

#include <algorithm>
#include <limits>

#include "renderer/GprException.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

GBuffer GOVReadRendering(const GprRenderedImage& rendering, GprRenderedImageByteStream&& stream) {
  const std::int64_t length = GprGetPixelCount(rendering) * stream.GetBytesPerPixel();
  GBuffer bytes;
  // The length is compared while it still has 64 bits, before the cast could cut it. A short read
  // fails in the same way.
  if (length > std::numeric_limits<std::int32_t>::max() ||
      ReadFully(stream, bytes, static_cast<std::int32_t>(length)) != length) {
    throw GprSimpleException(GprCode::kInvalidArea);
  }
  return bytes;
}

GOVRenderedImageSnapshot::GOVRenderedImageSnapshot(GprRenderedImage& rendering)
    : size_(GprGetBoundsSize(rendering)),
      matrix_(GprGetDeviceToPageMatrix(rendering)),
      bytesPerPixel_(GprGetColorSpace(rendering)->GetComponentCount()),
      inks_(GprGetInkSet(rendering)),
      pixels_(GOVReadRendering(rendering, GprRenderedImageOutputPreviewStream(rendering))) {}

const std::uint8_t* GOVRenderedImageSnapshot::GetPixel(const GPoint& point) const {
  const auto nearest = [](double at, std::int32_t count) {
    // With 100 pixels 99.7 becomes 99, 42.5 becomes 42 and -0.2 becomes 0, so points beyond the
    // edge take the edge pixel.
    return static_cast<std::int32_t>(at > 0 ? std::min(at, count - 1.0) : 0);
  };
  const std::int32_t index = nearest(point.y, size_.height) * size_.width + nearest(point.x, size_.width);
  return pixels_.GetData() + index * bytesPerPixel_;
}

GOVChangeRenderSandwichMixingStream::GOVChangeRenderSandwichMixingStream(GprRenderedImage& top, const GBuffer& alpha,
                                                                         const GOVRenderedImageSnapshot& snapshot)
    : GImageStream(std::make_unique<GprRenderedImageOutputPreviewStream>(top),
                   GprGetBoundsSize(top).width * snapshot.GetBytesPerPixel()),
      alpha_(alpha),
      snapshot_(snapshot),
      size_(GprGetBoundsSize(top)),
      toSnapshot_(GprGetDeviceToPageMatrix(top).Then(snapshot.GetMatrix().GetInverse())) {
  // Rows are measured with the snapshot's pixel size and copied over in place, so another
  // component count would shift every pixel after the first.
  if (GprGetColorSpace(top)->GetComponentCount() != snapshot.GetBytesPerPixel()) {
    throw GSimpleException(GErrorCode::kInvalidData);
  }
}

std::unique_ptr<GInStream> GOVChangeRenderSandwichMixingStream::Clone() const {
  return CheckClone(std::make_unique<GOVChangeRenderSandwichMixingStream>(*this));
}

std::int32_t GOVChangeRenderSandwichMixingStream::ReadRow(std::uint8_t* out) {
  constexpr double kCentre = 0.5;
  const std::int32_t step = snapshot_.GetBytesPerPixel(), length = size_.width * step;
  if (row_ == size_.height || ReadFully(GetSource(), out, length) != length) return 0;
  const std::uint8_t* alpha = alpha_.GetData() + row_ * size_.width;
  for (std::int32_t x = 0; x < size_.width; ++x, out += step) {
    if (alpha[x] != 0) continue;
    // Centres are mapped, not corners: if the snapshot has half the resolution and the same
    // origin, pixel 3 goes from 3.5 to 1.75 and takes pixel 1.
    std::copy_n(snapshot_.GetPixel(GPoint{x + kCentre, row_ + kCentre}.Transform(toSnapshot_)), step, out);
  }
  ++row_;
  return length;
}
