#pragma once

#include <limits>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContentObject.h"

// The geometry of elements that are a rectangle under a matrix: images, forms, shadings.
struct GOPlacedBox {
  static constexpr double kEndless = std::numeric_limits<double>::infinity();
  static constexpr GRect kUnitSquare{0, 0, 1, 1}, kEverywhere{-kEndless, -kEndless, kEndless, kEndless};

  GRect GetBounds(GOBoundsMode mode) const;
  // Whether one holds the other or their edges cross; running along each other is not enough.
  bool Intersects(const GQuad& quad) const;

  GRect box;
  GMatrix matrix;  // to the coordinates of the content
};
