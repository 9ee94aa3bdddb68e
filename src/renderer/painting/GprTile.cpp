/*
 * Paints a tiling pattern by averaging one prepared period instead of painting cell after cell.
 * Plan() chooses the size of the tile, the constructor turns its picture into running sums of
 * shape, alpha and colour times alpha, and Spread() gets device pixels from differences of these
 * sums, row by row in one of two ways. A difference costs the same however many tile pixels or
 * whole periods lie between its edges. Where plainSides_ shows that neighbours see nothing but
 * equal pixels, the previous result is copied.
 */
#include "renderer/painting/GprTile.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "colour/GCColorSpace.h"
#include "renderer/painting/GprPatternCellIterator.h"
#include "renderer/pixels/GprLayer.h"

namespace {

// The order of the values within the sums. kTileChannels is the index of the first channel and
// also the number of values before it.
enum TileValue { kTileShape, kTileAlpha, kTileChannels };

// Differences of large sums are a little off; what was a whole 255th has to be one again.
double WithoutNoise(double value) {
  constexpr double kSteps = 255 * 4096;
  // Every 255th falls exactly on a step: 128 / 255 is step 524288 of 1044480. The clamp keeps the
  // product within 32 bits.
  return static_cast<std::int32_t>(GCClampToUnit(value) * kSteps + 0.5) / kSteps;
}

// `mean` answers for each value of a tile.
template <class N, class F>
void StoreTilePixel(N channels, const GprPixelRef& row, std::int32_t index, F mean) {
  const double covered = mean(kTileAlpha);
  // Alpha is capped by the shape so that no opacity exceeds 1. The test for equality below also
  // keeps 0 / 0 away where both are 0.
  const double shape = WithoutNoise(mean(kTileShape)), alpha = std::min(WithoutNoise(covered), shape);
  row.shapes[index] = shape;
  row.opacities[index] = alpha == shape ? 1 : alpha / shape;
  double* __restrict const colors = row.colors + std::int64_t{index} * channels;
  if (alpha == 0) return void(std::fill_n(colors, std::int32_t{channels}, 0));
  // The sums hold colour times alpha, so dividing by the mean alpha brings the colour back. It is
  // the alpha before rounding, and it cannot be 0 once the rounded one is not.
  const double scale = 1 / covered;
  for (std::int32_t c = 0; c < channels; ++c) colors[c] = WithoutNoise(mean(kTileChannels + c) * scale);
}

// Needs a finished pixel at index - 1. Both callers see to that by starting each row with wasPlain
// at false.
template <class N>
void RepeatPixel(N channels, const GprPixelRef& row, std::int32_t index) {
  row.shapes[index] = row.shapes[index - 1];
  row.opacities[index] = row.opacities[index - 1];
  double* const colors = row.colors + std::int64_t{index} * channels;
  std::copy_n(colors - channels, std::int32_t{channels}, colors);
}

}  // namespace

std::optional<GprTile::Layout> GprTile::Plan(const GprCellGrid& grid, const GMatrix& m) {
  constexpr double kLargestArea = 1 << 17, kLongestSide = 2048, kSmallArea = 1 << 12, kFewestPixels = 16;
  const double across = grid.step.width * std::hypot(m.a, m.b), down = grid.step.height * std::hypot(m.c, m.d);
  // Put as a negation so that NaN gets no tile either.
  if (!(across * down <= kLargestArea && across <= kLongestSide && down <= kLongestSide)) return std::nullopt;
  // Small periods get four tile pixels for one of the device on each axis, larger ones two: 30 by
  // 20 becomes 120 by 80, and 100 by 100 becomes 200 by 200.
  const double fineness = across * down <= kSmallArea ? 4 : 2;
  double width = std::max(std::ceil(across * fineness), kFewestPixels);
  double height = std::max(std::ceil(down * fineness), kFewestPixels);
  // One step, not the box, fills the tile, starting at the x0 and y0 of the box.
  GMatrix toTile = GMatrix::Translation(-grid.box.x0, -grid.box.y0)
                       .Then(GMatrix::Scaling(width / grid.step.width, height / grid.step.height));
  if (std::abs(m.b) > std::abs(m.a)) {  // so that its rows are those of a page that is turned
    // Exchanges x and y, so width and height have to change places too.
    toTile = toTile.Then({0, 1, 1, 0, 0, 0});
    std::swap(width, height);
  }
  return Layout{{0, 0, std::int32_t(width), std::int32_t(height)}, toTile, std::sqrt(width * height / (across * down))};
}

// The table has one row and one column more than the picture. Its first ones stay 0, so the corner
// after pixel (x, y) is entry (x + 1, y + 1) and differences need no special case at the edges.
GprTile::GprTile(GprLayer& picture)
    : bounds_(picture.GetBounds()),
      width_(bounds_.GetWidth()),
      height_(bounds_.GetHeight()),
      values_(kTileChannels + picture.GetInfo().GetChannelCount()),
      sums_(std::size_t(width_ + 1) * (height_ + 1) * values_),
      plainSides_(std::size_t(width_) * height_, 1) {
  const std::size_t channels = values_ - kTileChannels, rowSize = std::size_t(width_ + 1) * values_;
  std::vector<double> left(values_), pixels(std::size_t(width_) * values_), above(pixels.size());
  for (std::int32_t y = 0; y < height_; ++y, std::swap(pixels, above)) {
    const GprPixelRef row = picture.Touch(bounds_.x0, bounds_.x1, bounds_.y0 + y);
    std::fill(left.begin(), left.end(), 0);
    double *out = sums_.data() + (y + 1) * rowSize + values_, *pixel = pixels.data();
    for (std::int32_t x = 0; x < width_; ++x, pixel += values_) {
      const double alpha = row.shapes[x] * row.opacities[x];
      pixel[kTileShape] = row.shapes[x];
      pixel[kTileAlpha] = alpha;
      for (std::size_t c = 0; c < channels; ++c) pixel[kTileChannels + c] = alpha * row.colors[x * channels + c];
      // left holds the sum of this row so far, and the corner one row up adds all that lies above.
      for (std::int32_t i = 0; i < values_; ++i, ++out) *out = *(out - rowSize) + (left[i] += pixel[i]);

      const double* const over = above.data() + (pixel - pixels.data());
      const auto isLike = [&](const double* other) { return std::equal(pixel, pixel + values_, other); };
      // A square ends here only if this pixel equals its three neighbours, and it is one longer
      // than the smallest of theirs. In a 3 by 3 block of equal pixels the last one gets 1 + 2 =
      // 3. Pixels of the first row and column keep 1.
      if (x == 0 || y == 0 || !isLike(pixel - values_) || !isLike(over) || !isLike(over - values_)) continue;
      std::uint16_t* const side = plainSides_.data() + std::size_t(y) * width_ + x;
      *side += std::min({side[-1], side[-width_], side[-width_ - 1]});
    }
  }
}

// Adds the weighted sums from the start of the tiling down to a place, so two calls with opposite
// weights leave the band between two places. Position 18.5 in a tile 8 high counts two whole
// periods, half of corner row 2 and half of corner row 3.
void GprTile::AddSumsAbove(std::int32_t column, std::int32_t columns, const Place& row, double weight,
                           double* out) const {
  const double *above = GetSums(column, row.index), *below = GetSums(column, row.index + 1);
  const double* const whole = GetSums(column, height_);
  const double ofAbove = weight * (1 - row.fraction), ofBelow = weight * row.fraction, ofWhole = weight * row.periods;
  for (std::int32_t i = 0; i < columns * values_; ++i)
    out[i] += ofAbove * above[i] + ofBelow * below[i] + ofWhole * whole[i];
}

// First the sums along the row, then a difference of two for each pixel.
void GprTile::SpreadUprightRow(const GMatrix& m, std::int32_t x0, std::int32_t x1, std::int32_t y,
                               const GprPixelRef& row) const {
  // Whole periods are taken off first, as differences of large sums lose digits. On a mirrored
  // axis the difference turns negative, and so does the scale, which makes the mean positive
  // again.
  const double start = m.f + m.d * y, inside = start - std::floor(start / height_) * height_, scale = 1 / (m.a * m.d);
  const Place top(inside, height_), bottom(inside + m.d, height_);
  std::vector<double> line(std::size_t(width_ + 1) * values_);
  AddSumsAbove(0, width_ + 1, bottom, scale, line.data());
  AddSumsAbove(0, width_ + 1, top, -scale, line.data());
  GprWithChannelCount(values_ - kTileChannels, [&](auto channels) {
    const std::int32_t values = kTileChannels + channels;
    const double* const whole = line.data() + std::size_t(width_) * values;
    bool wasPlain = false;
    Place right(m.e + m.a * x0, width_);
    for (std::int32_t x = x0; x < x1; ++x) {
      // Each right edge becomes the next left edge, so no part of the tile is lost or counted
      // twice between neighbours.
      const Place left = right;
      right.MoveTo(m.e + m.a * (x + 1));
      // The exchange yields the answer for the previous pixel and stores the one for this. Both
      // have to be plain, or the copy could take over a mixed colour.
      if (std::exchange(wasPlain, IsPlain(left, right, top, bottom)) && wasPlain) {
        RepeatPixel(channels, row, x - x0);
        continue;
      }
      const double* const before = line.data() + std::size_t(left.index) * values;
      const double* const after = line.data() + std::size_t(right.index) * values;
      const double passed = right.periods - left.periods;
      StoreTilePixel(channels, row, x - x0, [&](std::int32_t i) {
        return after[i] + right.fraction * (after[i + values] - after[i]) -
               (before[i] + left.fraction * (before[i + values] - before[i])) + passed * whole[i];
      });
    }
  });
}

// A pixel that lies aslant counts as an upright one of its size.
void GprTile::SpreadRow(const GMatrix& m, std::int32_t x0, std::int32_t x1, std::int32_t y,
                        const GprPixelRef& row) const {
  // The lengths that a device pixel has along the axes of the tile. Turned by 45 degrees at a
  // factor of 2, m.a and m.c are each 1.41 in size and across is 2.
  const double across = std::hypot(m.a, m.c), down = std::hypot(m.b, m.d), scale = 1 / (across * down);
  const GPoint first = GPoint{x0 + 0.5, y + 0.5}.Transform(m);
  GprWithChannelCount(values_ - kTileChannels, [&](auto channels) {
    const std::int32_t values = kTileChannels + channels;
    Place left(0, width_), right = left, top(0, height_), bottom = top;
    bool wasPlain = false;
    for (std::int32_t x = 0; x < x1 - x0; ++x) {
      const GPoint middle{first.x + m.a * x, first.y + m.b * x};
      left.MoveTo(middle.x - across / 2);
      right.MoveTo(middle.x + across / 2);
      top.MoveTo(middle.y - down / 2);
      bottom.MoveTo(middle.y + down / 2);
      if (std::exchange(wasPlain, IsPlain(left, right, top, bottom)) && wasPlain) {
        RepeatPixel(channels, row, x);
        continue;
      }
      const std::int32_t before = left.index * values, after = right.index * values, whole = width_ * values;
      const double columns = right.periods - left.periods, rows = bottom.periods - top.periods;
      // What lies between the left and right edges along one row of corners, with pixels cut by an
      // edge counted in part and whole periods added.
      const auto alongRow = [&](const double* sums) {
        return sums[after] + right.fraction * (sums[after + values] - sums[after]) -
               (sums[before] + left.fraction * (sums[before + values] - sums[before])) +
               (columns != 0 ? columns * sums[whole] : 0);
      };
      const double *const above = GetSums(0, top.index), *const below = GetSums(0, bottom.index);
      const double* const all = GetSums(0, height_);
      const std::int32_t next = (width_ + 1) * values;
      StoreTilePixel(channels, row, x, [&](std::int32_t i) {
        const double toTop = alongRow(above + i), toBottom = alongRow(below + i);
        return scale * (toBottom + bottom.fraction * (alongRow(below + next + i) - toBottom) -
                        (toTop + top.fraction * (alongRow(above + next + i) - toTop)) +
                        (rows != 0 ? rows * alongRow(all + i) : 0));
      });
    }
  });
}

void GprTile::Spread(const GMatrix& deviceToTile, const GprScanlines& region, GprLayer& layer) const {
  // The sums count from 0, wherever the bounds of the tile begin.
  const GMatrix m = deviceToTile.Then(GMatrix::Translation(-bounds_.x0, -bounds_.y0));
  const bool isUpright = std::abs(m.b) + std::abs(m.c) < 1e-9;
  const GIntRect& bounds = layer.GetBounds();
  for (const GprScanlineRow& row : region.GetRows(bounds.y0, bounds.y1)) {
    const std::span<const GprScanlineSpan> spans = region.GetSpans(row);
    // Fills from the first span to the last, including gaps between them.
    const std::int32_t x0 = std::max(spans.front().x, bounds.x0), x1 = std::min(spans.back().GetEnd(), bounds.x1);
    if (x0 >= x1) continue;
    const GprPixelRef pixels = layer.Claim(x0, x1, row.y);
    // The upright way first prepares sums for the full width of the tile, so it is used only if
    // the row has more than a quarter as many pixels as that.
    isUpright && 4 * (x1 - x0) > width_ ? SpreadUprightRow(m, x0, x1, row.y, pixels)
                                        : SpreadRow(m, x0, x1, row.y, pixels);
  }
}
