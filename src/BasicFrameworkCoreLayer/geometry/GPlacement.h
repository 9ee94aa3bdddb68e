#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

// Positions of a rectangle as the user sees the page, and the matrices that place objects by them. Rotations are the
// page's: degrees clockwise as displayed.
namespace GPositionSupport {

enum Position : std::uint32_t {
  kCentre,
  kBottomLeft,
  kTopLeft,
  kBottomRight,
  kTopRight,
  kLeftMiddle,
  kTopMiddle,
  kRightMiddle,
  kBottomMiddle,
};

enum Alignment : std::int32_t { kLeft = 1, kMiddle, kRight, kTop, kBottom };

}  // namespace GPositionSupport

// The point of the rectangle that is displayed at the position; (0, 0) for other rotations than quarter turns and for
// codes that are no position.
GPoint GRectAnchorPoint(const GRect& rect, std::uint32_t position, std::int32_t rotation);
GPositionSupport::Alignment GAnchorHorizontalAlignment(std::uint32_t position);
GPositionSupport::Alignment GAnchorVerticalAlignment(std::uint32_t position);

struct GDoubleRange {
  double first, second;
  bool operator==(const GDoubleRange&) const = default;
};
// The smaller value first.
GDoubleRange GOrderedRange(const GDoubleRange& range);

// An unbounded rectangle counts as portrait.
bool GRectIsPortrait(const GRect& rect);
// The same lower left corner, width and height exchanged where needed.
GRect GRectMakePortrait(const GRect& rect);

// A matrix given in the space of the rotated page, for the page as it lies in the file; `point` keeps its place.
GMatrix GMatrixInRotatedSpace(const GMatrix& matrix, const GPoint& point, std::int32_t angle);
// The matrix, moved so that this position of the rectangle keeps its place.
GMatrix GMatrixKeepAnchor(const GMatrix& matrix, const GRect& rect, std::uint32_t position);
// Turns an object with the page and by `extraAngle`, and puts its position on the target's, `offset` away as displayed.
GMatrix GPlacementMatrix(const GRect& object, std::uint32_t objectPosition, double extraAngle, const GPoint& offset,
                         const GRect& target, std::uint32_t targetPosition, std::int32_t rotation);

template <>
struct GValueType<GPositionSupport::Position> : GValueTypeCode<24> {};
template <>
struct GValueType<GPositionSupport::Alignment> : GValueTypeCode<25> {};
