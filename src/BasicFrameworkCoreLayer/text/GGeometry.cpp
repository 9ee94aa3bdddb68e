#include "BasicFrameworkCoreLayer/text/GGeometry.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

constinit double GDefaultTolerance = 1.6e-05;
constinit bool GDefaultRelative = false;

namespace {

// Written with "not greater", so that a NaN difference counts as equal.
template <std::size_t kCount>
bool AllEqual(const double (&a)[kCount], const double (&b)[kCount], double tolerance, bool relative) {
  bool equal = true;
  for (std::size_t i = 0; i < kCount; ++i) equal = equal && !(std::fabs(a[i] - b[i]) > tolerance);
  if (equal || !relative) return equal;
  for (std::size_t i = 0; i < kCount; ++i) {
    if (std::fabs(a[i] - b[i]) / std::max(std::fabs(a[i]), std::fabs(b[i])) > tolerance) return false;
  }
  return true;
}

double CubeRoot(double value) { return std::copysign(std::exp(std::log(std::fabs(value)) / 3), value); }

void WidenByExtremes(double p0, double p1, double p2, double p3, double& low, double& high) {
  double roots[2];
  const std::int32_t count =
      GSolveQuadratic(p3 - p0 + 3 * (p1 - p2), 2 * (p0 - 2 * p1 + p2), p1 - p0, roots[0], roots[1]);
  for (std::int32_t i = 0; i < count; ++i) {
    const double t = roots[i], s = 1 - t;
    if (!(t >= 0 && t <= 1)) continue;
    const double value = s * s * s * p0 + 3 * t * s * s * p1 + 3 * t * t * s * p2 + t * t * t * p3;
    low = std::min(low, value);
    high = std::max(high, value);
  }
}

enum : std::uint32_t { kLeft = 1, kRight = 2, kBelow = 4, kAbove = 8 };

}  // namespace

bool GDoubleEqual(double a, double b, double tolerance, bool relative) {
  return AllEqual<1>({a}, {b}, tolerance, relative);
}
bool GDoubleEqual2(double a1, double a2, double b1, double b2, double tolerance, bool relative) {
  return AllEqual<2>({a1, a2}, {b1, b2}, tolerance, relative);
}
bool GDoubleEqual3(double a1, double a2, double a3, double b1, double b2, double b3, double tolerance, bool relative) {
  return AllEqual<3>({a1, a2, a3}, {b1, b2, b3}, tolerance, relative);
}
bool GDoubleEqual4(double a1, double a2, double a3, double a4, double b1, double b2, double b3, double b4,
                   double tolerance, bool relative) {
  return AllEqual<4>({a1, a2, a3, a4}, {b1, b2, b3, b4}, tolerance, relative);
}

std::int32_t GSolveQuadratic(double a, double b, double c, double& r1, double& r2) {
  if (a == 0) {
    if (b == 0) return c == 0 ? -1 : 0;
    r1 = -c / b;
    return 1;
  }
  if (c == 0) {
    r1 = 0;
    r2 = -b / a;
    return 2;
  }
  const double discriminant = b * b - 4 * a * c;
  if (discriminant < 0) return 0;
  if (discriminant == 0) {
    r1 = r2 = -b / (2 * a);
    return 2;
  }
  const double root = std::sqrt(discriminant);
  r1 = (root - b) / (2 * a);
  r2 = (-b - root) / (2 * a);
  // Where the equation is all but linear, one of the two differences is rounding noise; the roots' product is c / a.
  if (std::fabs(4 * a * c) < 1e-6 * b * b) (b > 0 ? r1 : r2) = -2 * c / (b + std::copysign(root, b));
  return 2;
}

std::int32_t GSolveCubic(double a, double b, double c, double d, double& r1, double& r2, double& r3) {
  if (a == 0) return GSolveQuadratic(b, c, d, r1, r2);
  if (d == 0) {
    const std::int32_t count = GSolveQuadratic(a, b, c, r2, r3);
    if (count < 0) return count;
    r1 = 0;
    return count + 1;
  }
  // t^3 + p t + q = 0 with x = t + s
  const double s = -b / (3 * a);
  const double p = c / a - b * b / (3 * a * a);
  const double q = 2 * b * b * b / (27 * a * a * a) - b * c / (3 * a * a) + d / a;
  const double discriminant = p * p * p / 27 + q * q / 4;
  if (discriminant < 0) {
    const double m = std::sqrt(-p / 3);
    const double phi = std::acos(std::clamp(-q / 2 * std::sqrt(-27 / (p * p * p)), -1.0, 1.0)) / 3;
    r1 = 2 * m * std::cos(phi) + s;
    r2 = 2 * m * std::cos(phi + 2.0943951023931953) + s;
    r3 = 2 * m * std::cos(phi + 4.1887902047863905) + s;
    return 3;
  }
  if (discriminant == 0) {
    const double w = q == 0 ? 0 : CubeRoot(-q / 2);
    r1 = 2 * w + s;
    r2 = r3 = s - w;
    return 3;
  }
  const double g = std::sqrt(4 * p * p * p / 27 + q * q);
  r1 = s + CubeRoot((g - q) / 2) + CubeRoot((-q - g) / 2);
  return 1;
}

void GBezierBounds(double x0, double y0, double x1, double y1, double x2, double y2, double x3, double y3, double& minX,
                   double& minY, double& maxX, double& maxY) {
  minX = std::min(x0, x3);
  maxX = std::max(x0, x3);
  minY = std::min(y0, y3);
  maxY = std::max(y0, y3);
  WidenByExtremes(x0, x1, x2, x3, minX, maxX);
  WidenByExtremes(y0, y1, y2, y3, minY, maxY);
}

void GBezierTangent(double t, double x0, double y0, double x1, double y1, double x2, double y2, double x3, double y3,
                    double& dx, double& dy) {
  const double b0 = -(1 - t) * (1 - t), b1 = 1 - 4 * t + 3 * t * t, b2 = 2 * t - 3 * t * t, b3 = t * t;
  dx = 3 * (b0 * x0 + b1 * x1 + b2 * x2 + b3 * x3);
  dy = 3 * (b0 * y0 + b1 * y1 + b2 * y2 + b3 * y3);
}

std::int32_t GSegmentIntersection(double x0, double y0, double x1, double y1, double x2, double y2, double x3,
                                  double y3, double& x, double& y) {
  const double dx = x1 - x0, dy = y1 - y0;
  const double denominator = (y3 - y2) * dx - (x3 - x2) * dy;
  const double a = (x3 - x2) * (y0 - y2) - (y3 - y2) * (x0 - x2);
  const double b = dx * (y0 - y2) - (x0 - x2) * dy;
  if (denominator == 0) return a == 0 && b == 0 ? 3 : 2;
  const double ua = a / denominator, ub = b / denominator;
  x = x0 + dx * ua;
  y = y0 + dy * ua;
  return ua >= 0 && ua <= 1 && ub >= 0 && ub <= 1 ? 0 : 1;
}

bool GPointInPolygon(double x, double y, const GPoint* points, std::int32_t count) {
  if (count < 1) return false;
  std::int32_t winding = 0;
  const GPoint* from = points + count - 1;
  for (const GPoint* to = points; to != points + count; from = to++) {
    const bool upwards = from->y < y;
    if (upwards == (to->y < y)) continue;
    if (from->x < x && to->x < x) continue;
    const bool straddles = from->x < x || to->x < x;
    if (straddles && from->x + (to->x - from->x) * (y - from->y) / (to->y - from->y) < x) continue;
    winding += upwards ? 1 : -1;
  }
  return winding != 0;
}

bool GPolylineMeetsRect(const GPoint* points, std::int32_t count, double minX, double minY, double maxX, double maxY) {
  const auto codeOf = [=](const GPoint& p) {
    return (p.x < minX ? kLeft : 0u) | (p.x > maxX ? kRight : 0u) | (p.y < minY ? kBelow : 0u) |
           (p.y > maxY ? kAbove : 0u);
  };
  for (std::int32_t i = 1; i < count; ++i) {
    GPoint from = points[i - 1];
    const GPoint to = points[i];
    const std::uint32_t toCode = codeOf(to);
    // Two moves settle every segment; the limit stops those that rounding sends back and forth.
    for (std::int32_t moves = 0; moves < 8; ++moves) {
      const std::uint32_t fromCode = codeOf(from);
      if (fromCode == 0 || toCode == 0) return true;
      if (fromCode & toCode) break;
      if (fromCode & (kLeft | kRight)) {
        const double border = fromCode & kLeft ? minX : maxX;
        from = {border, from.y + (to.y - from.y) * (border - from.x) / (to.x - from.x)};
      } else {
        const double border = fromCode & kAbove ? maxY : minY;
        from = {from.x + (to.x - from.x) * (border - from.y) / (to.y - from.y), border};
      }
    }
  }
  return false;
}
