#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <vector>

#include "renderer/coverage/GIntRect.h"

class GprLayer;
class GprScanlines;
struct GprCellGrid;
struct GprPixelRef;

// One period of a tiling pattern as a picture that is finer than the device, or as much of it as shows. Each pixel of
// the device gets the mean of the part that lies on it, so cells leave no seams and keep their ink however small they
// are.
class GprTile {
 public:
  // Its pixels, and the way there from the pattern's space.
  struct Layout {
    GIntRect bounds;
    GMatrix patternToTile;
    double fineness;  // of its pixels in one of the device
  };
  // None when a period is so large that the cells are better painted one by one.
  static std::optional<Layout> Plan(const GprCellGrid& grid, const GMatrix& patternToDevice);

  explicit GprTile(GprLayer& picture);

  const GIntRect& GetBounds() const { return bounds_; }
  // Repeats it over the rows of a region, in an empty layer with the channels of the picture.
  void Spread(const GMatrix& deviceToTile, const GprScanlines& region, GprLayer& layer) const;
  std::size_t GetValueCount() const { return sums_.size(); }

 private:
  // A place on one axis of the endless tiling.
  struct Place {
    Place(double position, std::int32_t period) : period(period) { MoveTo(position); }
    void MoveTo(double position) {
      double inside = position - periods * period;
      if (!(inside >= 0 && inside < period)) {
        periods = std::floor(position / period);
        inside = position - periods * period;
      }
      index = inside > 0 ? static_cast<std::int32_t>(std::min(inside, period - 1)) : 0;
      fraction = inside - index;
    }

    double period, periods = 0, fraction = 0;
    std::int32_t index = 0;
  };
  const double* GetSums(std::int32_t column, std::int32_t row) const {
    return sums_.data() + (std::size_t(row) * (width_ + 1) + column) * values_;
  }
  void AddSumsAbove(std::int32_t column, std::int32_t columns, const Place& row, double weight, double* out) const;
  // Whether all pixels that an area touches, and those just above and to the left, are alike. Of two neighbours that
  // are plain both have the same colour: rounding cannot part them, since one of these pixels belongs to both.
  bool IsPlain(const Place& left, const Place& right, const Place& top, const Place& bottom) const {
    if (left.periods != right.periods || top.periods != bottom.periods) return false;
    const std::int32_t column = std::max(left.index, right.index), row = std::max(top.index, bottom.index);
    const std::int32_t side = std::max(std::abs(left.index - right.index), std::abs(top.index - bottom.index));
    return side + 1 < plainSides_[std::size_t(row) * width_ + column];
  }
  void SpreadUprightRow(const GMatrix& m, std::int32_t x0, std::int32_t x1, std::int32_t y,
                        const GprPixelRef& row) const;
  void SpreadRow(const GMatrix& m, std::int32_t x0, std::int32_t x1, std::int32_t y, const GprPixelRef& row) const;

  const GIntRect bounds_;
  std::int32_t width_, height_;
  std::int32_t values_;                    // shape, alpha, and the channels times alpha
  std::vector<double> sums_;               // for each corner of a pixel: over all pixels above it and to its left
  std::vector<std::uint16_t> plainSides_;  // of the largest square of equal pixels that ends with each
};
