#include "BasicFrameworkCoreLayer/functions/GCurveSegment.h"

#include <cmath>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"

namespace {

constexpr double kTolerance = 1e-10;

bool AtMost(double a, double b) { return GToleranceComparator(GComparatorBase::LessOrEqual, kTolerance).Compare(a, b); }
bool Equal(double a, double b) { return GToleranceComparator(GComparatorBase::Equal, kTolerance).Compare(a, b); }

// Whether both values lie between the ends, whichever is the larger.
bool AreBetween(double start, double end, double a, double b) {
  if (AtMost(start, end)) return AtMost(start, a) && AtMost(start, b) && AtMost(a, end) && AtMost(b, end);
  return AtMost(a, start) && AtMost(b, start) && AtMost(end, a) && AtMost(end, b);
}

}  // namespace

bool GCurveSegment::IsStraight() const {
  if (!AreBetween(start.x, end.x, control1.x, control2.x) || !AreBetween(start.y, end.y, control1.y, control2.y)) {
    return false;
  }
  if (Equal(start.x, end.x)) return Equal(control1.x, start.x) && Equal(control2.x, start.x);
  const double slope = (end.y - start.y) / (end.x - start.x), offset = start.y - slope * start.x;
  return Equal(control1.y, slope * control1.x + offset) && Equal(control2.y, slope * control2.x + offset);
}

std::int32_t GCurveSegment::ParametersAtX(double x0, double x1, double x2, double x3, double x,
                                          double (&parameters)[3]) {
  double roots[3];
  const std::int32_t rootCount = GSolveCubic(-x0 + 3 * x1 - 3 * x2 + x3, 3 * x0 - 6 * x1 + 3 * x2, -3 * x0 + 3 * x1,
                                             x0 - x, roots[0], roots[1], roots[2]);
  std::int32_t count = 0;
  for (std::int32_t i = 0; i < rootCount; ++i) {
    if (AtMost(0, roots[i]) && AtMost(roots[i], 1)) parameters[count++] = roots[i];
  }
  // Double roots are one place on the curve.
  if (count >= 2 && Equal(parameters[0], parameters[1])) {
    if (count == 3) parameters[1] = parameters[2];
    --count;
  }
  if (count == 2 && Equal(parameters[0], parameters[1])) --count;
  return count;
}

bool GCurveSegment::PointAtX(double x, double& t, double& y) const {
  if (x < start.x || x > end.x) return false;
  double parameters[3] = {};
  if (ParametersAtX(start.x, control1.x, control2.x, end.x, x, parameters) != 1) return false;
  t = parameters[0];
  const double s = 1 - t;
  y = s * s * s * start.y + 3 * s * s * t * control1.y + 3 * s * t * t * control2.y + t * t * t * end.y;
  return true;
}

bool GCurveSegment::YAtX(double x, double& y) const {
  double t;
  return PointAtX(x, t, y);
}

bool GCurveSegment::IsFunctionOfX() const {
  if (Equal(start.x, end.x)) return false;
  if (IsStraight()) return true;
  if (!AtMost(start.x, control1.x) || !AtMost(control2.x, end.x) ||
      !AtMost(std::fabs(control2.x - control1.x), end.x - start.x)) {
    return false;
  }
  double y;
  return YAtX(start.x, y) && YAtX(end.x, y);
}

bool GCurveIsValid(const GTable<GCurveSegment>& curve) {
  for (std::int32_t i = 0; i < curve.GetCount(); ++i) {
    if (i > 0 && !Equal(curve[i].start.x, curve[i - 1].end.x)) return false;
    if (!curve[i].IsFunctionOfX()) return false;
  }
  return true;
}
