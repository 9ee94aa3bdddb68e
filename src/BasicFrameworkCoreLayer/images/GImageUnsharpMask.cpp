#include "BasicFrameworkCoreLayer/images/GImageUnsharpMask.h"

#include <algorithm>

std::unique_ptr<GInStream> GImageUnsharpMask::Clone() const {
  return CheckClone(std::unique_ptr<GImageStream>(new GImageUnsharpMask(*this)));
}

void GImageUnsharpMask::ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) {
  GImageGaussianBlur::ComputeRow(y, samples);
  const std::uint16_t* sharp = GetSharpRow(y);
  const double cut = threshold_ * 0.5, maxSample = GetLayout().GetMaxSample();
  for (std::uint16_t& sample : samples) {
    const double original = *sharp++, difference = original - sample;
    const double counted = difference < 0 ? std::min(0.0, difference + cut) : std::max(0.0, difference - cut);
    sample = static_cast<std::uint16_t>(std::clamp(original + amount_ * counted / 100, 0.0, maxSample));
  }
}
