/*
 * Takes a group's backdrop out of a row's colours, copying the borrowed colours before the first
 * change, and fills pixels with one colour.
 */
#include "renderer/pixels/GprPixelRow.h"

#include <algorithm>
#include <cstring>

#include "colour/GCColorSpace.h"

void GprPixelRow::RemoveBackdrop(const double* colors0, const double* alphas0) {
  const std::size_t n = channelCount_;
  for (std::int32_t i = 0; i < count_; ++i) {
    const double alpha = shapes_[i] * opacities_[i];
    // An alpha of 0 can't be divided by; in the other two cases the factor would be 0.
    if (alpha == 0 || alpha == 1 || alphas0[i] == 0) continue;
    if (colors_ != own_.data()) {
      own_.assign(colors_, colors_ + count_ * n);
      colors_ = own_.data();
    }
    // With a backdrop alpha of 1 and an alpha of 0.5 the factor is 1, so 0.4 over 0.2 becomes 0.6.
    const double factor = alphas0[i] / alpha - alphas0[i];
    for (std::size_t at = i * n; at < (i + 1) * n; ++at) {
      own_[at] = GCClampToUnit(own_[at] + (own_[at] - colors0[at]) * factor);
    }
  }
}

void GprFillPixelColors(std::int32_t count, const double* color, std::int32_t channelCount, double* out) {
  GprWithChannelCount(channelCount, [&](auto n) {
    for (std::int32_t i = 0; i < count; ++i, out += n) std::memcpy(out, color, n * sizeof(double));
  });
}
