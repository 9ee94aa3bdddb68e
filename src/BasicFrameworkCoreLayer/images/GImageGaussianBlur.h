#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/images/GImageRowWindow.h"
#include "BasicFrameworkCoreLayer/images/GImageStream.h"

// Blurs an image with a Gaussian of the given standard deviation in pixels, first along the rows, then across them.
class GImageGaussianBlur : public GImageFilterStream {
 public:
  GImageGaussianBlur(GInStreamRef source, const GImageLayout& layout, double sigma);
  std::unique_ptr<GInStream> Clone() const override;

 protected:
  GImageGaussianBlur(const GImageGaussianBlur&) = default;
  void ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) override;
  // The row computed last as it was.
  const std::uint16_t* GetSharpRow(std::int32_t y) const { return window_.GetRow(y); }

 private:
  void Restart() override;
  std::vector<double>& GetBlurredRow(std::int32_t y);
  void BlurAlongRow(std::int32_t y);

  std::int32_t reach_;  // samples to each side
  std::vector<double> kernel_;
  GImageRowWindow window_;
  std::vector<std::vector<double>> blurred_;  // the rows around the current one, blurred along themselves
  std::vector<double> widened_, result_;
};
