#pragma once

#include "BasicFrameworkCoreLayer/images/GImageGaussianBlur.h"

// Sharpens an image: moves every sample away from its blurred value by a percentage of the difference, of which half
// the threshold is taken off first.
class GImageUnsharpMask final : public GImageGaussianBlur {
 public:
  GImageUnsharpMask(GInStreamRef source, const GImageLayout& layout, std::int32_t amount, double radius,
                    std::int32_t threshold)
      : GImageGaussianBlur(std::move(source), layout, radius), amount_(amount), threshold_(threshold) {}
  std::unique_ptr<GInStream> Clone() const override;

 private:
  GImageUnsharpMask(const GImageUnsharpMask&) = default;
  void ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) override;

  std::int32_t amount_, threshold_;
};
