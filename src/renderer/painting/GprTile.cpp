#include "renderer/painting/GprTile.h"

#include <algorithm>
#include <cmath>

#include "colour/GCColorSpace.h"
#include "renderer/painting/GprPatternCellIterator.h"
#include "renderer/pixels/GprLayer.h"

namespace {

enum TileValue { kTileShape, kTileAlpha, kTileChannels };

// Differences of large sums are a little off; what was a whole 255th has to be one again.
double WithoutNoise(double value) {
  constexpr double kSteps = 255 * 4096;
  return static_cast<std::int32_t>(GCClampToUnit(value) * kSteps + 0.5) / kSteps;
}

void StoreTileMeans(const double* means, std::int32_t channels, const GprPixelRef& row, std::int64_t index) {
  const double shape = WithoutNoise(means[kTileShape]), alpha = std::min(WithoutNoise(means[kTileAlpha]), shape);
  row.shapes[index] = shape;
  row.opacities[index] = alpha == shape ? 1 : alpha / shape;
  if (alpha == 0) return;
  const double scale = 1 / means[kTileAlpha];
  for (std::int32_t c = 0; c < channels; ++c) {
    row.colors[index * channels + c] = WithoutNoise(means[kTileChannels + c] * scale);
  }
}

}  // namespace

std::optional<GprTile::Layout> GprTile::Plan(const GprCellGrid& grid, const GMatrix& m) {
  constexpr double kLargestArea = 1 << 17, kLongestSide = 2048, kSmallArea = 1 << 12, kFewestPixels = 16;
  const double across = grid.step.width * std::hypot(m.a, m.b), down = grid.step.height * std::hypot(m.c, m.d);
  if (!(across * down <= kLargestArea && across <= kLongestSide && down <= kLongestSide)) return std::nullopt;
  const double fineness = across * down <= kSmallArea ? 4 : 2;
  double width = std::max(std::ceil(across * fineness), kFewestPixels);
  double height = std::max(std::ceil(down * fineness), kFewestPixels);
  GMatrix toTile = GMatrix::Translation(-grid.box.x0, -grid.box.y0)
                       .Then(GMatrix::Scaling(width / grid.step.width, height / grid.step.height));
  if (std::abs(m.b) > std::abs(m.a)) {  // so that its rows are those of a page that is turned
    toTile = toTile.Then({0, 1, 1, 0, 0, 0});
    std::swap(width, height);
  }
  return Layout{{0, 0, std::int32_t(width), std::int32_t(height)}, toTile, std::sqrt(width * height / (across * down))};
}

GprTile::GprTile(GprLayer& picture)
    : width_(picture.GetBounds().GetWidth()),
      height_(picture.GetBounds().GetHeight()),
      values_(kTileChannels + picture.GetInfo().GetChannelCount()),
      sums_(std::size_t(width_ + 1) * (height_ + 1) * values_) {
  const std::size_t channels = values_ - kTileChannels, rowSize = std::size_t(width_ + 1) * values_;
  std::vector<double> left(values_);
  for (std::int32_t y = 0; y < height_; ++y) {
    const GprPixelRef row = picture.Touch(0, width_, y);
    std::fill(left.begin(), left.end(), 0);
    double* out = sums_.data() + (y + 1) * rowSize + values_;
    for (std::int32_t x = 0; x < width_; ++x) {
      const double alpha = row.shapes[x] * row.opacities[x];
      left[kTileShape] += row.shapes[x];
      left[kTileAlpha] += alpha;
      for (std::size_t c = 0; c < channels; ++c) left[kTileChannels + c] += alpha * row.colors[x * channels + c];
      for (const double sum : left) *out = *(out - rowSize) + sum, ++out;
    }
  }
}

GprTile::Place::Place(double position, std::int32_t period) : periods(std::floor(position / period)) {
  const double inside = position - periods * period;
  index = inside > 0 ? static_cast<std::int32_t>(std::min<double>(inside, period - 1)) : 0;
  fraction = inside - index;
}

void GprTile::AddSumsAbove(std::int32_t column, std::int32_t columns, const Place& row, double weight,
                           double* out) const {
  const double *above = GetSums(column, row.index), *below = GetSums(column, row.index + 1);
  const double* const whole = GetSums(column, height_);
  const double ofAbove = weight * (1 - row.fraction), ofBelow = weight * row.fraction, ofWhole = weight * row.periods;
  for (std::int32_t i = 0; i < columns * values_; ++i)
    out[i] += ofAbove * above[i] + ofBelow * below[i] + ofWhole * whole[i];
}

void GprTile::AddSumsBefore(const Place& column, const Place& row, double weight, double* out) const {
  AddSumsAbove(column.index, 1, row, weight * (1 - column.fraction), out);
  AddSumsAbove(column.index + 1, 1, row, weight * column.fraction, out);
  if (column.periods != 0) AddSumsAbove(width_, 1, row, weight * column.periods, out);
}

// First the sums along the row, then a difference of two for each pixel.
void GprTile::SpreadUprightRow(const GMatrix& m, std::int32_t x0, std::int32_t x1, std::int32_t y,
                               GprLayer& layer) const {
  const double top = m.f + m.d * y, start = top - std::floor(top / height_) * height_, scale = 1 / (m.a * m.d);
  std::vector<double> line(std::size_t(width_ + 1) * values_), before(values_), means(values_);
  AddSumsAbove(0, width_ + 1, Place(start + m.d, height_), scale, line.data());
  AddSumsAbove(0, width_ + 1, Place(start, height_), -scale, line.data());
  const double* const whole = line.data() + std::size_t(width_) * values_;
  const GprPixelRef row = layer.Touch(x0, x1, y);
  double periods = 0;
  for (std::int32_t x = x0; x <= x1; ++x) {
    const Place edge(m.e + m.a * x, width_);
    const double* const left = line.data() + std::size_t(edge.index) * values_;
    const double passed = edge.periods - std::exchange(periods, edge.periods);
    for (std::int32_t i = 0; i < values_; ++i) {
      const double sum = left[i] + edge.fraction * (left[i + values_] - left[i]);
      means[i] = sum - std::exchange(before[i], sum) + passed * whole[i];
    }
    if (x > x0) StoreTileMeans(means.data(), values_ - kTileChannels, row, x - 1 - x0);
  }
}

// A pixel that lies aslant counts as an upright one of its size.
void GprTile::SpreadRow(const GMatrix& m, std::int32_t x0, std::int32_t x1, std::int32_t y, GprLayer& layer) const {
  const double across = std::hypot(m.a, m.c), down = std::hypot(m.b, m.d), scale = 1 / (across * down);
  std::vector<double> means(values_);
  const GprPixelRef row = layer.Touch(x0, x1, y);
  for (std::int32_t x = x0; x < x1; ++x) {
    const GPoint middle = GPoint{x + 0.5, y + 0.5}.Transform(m);
    Place left(middle.x - across / 2, width_), top(middle.y - down / 2, height_);
    left.periods = top.periods = 0;
    const Place right(left.index + left.fraction + across, width_), bottom(top.index + top.fraction + down, height_);
    std::fill(means.begin(), means.end(), 0);
    AddSumsBefore(right, bottom, scale, means.data());
    AddSumsBefore(left, bottom, -scale, means.data());
    AddSumsBefore(right, top, -scale, means.data());
    AddSumsBefore(left, top, scale, means.data());
    StoreTileMeans(means.data(), values_ - kTileChannels, row, x - x0);
  }
}

void GprTile::Spread(const GMatrix& m, const GprScanlines& region, GprLayer& layer) const {
  const bool isUpright = std::abs(m.b) + std::abs(m.c) < 1e-9;
  const GIntRect& bounds = layer.GetBounds();
  for (const GprScanlineRow& row : region.GetRows(bounds.y0, bounds.y1)) {
    const std::span<const GprScanlineSpan> spans = region.GetSpans(row);
    const std::int32_t x0 = std::max(spans.front().x, bounds.x0), x1 = std::min(spans.back().GetEnd(), bounds.x1);
    if (x0 >= x1) continue;
    isUpright && 4 * (x1 - x0) > width_ ? SpreadUprightRow(m, x0, x1, row.y, layer)
                                        : SpreadRow(m, x0, x1, row.y, layer);
  }
}
