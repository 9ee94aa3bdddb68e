/*
 * Composes, inverts and applies affine maps, and builds bounding boxes from the points they move.
 * A rectangle is transformed corner by corner while AddPoint widens the box; a quad keeps its
 * moved corners and so can stay turned or skewed. The all-zero rectangle stands for empty, which
 * is why the origin gets special treatment in the box code.
 */
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"

namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();
constexpr double kSingular = 1e-30;
constexpr double kTiny = 0x1.12e0be826d694p-26;  // just below 1.6e-8

// A product in which 0 wins over infinity.
double Product(double a, double b) {
  // IEEE arithmetic gives NaN for 0 times infinity. An upright matrix has b = c = 0, so an
  // infinite side would otherwise spoil the other coordinate too.
  if ((std::isinf(a) && b == 0) || (std::isinf(b) && a == 0)) return 0;
  return a * b;
}

// The sum, or `input` when infinities of both signs meet.
double SumOr(double input, double x, double y, double z) {
  // Infinity plus minus infinity is NaN as well; the coordinate then stays what it was.
  const bool up = x == kInfinity || y == kInfinity || z == kInfinity;
  const bool down = x == -kInfinity || y == -kInfinity || z == -kInfinity;
  return up && down ? input : x + y + z;
}

}  // namespace

GPoint& GPoint::Transform(const GMatrix& matrix) { return GMatrix::TransformPoint(*this, matrix); }

GMatrix& GMatrix::Invert() {
  // Without turn or skew each axis is inverted alone, so a scale of 1e-20 on both still works
  // although its determinant, 1e-40, is below the limit. e and f come first because they need the
  // old a and d.
  if (b == 0 && c == 0) {
    if (std::fabs(a) < kSingular || std::fabs(d) < kSingular) return *this = GMatrix();
    e = -e / a;
    f = -f / d;
    a = 1 / a;
    d = 1 / d;
    return *this;
  }
  // This is the determinant negated, hence the signs below. {0, 1, -1, 0, 5, 0} has det -1 and
  // gives {0, -1, 1, 0, 0, 5}, which takes (5, 0) back to the origin.
  const double det = b * c - a * d;
  if (std::fabs(det) < kSingular) return *this = GMatrix();
  return *this = {-d / det, b / det, c / det, -a / det, (d * e - c * f) / det, (a * f - e * b) / det};
}

GPoint& GMatrix::TransformPoint(GPoint& point, const GMatrix& m) {
  // Both results are computed before the assignment; storing x first would feed the new x into y.
  return point = {point.x * m.a + point.y * m.c + m.e, point.x * m.b + point.y * m.d + m.f};
}

GPoint& GMatrix::TransformPointExtended(GPoint& point, const GMatrix& m) {
  return point = {SumOr(point.x, Product(point.x, m.a), Product(point.y, m.c), m.e),
                  SumOr(point.y, Product(point.x, m.b), Product(point.y, m.d), m.f)};
}

GMatrix& GMatrix::SetElementary(GMatrix& matrix, std::int32_t kind, double value) {
  switch (kind) {
    case 1:
      return matrix = Translation(value, value);
    case 2:
      return matrix = Scaling(value, value);
    case 3:
      return matrix = Rotation(value);
    default:
      return matrix = GMatrix();
  }
}

GMatrix GMatrix::Rotation(double degrees) {
  // The sine of a half turn is not quite 0, and no rectangle would stay upright.
  const double turn = std::remainder(degrees, 360);
  // The remainder lies in -180 to 180, so 270 arrives here as -90 and 450 as 90. A half turn comes
  // out with either sign: 180 stays 180, but 540 becomes -180.
  if (turn == 0) return {};
  if (turn == 90) return {0, 1, -1, 0, 0, 0};
  if (turn == -90) return {0, -1, 1, 0, 0, 0};
  if (std::fabs(turn) == 180) return {-1, 0, 0, -1, 0, 0};
  const double radians = degrees * 0.017453292519943295;
  const double cosine = std::cos(radians), sine = std::sin(radians);
  return {cosine, sine, -sine, cosine, 0, 0};
}

// Turns back, applies the matrix, turns forward, then shifts the point's image back onto the
// point. Scaling(2, 1) at 90 degrees thus doubles y instead of x. A translation within the matrix
// cancels out.
GMatrix GMatrix::TransformAboutPoint(const GMatrix& matrix, const GPoint& point, double degrees) {
  const GMatrix turned = Rotation(-degrees).Then(matrix).Then(Rotation(degrees));
  const GPoint image = GPoint(point).Transform(turned);
  return turned.Then(Translation(point.x - image.x, point.y - image.y));
}

// The order matters: Translation(10, 0).Then(Scaling(2, 2)) moves by 20, the reverse by 10.
GMatrix GMatrix::Then(const GMatrix& n) const {
  return {a * n.a + b * n.c, a * n.b + b * n.d,       c * n.a + d * n.c,
          c * n.b + d * n.d, e * n.a + f * n.c + n.e, e * n.b + f * n.d + n.f};
}

bool GMatrix::IsClose(const GMatrix& a, const GMatrix& b) {
  return GDoubleEqual(a.a, b.a) && GDoubleEqual(a.b, b.b) && GDoubleEqual(a.c, b.c) && GDoubleEqual(a.d, b.d) &&
         GDoubleEqual(a.e, b.e) && GDoubleEqual(a.f, b.f);
}

bool GRect::IsEqual(const GRect& a, const GRect& b) {
  return GDoubleEqual(a.x0, b.x0) && GDoubleEqual(a.y0, b.y0) && GDoubleEqual(a.x1, b.x1) && GDoubleEqual(a.y1, b.y1);
}

// The limit itself is within; a NaN coordinate is not, since its comparison fails.
bool GRect::IsWithinCoordinateLimit() const {
  constexpr double kLimit = 32767;
  return std::fabs(x0) <= kLimit && std::fabs(y0) <= kLimit && std::fabs(x1) <= kLimit && std::fabs(y1) <= kLimit;
}

bool GRect::IsUnbounded() const { return x0 == -kInfinity || x1 == kInfinity || y0 == -kInfinity || y1 == kInfinity; }

GRect& GRect::Transform(const GMatrix& matrix) {
  const auto transform = IsUnbounded() ? GMatrix::TransformPointExtended : GMatrix::TransformPoint;
  GPoint first{x0, y0}, second{x1, y1}, third{x1, y0}, fourth{x0, y1};
  if (x0 == 0 && y0 == 0) std::swap(first, second);  // a corner that stays at the origin would read as empty
  transform(first, matrix);
  *this = {first.x, first.y, first.x, first.y};
  // A turn can send any corner to any side, so two corners are not enough. {0, 0, 10, 20} turned
  // by 90 degrees becomes {-20, 0, 0, 10}.
  for (GPoint* point : {&second, &third, &fourth}) AddPoint(transform(*point, matrix));
  return *this;
}

GRect& GRect::AddPoint(const GPoint& p) {
  if (IsEmpty()) {
    // A box around the origin alone would be all zero and vanish with the next point, so it gets a
    // tiny extent. Adding (3, 4) then gives {-kTiny, -kTiny, 3, 4}.
    return *this = p.x == 0 && p.y == 0 ? GRect{-kTiny, -kTiny, kTiny, kTiny} : GRect{p.x, p.y, p.x, p.y};
  }
  if (p.x < x0) x0 = p.x;
  if (p.y < y0) y0 = p.y;
  if (p.x > x1) x1 = p.x;
  if (p.y > y1) y1 = p.y;
  return *this;
}

GRect& GRect::AddRect(const GRect& other) {
  // Without these two checks the zeros of an empty rectangle would pull the union to the origin.
  if (other.IsEmpty()) return *this;
  if (IsEmpty()) return *this = other;
  return *this = {std::min(x0, other.x0), std::min(y0, other.y0), std::max(x1, other.x1), std::max(y1, other.y1)};
}

GRect& GRect::Normalize() {
  if (x0 > x1) std::swap(x0, x1);
  if (y0 > y1) std::swap(y0, y1);
  return *this;
}

GRect GRect::Intersect(const GRect& other) const {
  const GRect common{std::max(x0, other.x0), std::max(y0, other.y0), std::min(x1, other.x1), std::min(y1, other.y1)};
  // Rectangles that only touch do meet: {0, 0, 5, 5} and {5, 0, 9, 5} share {5, 0, 5, 5}, of no
  // width. Both must be normalised.
  return common.x0 <= common.x1 && common.y0 <= common.y1 ? common : GRect();
}

void GQuad::FromRect(GQuad& out, const GRect& r) {
  out = {true, {{r.x0, r.y0}, {r.x1, r.y0}, {r.x1, r.y1}, {r.x0, r.y1}}};
}

GQuad& GQuad::Transform(const GMatrix& matrix) {
  for (GPoint& corner : corners) corner.Transform(matrix);
  return *this;
}

GRect GQuad::GetBounds() const {
  GRect bounds{corners[0].x, corners[0].y, corners[0].x, corners[0].y};
  // The first corner is added again on purpose: at the origin the starting box reads as empty, and
  // AddPoint then gives it its tiny extent.
  for (const GPoint& corner : corners) bounds.AddPoint(corner);
  return bounds;
}

// The point is inside when it lies on the same side of the four edges, whichever way the corners
// run. The comparison is strict, so a point on an edge counts as inside for counter-clockwise
// corners and as outside for clockwise ones.
bool GQuad::ContainsPoint(const GPoint& point) const {
  const auto side = [&](int from, int to) {
    const double x = corners[from].x - point.x, y = corners[from].y - point.y;
    return (corners[from].x - corners[to].x) * y < (corners[from].y - corners[to].y) * x;
  };
  const bool first = side(0, 1);
  return side(1, 2) == first && side(2, 3) == first && side(3, 0) == first;
}

bool GQuad::ContainsRect(const GRect& r) const {
  return ContainsPoint({r.x0, r.y0}) && ContainsPoint({r.x1, r.y0}) && ContainsPoint({r.x1, r.y1}) &&
         ContainsPoint({r.x0, r.y1});
}

bool GQuad::EdgesMeetRect(const GRect& r) const {
  // The first corner is repeated to close the outline: five points, four edges.
  const GPoint outline[] = {corners[0], corners[1], corners[2], corners[3], corners[0]};
  return GPolylineMeetsRect(outline, 5, r.x0, r.y0, r.x1, r.y1);
}
