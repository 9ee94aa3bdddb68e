/*
 * Compares and rounds numbers, inverts matrices, clips polygons at a line, and splits, bounds and
 * flattens cubic Bezier curves. Flattening halves a curve with BezierSplit until IsFlat accepts
 * the piece, then appends just the end of that piece. A caller that wants the start of the curve
 * in the list has to put it there first.
 */
#include "renderer/GraphicsTools/Geometry.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace GraphicsTools {
namespace {

constexpr int kDeepestHalving = 12;

// The control points lie near the chord, and overshoot neither end.
bool IsFlat(const BezierCurve& curve, double tolerance, const GMatrix& metric) {
  const auto step = [&](int from, int to) {
    const GPoint d =
        Map({metric.a, metric.b, metric.c, metric.d, 0, 0}, {curve[to].x - curve[from].x, curve[to].y - curve[from].y});
    return d;
  };
  GPoint chord = step(0, 3), first = step(0, 1), last = step(2, 3);
  // After the swap y is the longer axis of the chord, so the slope stays between -1 and 1 and a
  // steep or level chord needs no case of its own.
  if (std::abs(chord.x) > std::abs(chord.y)) {
    for (GPoint* d : {&chord, &first, &last}) std::swap(d->x, d->y);
  }
  const double slope = chord.y == 0 ? 0 : chord.x / chord.y;
  const auto error = [&](const GPoint& d) {
    const double backwards = chord.y == 0 ? std::abs(d.y) : chord.y < 0 ? d.y : -d.y;
    return std::max(std::abs(d.x - d.y * slope), backwards);
  };
  // Written as a negation so that an error that is no number counts as flat and ends the halving
  // at once.
  return !(error(first) >= tolerance || error(last) >= tolerance);
}

void Flatten(const BezierCurve& curve, double tolerance, std::vector<GPoint>& points, const GMatrix& metric,
             int depth) {
  if (depth == kDeepestHalving || IsFlat(curve, tolerance, metric)) return points.push_back(curve[3]);
  const auto halves = BezierSplit(curve);
  Flatten(halves.first, tolerance, points, metric, depth + 1);
  Flatten(halves.second, tolerance, points, metric, depth + 1);
}

}  // namespace

bool AlmostEqual(double a, double b) {
  constexpr double kTolerance = 1e-5;
  const double difference = std::abs(a - b);
  if (difference > kTolerance) return false;
  // 1 and 1.000005 pass with a ratio of 0.0000025, but 0.1 and 0.100005 fail with 0.000025. Two
  // tiny values pass without the division, which would be 0 by 0 for two zeros.
  return (std::abs(a) < kTolerance && std::abs(b) < kTolerance) ||
         difference / (std::abs(a) + std::abs(b)) < kTolerance;
}

std::int32_t FloorToInt(double x) {
  using Limits = std::numeric_limits<std::int32_t>;
  return x >= Limits::max()  ? Limits::max()
         : x > Limits::min() ? static_cast<std::int32_t>(std::floor(x))
                             : Limits::min();
}

GMatrix InverseOrIdentity(const GMatrix& m) {
  if (m.b * m.c == m.a * m.d) return {};
  // k is minus one over the determinant, hence the signs below: a scaling by 2 and 4 has k =
  // -0.125 and gives 0.5 and 0.25.
  const double k = 1 / (m.b * m.c - m.a * m.d);
  return {-m.d * k, m.b * k, m.c * k, -m.a * k, (m.d * m.e - m.c * m.f) * k, (m.a * m.f - m.b * m.e) * k};
}

double Distance(const GPoint& a, const GPoint& b) { return std::hypot(a.x - b.x, a.y - b.y); }

GPoint HalfPlane::Crossing(const GPoint& p, const GPoint& q) const {
  const double atP = (*this)(p);
  GPoint point = SegmentPoint(p, q, atP / (atP - (*this)(q)));
  if (b == 0) point.x = -c / a;  // exactly, however far the ends lie
  if (a == 0) point.y = -c / b;
  return point;
}

// A point on the border counts as inside. A triangle with one corner outside becomes four points,
// since both sides at that corner add a crossing.
std::vector<GPoint> ClipPolygon(const std::vector<GPoint>& polygon, const HalfPlane& side) {
  std::vector<GPoint> kept;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const GPoint &p = polygon[i], &q = polygon[(i + 1) % polygon.size()];
    if (side(p) >= 0) kept.push_back(p);
    if ((side(p) >= 0) != (side(q) >= 0)) kept.push_back(side.Crossing(p, q));
  }
  return kept;
}

GPoint BezierPoint(const BezierCurve& curve, double t) {
  const double s = 1 - t, weights[] = {s * s * s, 3 * t * s * s, 3 * t * t * s, t * t * t};
  GPoint point;
  for (int i = 0; i < 4; ++i) point.x += weights[i] * curve[i].x, point.y += weights[i] * curve[i].y;
  return point;
}

std::pair<BezierCurve, BezierCurve> BezierSplit(const BezierCurve& curve) {
  const auto middle = [](const GPoint& a, const GPoint& b) { return SegmentPoint(a, b, 0.5); };
  const GPoint a = middle(curve[0], curve[1]), b = middle(curve[1], curve[2]), c = middle(curve[2], curve[3]);
  const GPoint left = middle(a, b), right = middle(b, c), centre = middle(left, right);
  return {{curve[0], a, left, centre}, {centre, right, c, curve[3]}};
}

// The curve stays inside the box of its control points but need not reach it: heights of 0, 4, 4
// and 0 give 4, while the curve rises to 3.
GRect BezierBounds(const BezierCurve& curve) {
  const auto x = std::minmax({curve[0].x, curve[1].x, curve[2].x, curve[3].x});
  const auto y = std::minmax({curve[0].y, curve[1].y, curve[2].y, curve[3].y});
  return {x.first, y.first, x.second, y.second};
}

void FlattenCurve(const BezierCurve& curve, double tolerance, std::vector<GPoint>& points, const GMatrix& metric) {
  Flatten(curve, tolerance, points, metric, 0);
}

}  // namespace GraphicsTools
