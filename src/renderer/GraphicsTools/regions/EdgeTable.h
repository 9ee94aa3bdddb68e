#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "renderer/GraphicsTools/regions/Ress.h"

namespace GraphicsTools {

// Nothing is scanned beyond this many pixels from the origin.
constexpr double kCoordinateLimit = 524187;

// Gathers the sides of polygons within some rows, in 1/4096 of a pixel, and tells which pixels they paint.
class EdgeTable {
 public:
  EdgeTable(std::int32_t firstRow, std::int32_t endRow);
  // Of any size. One with a point that is no number is left out.
  void AddPolygon(std::span<const GPoint> points);

  // Every pixel that the shape reaches in a row.
  Ress ScanTouchEdges(bool evenOdd) const;
  // The pixels whose centres lie inside, by the non-zero rule; `atLeastOne` keeps a pixel where two sides lie between
  // the same centres.
  Ress ScanCentreEdges(bool atLeastOne) const;
  // Adds a pixel in each column where a thin, shallow part slips between the centres of two rows.
  Ress AddDropoutPixels(const Ress& region) const;

 private:
  struct Edge {
    std::int64_t xTop, yTop, xBottom, yBottom;
    std::int32_t direction;  // 1 downwards, -1 upwards
    std::int64_t XAt(std::int64_t y) const;
    std::int64_t YAt(std::int64_t x) const;
  };
  struct Crossing {
    std::int32_t x0, x1, direction;
  };
  template <class Cross, class Emit>
  Ress Scan(Cross cross, Emit emit) const;

  std::int32_t firstRow_, endRow_;
  std::vector<Edge> edges_;
};

}  // namespace GraphicsTools
