#pragma once

#include <algorithm>
#include <cstdint>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

struct GIntPoint {
  std::int32_t x = 0, y = 0;
  bool operator==(const GIntPoint&) const = default;
};

struct GIntSize {
  std::int32_t width = 0, height = 0;
  bool operator==(const GIntSize&) const = default;
};

// A GMatrix of whole numbers. It leads from pixels to a grid that is finer by a whole factor.
struct GIntMatrix {
  std::int32_t a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  static GIntMatrix Translation(std::int32_t distance) { return {1, 0, 0, 1, distance, distance}; }
  static GIntMatrix Scaling(std::int32_t factor) { return {factor, 0, 0, factor, 0, 0}; }
  static GIntMatrix Rotation(std::int32_t degrees);  // exact for quarter turns only

  // Products and sums wrap around.
  static GIntPoint& TransformPoint(GIntPoint& point, const GIntMatrix& matrix);
  // The least and the greatest number are infinities. A coordinate in which both meet keeps its value.
  static GIntPoint& TransformPointUnbounded(GIntPoint& point, const GIntMatrix& matrix);
};

// Device pixels: y grows downwards, x1 and y1 lie outside. A side at the least or greatest number is unbounded.
struct GIntRect {
  // The scan converter reaches this far each way.
  static constexpr std::int32_t kMaxCoordinate = 1 << 22;

  std::int32_t x0 = 0, y0 = 0, x1 = 0, y1 = 0;

  // All pixels that the box touches, as far as kMaxCoordinate. A side that is no number counts as unbounded.
  static GIntRect Enclosing(const GRect& box);

  // Becomes the box around its transformed corners.
  GIntRect& Transform(const GIntMatrix& matrix);
  // All zero when they have no pixel in common.
  GIntRect Intersect(const GIntRect& other) const {
    const GIntRect both{std::max(x0, other.x0), std::max(y0, other.y0), std::min(x1, other.x1), std::min(y1, other.y1)};
    return both.IsEmpty() ? GIntRect() : both;
  }
  GIntRect Unite(const GIntRect& other) const;
  bool IsEmpty() const { return x0 >= x1 || y0 >= y1; }
  bool Meets(const GIntRect& other) const { return !Intersect(other).IsEmpty(); }
  bool Contains(const GIntRect& other) const {
    return x0 <= other.x0 && y0 <= other.y0 && x1 >= other.x1 && y1 >= other.y1;
  }
  // These three are for bounded ones.
  std::int32_t GetWidth() const { return x1 - x0; }
  std::int32_t GetHeight() const { return y1 - y0; }
  std::int64_t GetPixelCount() const { return std::int64_t{GetWidth()} * GetHeight(); }
  GRect ToRect() const { return {double(x0), double(y0), double(x1), double(y1)}; }
  bool operator==(const GIntRect&) const = default;
};

inline GIntRect GprMakeIntRect(const GIntPoint& origin, const GIntSize& size) {
  return {origin.x, origin.y, origin.x + size.width, origin.y + size.height};
}

// The matrix, changed so that it takes the edges of the box to edges of pixels: what lies side by side then shows no
// seam. Sides of less than `shortest` pixels keep their place, and so does a box that lies aslant. Each edge gives way
// outwards already `overlap` pixels before the middle of a pixel, for neighbours whose places were rounded.
GMatrix GprFitToPixels(const GRect& box, const GMatrix& toDevice, double shortest, double overlap);
