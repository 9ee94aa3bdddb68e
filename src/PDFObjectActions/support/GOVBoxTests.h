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
// Boxes that only touch meet.
inline bool Meet(const GRect& a, const GRect& b) {
  return a.x0 <= b.x1 && b.x0 <= a.x1 && a.y0 <= b.y1 && b.y0 <= a.y1;
}

inline bool HasArea(const GRect& box) { return box.x1 > box.x0 && box.y1 > box.y0; }
// Larger by the distance on every side; smaller for a negative one.
inline GRect Grow(const GRect& box, double by) { return {box.x0 - by, box.y0 - by, box.x1 + by, box.y1 + by}; }

}  // namespace GOVBoxTests
