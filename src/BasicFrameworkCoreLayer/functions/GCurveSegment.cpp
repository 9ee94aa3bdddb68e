/*
 * Answers shape questions about a Bezier segment or a chain of them, and finds the y that belongs
 * to an x. RisesInX is the gate for PointAtX and, unless the segment is straight, for
 * IsFunctionOfX; once it has passed, bisection has a single crossing to close in on. The shape
 * tests compare with the tolerance, while PointAtX checks x against the ends exactly.
 */
#include "BasicFrameworkCoreLayer/functions/GCurveSegment.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

constexpr double kTolerance = 1e-10;
constexpr std::int32_t kBisections = 60;

bool AtMost(double a, double b) { return GToleranceComparator(GComparatorBase::LessOrEqual, kTolerance).Compare(a, b); }
bool Equal(double a, double b) { return GToleranceComparator(GComparatorBase::Equal, kTolerance).Compare(a, b); }

// Whether both values lie between the ends, whichever is the larger.
bool AreBetween(double start, double end, double a, double b) {
  if (AtMost(start, end)) return AtMost(start, a) && AtMost(start, b) && AtMost(a, end) && AtMost(b, end);
  return AtMost(a, start) && AtMost(b, start) && AtMost(end, a) && AtMost(end, b);
}

double PolynomialAt(double v0, double v1, double v2, double v3, double t) {
  const double s = 1 - t;
  return s * s * s * v0 + 3 * s * s * t * v1 + 3 * s * t * t * v2 + t * t * t * v3;
}

// Whether the derivative of x, a(1-t)^2 + 2bt(1-t) + ct^2, is nowhere below 0 between 0 and 1.
bool RisesInX(const GCurveSegment& segment) {
  const double a = segment.control1.x - segment.start.x, b = segment.control2.x - segment.control1.x,
               c = segment.end.x - segment.control2.x;
  // The middle term may be negative down to -sqrt(ac): with a = c = 1 and b = -1 the form is (1 -
  // 2t)^2, which touches 0 at t = 0.5 but does not go below. The max keeps an a or c that is
  // negative within the tolerance out of the root.
  return !AtMost(segment.end.x, segment.start.x) && AtMost(0, a) && AtMost(0, c) &&
         AtMost(-std::sqrt(std::max(a, 0.0) * std::max(c, 0.0)), b);
}

}  // namespace

bool GCurveSegment::IsStraight() const {
  if (!AreBetween(start.x, end.x, control1.x, control2.x) || !AreBetween(start.y, end.y, control1.y, control2.y)) {
    return false;
  }
  // A vertical chord has no slope, so it is settled before the division.
  if (Equal(start.x, end.x)) return Equal(control1.x, start.x) && Equal(control2.x, start.x);
  const double slope = (end.y - start.y) / (end.x - start.x), offset = start.y - slope * start.x;
  return Equal(control1.y, slope * control1.x + offset) && Equal(control2.y, slope * control2.x + offset);
}

bool GCurveSegment::PointAtX(double x, double& t, double& y) const {
  if (x < start.x || x > end.x || !RisesInX(*this)) return false;
  // Solving the cubic would lose roots to rounding where its first terms vanish, or where two roots meet.
  double low = 0, high = 1;
  for (std::int32_t i = 0; i < kBisections; ++i) {
    const double middle = (low + high) / 2;
    (PolynomialAt(start.x, control1.x, control2.x, end.x, middle) < x ? low : high) = middle;
  }
  // The ends get exactly 0 and 1 whatever rounding the bisection met. Elsewhere `high` is the side
  // on which the curve has reached x.
  t = x == start.x ? 0 : x == end.x ? 1 : high;
  y = PolynomialAt(start.y, control1.y, control2.y, end.y, t);
  return true;
}

bool GCurveSegment::YAtX(double x, double& y) const {
  double t;
  return PointAtX(x, t, y);
}

bool GCurveSegment::IsFunctionOfX() const {
  if (Equal(start.x, end.x)) return false;
  // A straight segment passes even when x falls from start to end; PointAtX refuses such a one.
  return IsStraight() || RisesInX(*this);
}

bool GCurveIsValid(const GTable<GCurveSegment>& curve) {
  for (std::int32_t i = 0; i < curve.GetCount(); ++i) {
    // Only x has to join up: y may jump between segments, and an empty curve is valid.
    if (i > 0 && !Equal(curve[i].start.x, curve[i - 1].end.x)) return false;
    if (!curve[i].IsFunctionOfX()) return false;
  }
  return true;
}
