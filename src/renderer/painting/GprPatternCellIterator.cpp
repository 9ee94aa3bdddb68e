/*
 * Finds which repeats of a pattern cell may touch an area of the device, and gives a matrix for
 * each. The constructor takes the area back into pattern space, turns its edges into ranges of
 * column and row numbers, and throws when the cells are out of proportion to the pixels. Next()
 * then steps through these ranges. GetCellToDevice() answers for the cell that Next() has stopped
 * at, so it needs a call that returned true before it.
 */
#include "renderer/painting/GprPatternCellIterator.h"

#include <cmath>

#include "renderer/GprException.h"

GprCellGrid::GprCellGrid(const GRect& cellBox, double xStep, double yStep)
    : box(GRect(cellBox).Normalize()),
      step{xStep != 0 ? std::abs(xStep) : box.GetWidth(), yStep != 0 ? std::abs(yStep) : box.GetHeight()} {}

bool GprCellGrid::IsEmpty() const {
  // Put as a negation so that a NaN size counts as empty too.
  return !(box.GetWidth() > 0 && box.GetHeight() > 0 &&
           std::isfinite(box.GetWidth() * box.GetHeight() * step.width * step.height));
}

GprPatternCellIterator::Range GprPatternCellIterator::CellRange(double from, double to) {
  constexpr double kTolerance = 0.001, kFarthestCell = 1e15;
  // NaN fails this test as well, and below the limit the casts to 64 bits cannot overflow.
  if (!(std::abs(from) < kFarthestCell && std::abs(to) < kFarthestCell)) throw GprSimpleException(GprCode::kTooComplex);
  return {std::int64_t(std::ceil(from - kTolerance)), std::int64_t(std::floor(to + kTolerance)) + 1};
}

GprPatternCellIterator::GprPatternCellIterator(const GprCellGrid& grid, const GMatrix& patternToDevice,
                                               const GIntRect& area)
    : step_(grid.step), patternToDevice_(patternToDevice) {
  constexpr double kMostCellsInPixel = 1000, kAlwaysAllowed = 1e6;
  const GRect reach = area.ToRect().Transform(patternToDevice.GetInverse());
  // Cell k covers the box moved by k steps. With a box from 0 to 10, a step of 10 and a reach from
  // 25 to 42, the quotients are 1.5 and 4.2, which leaves cells 2, 3 and 4.
  columns_ = CellRange((reach.x0 - grid.box.x1) / step_.width, (reach.x1 - grid.box.x0) / step_.width);
  rows_ = CellRange((reach.y0 - grid.box.y1) / step_.height, (reach.y1 - grid.box.y0) / step_.height);
  const double count = double(columns_.end - columns_.first) * double(rows_.end - rows_.first);
  if (count > kAlwaysAllowed + kMostCellsInPixel * area.GetPixelCount()) throw GprSimpleException(GprCode::kTooComplex);
  // One before the first column, since Next() advances before it answers.
  column_ = columns_.first - 1;
  row_ = count > 0 && !area.IsEmpty() ? rows_.first : rows_.end;
}

bool GprPatternCellIterator::Next() {
  if (row_ < rows_.end && ++column_ == columns_.end) ++row_, column_ = columns_.first;
  return row_ < rows_.end;
}

GMatrix GprPatternCellIterator::GetCellToDevice() const {
  return GMatrix::Translation(column_ * step_.width, row_ * step_.height).Then(patternToDevice_);
}
