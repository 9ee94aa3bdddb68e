#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

template <class T>
class GTable;

// A cubic Bezier segment of a tone curve, which gives an output value y for an input value x. Coordinates closer than
// 1e-10 count as equal.
struct GCurveSegment {
  GPoint start, end, control1, control2;

  // Both control points lie on the chord.
  bool IsStraight() const;
  // One y for each x.
  bool IsFunctionOfX() const;
  // False outside the segment, and where x does not only rise along it.
  bool PointAtX(double x, double& t, double& y) const;
  bool YAtX(double x, double& y) const;

  bool operator==(const GCurveSegment&) const = default;
};

// Whether the segments follow each other without a gap in x and give one y for each x.
bool GCurveIsValid(const GTable<GCurveSegment>& curve);
