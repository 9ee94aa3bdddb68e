#pragma once

#include <cstdint>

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
  // False outside the segment, and where it has no y or several.
  bool PointAtX(double x, double& t, double& y) const;
  bool YAtX(double x, double& y) const;
  // The parameters in [0, 1] at which the polynomial with the control values x0 to x3 reaches x; their number.
  static std::int32_t ParametersAtX(double x0, double x1, double x2, double x3, double x, double (&parameters)[3]);

  bool operator==(const GCurveSegment&) const = default;
};

// Whether the segments follow each other without a gap in x and give one y for each x.
bool GCurveIsValid(const GTable<GCurveSegment>& curve);
