#include "BasicFrameworkCoreLayer/images/GImageResampler.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/images/GImageBitExpander.h"

namespace {

// A size between the source's and the target's that whole blocks of the source make, no less than `factor` times the
// target; the source's own when there is none.
std::int32_t GetReducedSize(std::int32_t source, std::int32_t target, double factor) {
  if (target > source || factor * target >= source) return source;
  const std::int32_t block = static_cast<std::int32_t>(source / (factor * target));
  return (source - 1) / block + 1;
}

// The uniform cubic B-spline.
double GetSplineWeight(double distance) {
  const double d = std::fabs(distance);
  if (d >= 2) return 0;
  return d >= 1 ? (2 - d) * (2 - d) * (2 - d) / 6 : (4 - 6 * d * d + 3 * d * d * d) / 6;
}

}  // namespace

GImageResampler::GImageResampler(GInStreamRef source, const GImageLayout& layout, std::int32_t targetWidth,
                                 std::int32_t targetHeight, GImageResampleMethod method)
    : GImageFilterStream(std::move(source), {targetWidth, targetHeight, layout.components, layout.bits}),
      sourceLayout_(layout),
      method_(method),
      window_(layout, 1, 2) {
  if (method < GImageResampleMethod::kAverageDownsampling || method > GImageResampleMethod::kBlockAverageDownsampling) {
    throw GSimpleException(GErrorCode::kInvalidData);
  }
  ReduceSource();
}

std::unique_ptr<GInStream> GImageResampler::Clone() const {
  return CheckClone(std::unique_ptr<GImageStream>(new GImageResampler(*this)));
}

void GImageResampler::Restart() {
  GImageFilterStream::Restart();
  window_.Restart();
  for (ScaledRow& row : scaledRows_) row.y = -1;
}

void GImageResampler::ReduceSource() {
  if (method_ == GImageResampleMethod::kSubsampling || method_ == GImageResampleMethod::kBlockAverageDownsampling) {
    return;
  }
  const double factor = method_ == GImageResampleMethod::kAverageDownsampling ? 2 : 1.5;
  const std::int32_t width = GetReducedSize(sourceLayout_.width, GetLayout().width, factor);
  const std::int32_t height = GetReducedSize(sourceLayout_.height, GetLayout().height, factor);
  if (width == sourceLayout_.width && height == sourceLayout_.height) return;
  if (sourceLayout_.bits < 8) {
    SetSource(std::make_unique<GImageBitExpander>(TakeSource(), sourceLayout_));
    sourceLayout_.bits = 8;
  }
  SetSource(std::make_unique<GImageResampler>(TakeSource(), sourceLayout_, width, height,
                                              GImageResampleMethod::kBlockAverageDownsampling));
  sourceLayout_ = {width, height, sourceLayout_.components, sourceLayout_.bits};
  window_ = GImageRowWindow(sourceLayout_, 1, 2);
}

GImageResampler::Taps GImageResampler::GetTaps(std::int32_t target, std::int32_t sourceSize,
                                               std::int32_t targetSize) const {
  const double scale = static_cast<double>(sourceSize) / targetSize;
  const double at = target * scale + (scale >= 1 ? scale * 0.5 - 0.5 : 0);
  const std::int32_t index = std::min(static_cast<std::int32_t>(at), sourceSize - 1);
  const double t = at - index;
  switch (method_) {
    case GImageResampleMethod::kAverageDownsampling:
      return {index - 1, 3, {1.0 / 3, 1.0 / 3, 1.0 / 3}};
    case GImageResampleMethod::kBilinearDownsampling:
      return {index, 2, {1 - t, t}};
    case GImageResampleMethod::kBicubicDownsampling:  // cubic convolution with a = -0.5
      return {index - 1,
              4,
              {((-0.5 * t + 1) * t - 0.5) * t, (1.5 * t - 2.5) * t * t + 1, ((-1.5 * t + 2) * t + 0.5) * t,
               (0.5 * t - 0.5) * t * t}};
    case GImageResampleMethod::kBSplineBicubicDownsampling:
      return {
          index - 1, 4, {GetSplineWeight(t + 1), GetSplineWeight(t), GetSplineWeight(1 - t), GetSplineWeight(2 - t)}};
    default:
      return {index};
  }
}

// The row of the source, scaled to the width of the target.
const std::vector<double>& GImageResampler::ScaleAlongRow(std::int32_t y) {
  y = std::clamp(y, 0, sourceLayout_.height - 1);
  ScaledRow& scaled = scaledRows_[y % 4];
  if (scaled.y == y) return scaled.samples;
  const std::int32_t components = sourceLayout_.components;
  const std::uint16_t* const row = window_.GetRow(y);
  scaled.y = y;
  scaled.samples.resize(static_cast<std::size_t>(GetLayout().GetRowSamples()) + kSumBlock);
  double* out = scaled.samples.data();
  for (const Taps& taps : columns_) {
    const std::uint16_t* const from = row + taps.first * components;
    for (std::int32_t component = 0; component < components; ++component) {
      double sum = 0;
      for (std::int32_t k = 0; k < taps.count; ++k) sum += from[k * components + component] * taps.weights[k];
      *out++ = sum;
    }
  }
  return scaled.samples;
}

void GImageResampler::ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) {
  const GImageLayout& layout = GetLayout();
  samples.resize(static_cast<std::size_t>(layout.GetRowSamples()));
  if (method_ == GImageResampleMethod::kBlockAverageDownsampling) return AverageBlocks(y, samples);

  const Taps taps = GetTaps(y, sourceLayout_.height, layout.height);
  window_.SetWindow(GetSource(), taps.first, taps.first + taps.count - 1);
  if (columns_.empty()) {
    for (std::int32_t x = 0; x < layout.width; ++x) columns_.push_back(GetTaps(x, sourceLayout_.width, layout.width));
  }
  const double* rows[4] = {};
  for (std::int32_t k = 0; k < taps.count; ++k) rows[k] = ScaleAlongRow(taps.first + k).data();
  result_.resize(samples.size() + kSumBlock);
  GSumWeightedRows(rows, taps.weights, static_cast<std::size_t>(taps.count), layout.GetRowSamples(), result_.data());
  const double maxSample = layout.GetMaxSample();
  for (std::size_t i = 0; i < samples.size(); ++i) {
    samples[i] = static_cast<std::uint16_t>(std::clamp(result_[i] + 0.5, 0.0, maxSample));
  }
}

void GImageResampler::AverageBlocks(std::int32_t y, std::vector<std::uint16_t>& samples) {
  // Equal blocks where they reach over the whole target, the last one cut; else blocks spread evenly.
  const auto getBlock = [](std::int64_t target, std::int64_t sourceSize, std::int64_t targetSize) {
    const std::int64_t size = (sourceSize - 1) / targetSize + 1;
    std::int64_t start = target * size, end = std::min(start + size, sourceSize);
    if ((targetSize - 1) * size >= sourceSize) {
      start = target * sourceSize / targetSize;
      end = std::max(start + 1, (target + 1) * sourceSize / targetSize);
    }
    return Block{static_cast<std::int32_t>(start), static_cast<std::int32_t>(end)};
  };
  const GImageLayout& layout = GetLayout();
  const Block rows = getBlock(y, sourceLayout_.height, layout.height);
  const std::int32_t components = layout.components;
  sums_.assign(samples.size(), 0);
  for (std::int32_t row = rows.start; row < rows.end; ++row) {
    window_.SetWindow(GetSource(), row, row);
    if (blocks_.empty()) {
      for (std::int32_t x = 0; x < layout.width; ++x) blocks_.push_back(getBlock(x, sourceLayout_.width, layout.width));
    }
    const std::uint16_t* const from = window_.GetRow(row);
    std::uint64_t* sum = sums_.data();
    for (const Block& block : blocks_) {
      for (std::int32_t i = block.start * components; i < block.end * components; i += components) {
        for (std::int32_t component = 0; component < components; ++component) sum[component] += from[i + component];
      }
      sum += components;
    }
  }
  for (std::int32_t i = 0; i < layout.GetRowSamples(); ++i) {
    const Block& block = blocks_[static_cast<std::size_t>(i / components)];
    const std::uint64_t count =
        static_cast<std::uint64_t>(rows.end - rows.start) * static_cast<std::uint64_t>(block.end - block.start);
    const std::size_t at = static_cast<std::size_t>(i);
    samples[at] = static_cast<std::uint16_t>((2 * sums_[at] + count) / (2 * count));
  }
}
