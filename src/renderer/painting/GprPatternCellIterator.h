#pragma once

#include <cstdint>

#include "renderer/coverage/GIntRect.h"

// The cell of a tiling pattern in the pattern's space, and how far its neighbours lie.
struct GprCellGrid {
  // The steps become positive, and one of 0 becomes the size of the box.
  GprCellGrid(const GRect& cellBox, double xStep, double yStep);
  bool IsEmpty() const;

  GRect box;
  GSize step;
};

// Walks the cells that may reach into an area of the device, row by row:
//   for (GprPatternCellIterator cells(grid, matrix, area); cells.Next();) Paint(cells.GetCellToDevice());
class GprPatternCellIterator {
 public:
  // The matrix must have an inverse. Throws GprCode::kTooComplex for many times more cells than pixels.
  GprPatternCellIterator(const GprCellGrid& grid, const GMatrix& patternToDevice, const GIntRect& area);

  bool Next();
  GMatrix GetCellToDevice() const;

 private:
  struct Range {
    std::int64_t first = 0, end = 0;
  };
  static Range CellRange(double from, double to);

  GSize step_;
  GMatrix patternToDevice_;
  Range columns_, rows_;
  std::int64_t column_, row_;
};
