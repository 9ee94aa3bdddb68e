// What masks do to a layer, and how a layer becomes a mask.

#include <algorithm>

#include "colour/GCColorSpace.h"
#include "renderer/pixels/GprLayer.h"

// A mask colour of 0 lets a pixel through and 1 blocks it, so a sample of 0.25 keeps 0.75 of the
// shape. Where the mask has no shape, its colour is not read and the pixel loses its shape. One
// index serves both layers, so their bounds must be the same.
void GprLayer::ApplyStencilMask(const GprLayer& mask) {
  for (std::int64_t i = 0, count = bounds_.GetPixelCount(); i < count; ++i) {
    shapes_[i] *= mask.shapes_[i] == 0 ? 0 : 1 - GCClampToUnit(mask.colors_[i * mask.channelCount_]);
  }
}

void GprLayer::ApplySoftMask(const GprLayer& mask, bool intoShape, std::span<const double> matte) {
  double* const plane = (intoShape ? shapes_ : opacities_).get();
  for (std::int64_t i = 0, count = bounds_.GetPixelCount(); i < count; ++i) {
    const double value = GCClampToUnit(mask.colors_[i * mask.channelCount_]);
    plane[i] *= value;
    if (matte.empty() || value == 0) continue;
    double* color = colors_.get() + i * channelCount_;
    // Undoes a mix with the matte: 0.2 on a matte of 0 under a value of 0.5 becomes 0.4. The matte
    // may have no more entries than the layer has channels.
    for (const double behind : matte) *color = behind + (*color - behind) / value, ++color;
  }
}

void GprLayer::StencilToScanlines(GprScanlines& out) const {
  constexpr std::int32_t kShortestRun = 4;
  out.Clear();
  for (std::int32_t y = bounds_.y0; y < bounds_.y1; ++y) {
    const GprPixelRef pixels = GetPixels(bounds_.x0, y);
    // Reads one colour per pixel, so the layer must have a single channel.
    const auto paintAt = [&](std::int32_t i) { return pixels.shapes[i] * (1 - pixels.colors[i]); };
    for (std::int32_t i = 0, next, width = bounds_.GetWidth(); i < width; i = next) {
      const double paint = paintAt(i);
      for (next = i + 1; next < width && paintAt(next) == paint;) ++next;
      const auto cover = static_cast<std::uint8_t>(GCClampToUnit(paint) * kGprFullCover + 0.5);
      if (cover == 0) continue;
      if (next - i >= kShortestRun) {
        out.AddSpan(bounds_.x0 + i, next - i, cover);
      } else {
        for (; i < next; ++i) out.AddCell(bounds_.x0 + i, cover);
      }
    }
    out.EndRow(y);
  }
}

template <class F>
void GprLayer::MakeMask(const Transfer& transfer, bool intoShape, F valueOf) {
  double *const values = (intoShape ? shapes_ : opacities_).get(), *const others =
                                                                       (intoShape ? opacities_ : shapes_).get();
  // No clamped value is -1, so the first pixel is sure to be computed. After that a run of equal
  // values costs one call of the transfer function.
  double lastIn = -1, lastOut = 0;
  for (std::int32_t y = bounds_.y0; y < bounds_.y1; ++y) {
    const Extent painted = GetPainted(y);
    for (std::int64_t i = IndexOf(painted.x0, y), end = IndexOf(painted.x1, y); i < end; ++i) {
      // Both planes are read here before they are overwritten. With no transfer function,
      // FoldAlpha turns a shape and an opacity of 0.5 into 0.25 in one plane and 1 in the other.
      const double value = GCClampToUnit(valueOf(i));
      if (value != lastIn) lastIn = value, lastOut = transfer ? transfer(value) : value;
      values[i] = lastOut;
      others[i] = 1;
    }
  }
}

void GprLayer::FoldAlpha(const Transfer& transfer, bool intoShape) {
  MakeMask(transfer, intoShape, [this](std::int64_t i) { return shapes_[i] * opacities_[i]; });
}

void GprLayer::MakeLuminosityMask(std::span<const double> behind, const Transfer& transfer, bool intoShape) {
  MakeMask(transfer, intoShape, [&](std::int64_t i) {
    double* const color = colors_.get() + i * channelCount_;
    const double alpha = shapes_[i] * opacities_[i];
    // Lays the colour over `behind` in place, so the layer's own colours are lost: 0.8 over 0 at
    // an alpha of 0.5 becomes 0.4.
    for (std::int32_t c = 0; c < info_.processCount; ++c) color[c] = behind[c] + alpha * (color[c] - behind[c]);
    return GprLuminosity(color, info_.processCount);
  });
}
