#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

namespace GraphicsTools {

// Whole pixels; x1 and y1 lie outside.
struct PixelBox {
  std::int32_t x0 = 0, y0 = 0, x1 = 0, y1 = 0;
  bool IsEmpty() const { return x0 >= x1 || y0 >= y1; }
  bool operator==(const PixelBox&) const = default;
};

// Within 1e-5, both absolutely and relatively.
bool AlmostEqual(double a, double b);
// What is no number stays so.
inline double Clip(double x, double low, double high) { return x < low ? low : x > high ? high : x; }
// Beyond the range the nearest end; the lowest for what is no number.
std::int32_t FloorToInt(double x);
inline std::int32_t CeilToInt(double x) { return x > -0x1p31 + 1 && x < 0x1p31 - 1 ? -FloorToInt(-x) : FloorToInt(x); }

inline GPoint Map(const GMatrix& m, const GPoint& p) {
  return {m.a * p.x + m.c * p.y + m.e, m.b * p.x + m.d * p.y + m.f};
}
// The identity for a singular matrix.
GMatrix InverseOrIdentity(const GMatrix& matrix);
inline GPoint SegmentPoint(const GPoint& a, const GPoint& b, double t) {
  return {(1 - t) * a.x + t * b.x, (1 - t) * a.y + t * b.y};
}
inline double Cross(const GPoint& a, const GPoint& b, const GPoint& c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}
double Distance(const GPoint& a, const GPoint& b);

// The points for which a·x + b·y + c is not negative.
struct HalfPlane {
  double a, b, c;
  double operator()(const GPoint& p) const { return a * p.x + b * p.y + c; }
  // Of a segment whose ends lie on different sides.
  GPoint Crossing(const GPoint& p, const GPoint& q) const;
};
std::vector<GPoint> ClipPolygon(const std::vector<GPoint>& polygon, const HalfPlane& side);

using BezierCurve = std::array<GPoint, 4>;
using BezierPatch = std::array<BezierCurve, 4>;  // by rows
GPoint BezierPoint(const BezierCurve& curve, double t);
std::pair<BezierCurve, BezierCurve> BezierSplit(const BezierCurve& curve);
GRect BezierBounds(const BezierCurve& curve);
// Appends the ends of lines that stay within the tolerance of the curve. `metric` maps differences to pixels.
void FlattenCurve(const BezierCurve& curve, double tolerance, std::vector<GPoint>& points, const GMatrix& metric = {});

}  // namespace GraphicsTools
