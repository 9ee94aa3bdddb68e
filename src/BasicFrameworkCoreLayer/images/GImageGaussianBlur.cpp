/*
 * Blurs in two passes with one kernel: rows along themselves into a ring of buffers, then the
 * buffered rows across each other. ComputeRow relies on rows being asked for in order from 0,
 * because after the first it blurs just the one row that enters the ring. Sums stay in double
 * until the end, so rounding to samples happens once.
 */
#include "BasicFrameworkCoreLayer/images/GImageGaussianBlur.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"

namespace {

std::int32_t GetReach(double sigma) {
  constexpr double kMost = 1 << 16;
  // Written this way so that NaN gives 0 too; the kernel is then the single weight 1 and the image
  // passes unchanged.
  if (!(sigma > 0)) return 0;
  if (3 * sigma > kMost) throw GSimpleException(GErrorCode::kInvalidData);
  return static_cast<std::int32_t>(std::ceil(3 * sigma));
}

std::vector<double> MakeKernel(double sigma, std::int32_t reach) {
  if (reach == 0) return {1};
  std::vector<double> kernel;
  for (std::int32_t i = -reach; i <= reach; ++i) {
    kernel.push_back(std::exp(double(i) * i / (-2 * sigma * sigma)) / (sigma * 2.5066282746310002));
  }
  // The outermost samples count as far as the radius reaches into them.
  const double radius = 3 * sigma, part = radius - std::floor(radius);
  // With sigma 0.5 the radius is 1.5 and the reach 2, so the outer two of five weights are halved.
  // A whole radius has part 0 and must skip this, or its outer weights would vanish.
  if (part != 0) {
    kernel.front() *= part;
    kernel.back() *= part;
  }
  double sum = 0;
  for (const double weight : kernel) sum += weight;
  // Weights that add up to 1 keep flat areas at their level.
  for (double& weight : kernel) weight /= sum;
  return kernel;
}

}  // namespace

GImageGaussianBlur::GImageGaussianBlur(GInStreamRef source, const GImageLayout& layout, double sigma)
    : GImageFilterStream(std::move(source), layout),
      reach_(GetReach(sigma)),
      kernel_(MakeKernel(sigma, reach_)),
      window_(layout, reach_, reach_),
      blurred_(kernel_.size()) {}

std::unique_ptr<GInStream> GImageGaussianBlur::Clone() const {
  return CheckClone(std::unique_ptr<GImageStream>(new GImageGaussianBlur(*this)));
}

void GImageGaussianBlur::Restart() {
  GImageFilterStream::Restart();
  window_.Restart();
}

std::vector<double>& GImageGaussianBlur::GetBlurredRow(std::int32_t y) {
  // Adding reach_ keeps the index from going negative above the image. With reach 2, rows -2 to 2
  // fill slots 0 to 4, and row 3 replaces row -2.
  return blurred_[static_cast<std::size_t>(y + reach_) % blurred_.size()];
}

void GImageGaussianBlur::BlurAlongRow(std::int32_t y) {
  const GProgressScope abortPoint(0);  // a wide blur of a large photo takes minutes
  const std::int32_t components = GetLayout().components, count = GetLayout().GetRowSamples();
  const std::int32_t margin = reach_ * components;
  const std::uint16_t* const row = window_.GetRow(y);
  widened_.resize(static_cast<std::size_t>(count) + 2 * static_cast<std::size_t>(margin) + kSumBlock);
  // Takes reach_ pixels beyond both ends, which the window has to provide.
  std::copy(row - margin, row + count + margin, widened_.begin());
  std::vector<const double*> shifted;
  // The blur is a weighted sum of the same row at shifted starts. Steps of a whole pixel keep each
  // component with its own kind.
  for (std::int32_t i = 0; i <= 2 * reach_; ++i) shifted.push_back(widened_.data() + i * components);
  std::vector<double>& out = GetBlurredRow(y);
  out.resize(static_cast<std::size_t>(count) + kSumBlock);
  GSumWeightedRows(shifted.data(), kernel_.data(), kernel_.size(), count, out.data());
}

void GImageGaussianBlur::ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) {
  window_.SetWindow(GetSource(), y, y + reach_);
  // The first row fills the whole ring, so Restart need not clear it.
  for (std::int32_t row = y == 0 ? -reach_ : y + reach_; row <= y + reach_; ++row) BlurAlongRow(row);

  const std::int32_t count = GetLayout().GetRowSamples();
  std::vector<const double*> rows;
  for (std::int32_t row = y - reach_; row <= y + reach_; ++row) rows.push_back(GetBlurredRow(row).data());
  result_.resize(static_cast<std::size_t>(count) + kSumBlock);
  GSumWeightedRows(rows.data(), kernel_.data(), kernel_.size(), count, result_.data());
  samples.resize(static_cast<std::size_t>(count));
  // Sums of flat areas may fall short of the whole number by a rounding error, which must not cost a level. A stencil,
  // which has no levels between, would get black wherever black is near.
  constexpr double kRoundingError = 1e-6;
  const double added = GetLayout().bits == 1 ? 0.5 : kRoundingError;
  // The cast cuts: 199.7 becomes 199, but 199.9999999 becomes 200. At 1 bit, 0.5 and more become
  // 1.
  for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = static_cast<std::uint16_t>(result_[i] + added);
}
