#include "BasicFrameworkCoreLayer/images/GImageResampler.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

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

// The size of the equal blocks that make the target, or 0 where they are spread evenly.
std::int64_t GetBlockSize(std::int64_t source, std::int64_t target) {
  const std::int64_t size = (source - 1) / target + 1;
  return (target - 1) * size < source ? size : 0;
}

// How many blocks the source has; a part of one where the last is cut.
double GetBlocks(std::int32_t source, std::int32_t target) {
  const std::int64_t size = GetBlockSize(source, target);
  return size > 0 ? static_cast<double>(source) / static_cast<double>(size) : target;
}

// The method itself, or one that keeps each sample where the image does not get smaller: averages and B-splines smooth,
// and single black samples, such as the modules of a code, would vanish among white ones.
GImageResampleMethod GetKeepingMethod(GImageResampleMethod method, bool isReduced) {
  if (isReduced) return method;
  if (method == GImageResampleMethod::kAverageDownsampling) return GImageResampleMethod::kBilinearDownsampling;
  if (method == GImageResampleMethod::kBSplineBicubicDownsampling) return GImageResampleMethod::kBicubicDownsampling;
  return method;
}

// The uniform cubic B-spline.
double GetSplineWeight(double distance) {
  const double d = std::fabs(distance);
  if (d >= 2) return 0;
  return d >= 1 ? (2 - d) * (2 - d) * (2 - d) / 6 : (4 - 6 * d * d + 3 * d * d * d) / 6;
}

// Calls `work` with the number, as a constant where it is a usual one: the compiler unrolls loops up to it.
template <class Work>
void WithConstant(std::int32_t number, Work work) {
  switch (number) {
    case 1:
      return work(std::integral_constant<std::int32_t, 1>());
    case 3:
      return work(std::integral_constant<std::int32_t, 3>());
    case 4:
      return work(std::integral_constant<std::int32_t, 4>());
    default:
      return work(number);
  }
}

}  // namespace

GImageResampler::GImageResampler(GInStreamRef source, const GImageLayout& layout, std::int32_t targetWidth,
                                 std::int32_t targetHeight, GImageResampleMethod method)
    : GImageFilterStream(std::move(source), {targetWidth, targetHeight, layout.components, layout.bits}),
      sourceLayout_(layout),
      method_(method),
      sourceWidth_(layout.width),
      sourceHeight_(layout.height),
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
  double gain = 1;
  if (sourceLayout_.bits < 8) {
    SetSource(std::make_unique<GImageBitExpander>(TakeSource(), sourceLayout_));
    gain = 255.0 / sourceLayout_.GetMaxSample();
    sourceLayout_.bits = 8;
  }
  auto blocks = std::make_unique<GImageResampler>(TakeSource(), sourceLayout_, width, height,
                                                  GImageResampleMethod::kBlockAverageDownsampling);
  blocks->gain_ = gain;
  gain_ = 1 / gain;
  SetSource(std::move(blocks));
  sourceWidth_ = GetBlocks(sourceLayout_.width, width);
  sourceHeight_ = GetBlocks(sourceLayout_.height, height);
  sourceLayout_ = {width, height, sourceLayout_.components, sourceLayout_.bits};
  window_ = GImageRowWindow(sourceLayout_, 1, 2);
}

// The centre of the new sample lies where that of its part of the source does.
GImageResampler::Taps GImageResampler::GetTaps(std::int32_t target, std::int32_t sourceSize, double sourceExtent,
                                               std::int32_t targetSize) const {
  const double at = std::max(0.0, (target + 0.5) * (sourceExtent / targetSize) - 0.5);
  if (method_ == GImageResampleMethod::kSubsampling) {
    return {std::min(static_cast<std::int32_t>(std::ceil(at - 0.5)), sourceSize - 1)};
  }
  const std::int32_t index = std::min(static_cast<std::int32_t>(at), sourceSize - 1);
  // Between black and white the sample that lies nearer decides. Without this all edges that fall in the middle of a
  // new sample would become white, and screened pictures lighter.
  constexpr double kNearer = 1.0 / 32;
  const double t = at - index - (GetLayout().bits == 1 ? kNearer : 0);
  switch (GetKeepingMethod(method_, targetSize < sourceExtent)) {
    case GImageResampleMethod::kAverageDownsampling:
      return {index - 1, 4, {(1 - t) / 3, 1.0 / 3, 1.0 / 3, t / 3}};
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
  const std::uint16_t* const row = window_.GetRow(y);
  scaled.y = y;
  scaled.samples.resize(static_cast<std::size_t>(GetLayout().GetRowSamples()) + kSumBlock);
  double* out = scaled.samples.data();
  WithConstant(sourceLayout_.components, [&](auto components) {
    WithConstant(columns_[0].count, [&](auto count) {
      for (const Taps& taps : columns_) {
        const std::uint16_t* const from = row + taps.first * components;
        for (std::int32_t component = 0; component < components; ++component) {
          double sum = 0;
          for (std::int32_t k = 0; k < count; ++k) sum += from[k * components + component] * taps.weights[k];
          *out++ = sum;
        }
      }
    });
  });
  return scaled.samples;
}

void GImageResampler::ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) {
  const GImageLayout& layout = GetLayout();
  samples.resize(static_cast<std::size_t>(layout.GetRowSamples()));
  if (method_ == GImageResampleMethod::kBlockAverageDownsampling) return AverageBlocks(y, samples);

  const Taps taps = GetTaps(y, sourceLayout_.height, sourceHeight_, layout.height);
  window_.SetWindow(GetSource(), taps.first, taps.first + taps.count - 1);
  if (columns_.empty()) {
    for (std::int32_t x = 0; x < layout.width; ++x) {
      columns_.push_back(GetTaps(x, sourceLayout_.width, sourceWidth_, layout.width));
      for (double& weight : columns_.back().weights) weight *= gain_;
    }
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

// Equal blocks where they reach over the whole target, the last one cut; else blocks spread evenly.
GImageResampler::Block GImageResampler::GetBlock(std::int64_t target, std::int64_t sourceSize,
                                                 std::int64_t targetSize) {
  if (const std::int64_t size = GetBlockSize(sourceSize, targetSize); size > 0) {
    return {static_cast<std::int32_t>(target * size),
            static_cast<std::int32_t>(std::min((target + 1) * size, sourceSize))};
  }
  const std::int64_t start = target * sourceSize / targetSize;
  return {static_cast<std::int32_t>(start),
          static_cast<std::int32_t>(std::max(start + 1, (target + 1) * sourceSize / targetSize))};
}

void GImageResampler::AverageBlocks(std::int32_t y, std::vector<std::uint16_t>& samples) {
  const GImageLayout& layout = GetLayout();
  const Block rows = GetBlock(y, sourceLayout_.height, layout.height);
  // The quarter keeps averages off halves, where the rounding of the shares would show.
  result_.assign(samples.size(), 0.25 / gain_);
  for (std::int32_t row = rows.start; row < rows.end;) {
    row = SumRows(row, rows.end);
    if (blocks_.empty()) {
      for (std::int32_t x = 0; x < layout.width; ++x) {
        const Block& block = blocks_.emplace_back(GetBlock(x, sourceLayout_.width, layout.width));
        shares_.insert(shares_.end(), static_cast<std::size_t>(layout.components), gain_ / (block.end - block.start));
      }
    }
    WithConstant(layout.components, [this](auto components) {
      const std::uint16_t* const from = rowSums_.data();
      double* sum = result_.data();
      for (const Block& block : blocks_) {
        for (std::int32_t i = block.start * components; i < block.end * components; i += components) {
          for (std::int32_t component = 0; component < components; ++component) sum[component] += from[i + component];
        }
        sum += components;
      }
    });
  }
  if (layout.bits == 1) {  // where half is black and half white, one sample decides
    const std::uint16_t* const last = window_.GetRow(rows.end - 1);
    for (std::size_t i = 0; i < samples.size(); ++i) {
      const std::size_t components = static_cast<std::size_t>(layout.components);
      const std::size_t start = static_cast<std::size_t>(blocks_[i / components].start);
      if (last[start * components + i % components] == 0) result_[i] -= 0.5;
    }
  }
  const double share = 1.0 / (rows.end - rows.start);
  for (std::size_t i = 0; i < samples.size(); ++i) {
    samples[i] = static_cast<std::uint16_t>(static_cast<std::int32_t>(result_[i] * (shares_[i] * share) + 0.5));
  }
}

// Adds up rows of the source, as many as the sums have room for; returns the one behind them.
std::int32_t GImageResampler::SumRows(std::int32_t row, std::int32_t end) {
  const std::int32_t count = sourceLayout_.GetRowSamples();
  end = row + std::min(end - row, 0xFFFF / sourceLayout_.GetMaxSample());
  window_.SetWindow(GetSource(), row, row);
  rowSums_.assign(window_.GetRow(row), window_.GetRow(row) + count);
  while (++row < end) {
    window_.SetWindow(GetSource(), row, row);
    const std::uint16_t* const from = window_.GetRow(row);
    std::uint16_t* const sums = rowSums_.data();
    for (std::int32_t i = 0; i < count; ++i) sums[i] += from[i];
  }
  return end;
}
