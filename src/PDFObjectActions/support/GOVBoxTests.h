#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "VisitorFrameworkLayer/base/GOVComparator.h"

// What checks, selectors and fixes of page boxes ask of rectangles. GRectMakePortrait is in GPlacement.h.
namespace GOVBoxTests {

// Compares within the tolerance, unless a rounding rule for coordinates is set.
inline GOVComparator Coordinates(GComparatorBase::Operator op, double tolerance) {
  return {op, GOVRoundingRules::kCoordinates, GOVRoundingRules::WithinTolerance, tolerance};
}

// Both infinite for an unbounded box.
GSize GetSize(const GRect& box);
// The smaller side as the width.
GSize MakePortrait(const GSize& size);
inline GSize GetPortraitSize(const GRect& box) { return MakePortrait(GetSize(box)); }

// Whether the comparator holds for both sides, or for all four coordinates.
bool AreEqual(const GSize& a, const GSize& b, const GComparator<double>& equal);
bool AreEqual(const GRect& a, const GRect& b, const GComparator<double>& equal);
inline bool AreEqual(const GRect& a, const GRect& b, double tolerance) {
  return AreEqual(a, b, GToleranceComparator(GComparatorBase::Equal, tolerance));
}

// `atMost` judges the upper right corner of the inner box against that of the outer, `atLeast` the lower left.
bool IsInside(const GRect& inner, const GRect& outer, const GComparator<double>& atMost,
              const GComparator<double>& atLeast);
// It may stick out by the tolerance; the second obeys the rounding rule for coordinates.
bool IsInside(const GRect& inner, const GRect& outer, double tolerance = 0);
bool IsInsideByRule(const GRect& inner, const GRect& outer, double tolerance);

// Whether what would be moved by this is in its place.
bool IsInPlace(double byX, double byY);

// Boxes that only touch meet.
inline bool Meet(const GRect& a, const GRect& b) {
  return a.x0 <= b.x1 && b.x0 <= a.x1 && a.y0 <= b.y1 && b.y0 <= a.y1;
}

inline bool HasArea(const GRect& box) { return box.x1 > box.x0 && box.y1 > box.y0; }
// Larger by the distance on every side; smaller for a negative one.
inline GRect Grow(const GRect& box, double by) { return {box.x0 - by, box.y0 - by, box.x1 + by, box.y1 + by}; }

// Programs round: what only touches a box reaches into it by up to this.
constexpr double kTouch = 0.02;
inline GRect WithoutEdge(const GRect& box) { return Grow(box, -kTouch); }

// What ends at a guide or at a page box misses it by up to this, since those are rounded, too.
constexpr double kEdgeRounding = 0.1;
inline bool EndsWithin(const GRect& inner, const GRect& outer) { return IsInside(inner, outer, kEdgeRounding); }

// Page boxes that are meant to be the same differ by up to this: many are written in whole points.
constexpr double kBoxRounding = 1;
inline bool IsSameBox(const GRect& a, const GRect& b) { return AreEqual(a, b, kBoxRounding); }
inline bool IsAround(const GRect& box, const GRect& inner) { return IsInside(inner, box, kBoxRounding); }

}  // namespace GOVBoxTests
