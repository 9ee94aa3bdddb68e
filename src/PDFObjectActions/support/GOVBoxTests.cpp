/*
 * Compares sizes and boxes coordinate by coordinate, with comparators that the caller passes or
 * that are made from a tolerance. The rectangle tests all come down to the IsInside with two
 * comparators, so a change there reaches every one of them.
 */
#include "PDFObjectActions/support/GOVBoxTests.h"

#include <limits>

namespace GOVBoxTests {

GSize GetSize(const GRect& box) {
  constexpr double kEndless = std::numeric_limits<double>::infinity();
  return box.IsUnbounded() ? GSize{kEndless, kEndless} : GSize{box.GetWidth(), box.GetHeight()};
}

// 842 by 595 becomes 595 by 842; a square stays as it is.
GSize MakePortrait(const GSize& size) { return size.width > size.height ? GSize{size.height, size.width} : size; }

bool AreEqual(const GSize& a, const GSize& b, const GComparator<double>& equal) {
  return equal.Compare(a.width, b.width) && equal.Compare(a.height, b.height);
}

// With equality on both sides, the four comparisons of IsInside demand that each coordinate
// agrees.
bool AreEqual(const GRect& a, const GRect& b, const GComparator<double>& equal) { return IsInside(a, b, equal, equal); }

bool IsInside(const GRect& inner, const GRect& outer, const GComparator<double>& atMost,
              const GComparator<double>& atLeast) {
  return atLeast.Compare(inner.x0, outer.x0) && atMost.Compare(inner.x1, outer.x1) &&
         atLeast.Compare(inner.y0, outer.y0) && atMost.Compare(inner.y1, outer.y1);
}

bool IsInside(const GRect& inner, const GRect& outer, double tolerance) {
  // With a tolerance of 0.1, an inner x1 of 100.05 still fits an outer x1 of 100, but 100.2 does
  // not.
  return IsInside(inner, outer, GToleranceComparator(GComparatorBase::LessOrEqual, tolerance),
                  GToleranceComparator(GComparatorBase::GreaterOrEqual, tolerance));
}

bool IsInsideByRule(const GRect& inner, const GRect& outer, double tolerance) {
  return IsInside(inner, outer, Coordinates(GComparatorBase::LessOrEqual, tolerance),
                  Coordinates(GComparatorBase::GreaterOrEqual, tolerance));
}

bool IsInPlace(double byX, double byY) {
  constexpr double kTolerance = 0.001;
  // Unless a rounding rule is set, a shift of 0.0005 counts as none, and one of 0.002 in either
  // direction does not.
  const GOVComparator equal = Coordinates(GComparatorBase::Equal, kTolerance);
  return equal.Compare(byX, 0) && equal.Compare(byY, 0);
}

}  // namespace GOVBoxTests
