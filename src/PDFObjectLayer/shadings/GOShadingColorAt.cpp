// The colour of a shading at a point, for all types.

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"
#include "PDFObjectLayer/shadings/GOShadingMesh.h"

namespace {

// Twice the signed area.
double TriangleArea(const GPoint& a, const GPoint& b, const GPoint& c) {
  // For (0,0), (1,0), (0,1) it is 1, and with the last two exchanged -1.
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

// Where the foot of the point lies on the line: 0 at its start, 1 at its end. 0 for a line of no length.
double FractionAlong(const GPoint& point, const GPoint& from, const GPoint& to) {
  const double dx = to.x - from.x, dy = to.y - from.y, squared = dx * dx + dy * dy;
  // Not clamped: values below 0 or above 1 tell the axial shading that the point lies beyond an
  // end.
  return squared > 0 ? ((point.x - from.x) * dx + (point.y - from.y) * dy) / squared : 0;
}

// The fraction of the point of the segment that is nearest to `point`, and the square of their distance.
double ClosestPointOnSegment(const GPoint& point, const GPoint& from, const GPoint& to, double& fraction) {
  fraction = std::clamp(FractionAlong(point, from, to), 0.0, 1.0);
  const double dx = from.x + fraction * (to.x - from.x) - point.x, dy = from.y + fraction * (to.y - from.y) - point.y;
  return dx * dx + dy * dy;
}

void MixValues(std::initializer_list<std::pair<double, const GTable<double>*>> parts, GTable<double>& mixed) {
  // The sums must start at zero, hence the table is cleared and grown again. The first part sets
  // the count, so the others need at least as many values, and `mixed` must not be one of them.
  mixed.Clear();
  mixed.SetCount(parts.begin()->second->GetCount());
  for (const auto& [weight, values] : parts) {
    for (std::int32_t i = 0; i < mixed.GetCount(); ++i) mixed[i] += weight * (*values)[i];
  }
}

bool InterpolateInTriangle(const GOMeshTriangle& triangle, const GPoint& point, GTable<double>& values) {
  const auto& [a, b, c] = triangle;
  // Each corner's weight is the part of the area opposite to it. For (0,0), (4,0), (0,4) and the
  // point (1,1) the areas are 8, 4 and 4 of 16, thus weights of 0.5, 0.25 and 0.25.
  const double areas[] = {TriangleArea(point, b.point, c.point), TriangleArea(point, c.point, a.point),
                          TriangleArea(point, a.point, b.point)};
  const double whole = areas[0] + areas[1] + areas[2];
  // Dividing by the whole makes the direction of the corners irrelevant, and a point on an edge
  // counts as inside. A flat triangle holds nothing. On false, `values` keeps what an earlier
  // triangle put there.
  if (whole == 0 || !std::all_of(areas, areas + 3, [whole](double area) { return area / whole >= 0; })) return false;
  MixValues({{areas[0] / whole, &a.values}, {areas[1] / whole, &b.values}, {areas[2] / whole, &c.values}}, values);
  return true;
}

// Finds a point in patches by quartering them until a piece is small enough to stand for it.
class PatchSearch {
 public:
  // Parameters in the whole patch, from 0 to 1, not in the piece where the search ended.
  struct Place {
    double u, v;
  };

  explicit PatchSearch(const GPoint& point) : point_(point) {}
  std::optional<Place> Find(const GOPatchPoints& points) {
    // The allowance is shared: what one patch leaves over serves the next, and each adds a little,
    // so that late patches can still be split after a costly one.
    splitsLeft_ += kSplitsForEachPatch;
    return FindPatchParameters(points, {0, 0}, 0);
  }

 private:
  static constexpr double kSmallEnough = 0.0625;
  static constexpr int kMostDepth = 32;
  // A patch that is folded flat holds the point in ever more pieces: the search then makes do with larger ones.
  static constexpr std::int64_t kSplitsAtFirst = 20000, kSplitsForEachPatch = 2;

  // Where the patch covers the point more than once, the greatest v is on top, then the greatest u.
  std::optional<Place> FindPatchParameters(const GOPatchPoints& points, const Place& corner, int depth) {
    // A Bézier patch lies within the hull of its control points, so a point outside their box
    // can't be in this piece.
    GRect box{points[0][0].x, points[0][0].y, points[0][0].x, points[0][0].y};
    for (const auto& row : points) {
      for (const GPoint& p : row) {
        box = {std::min(box.x0, p.x), std::min(box.y0, p.y), std::max(box.x1, p.x), std::max(box.y1, p.y)};
      }
    }
    if (!box.Contains(point_)) return {};
    const bool isSmall = box.GetWidth() <= kSmallEnough && box.GetHeight() <= kSmallEnough;
    // The piece's lower corner stands for the point. When the depth or the allowance runs out,
    // that holds for a larger piece as well.
    if (isSmall || depth == kMostDepth || splitsLeft_ == 0) return corner;
    --splitsLeft_;
    // The step is 0.5 at depth 0, 0.25 at depth 1, and so on.
    const double half = std::ldexp(0.5, -depth);
    // A find in the upper half of v makes the lower half needless. Both halves of u must be
    // searched, as either may hold the greater v; on a tie the upper u, tried first, stays.
    for (const bool upperV : {true, false}) {
      std::optional<Place> best;
      for (const bool upperU : {true, false}) {
        const Place next{corner.u + (upperU ? half : 0), corner.v + (upperV ? half : 0)};
        const std::optional<Place> found = FindPatchParameters(QuarterOfPatch(points, upperU, upperV), next, depth + 1);
        if (found && (!best || found->v > best->v)) best = found;
      }
      if (best) return best;
    }
    return {};
  }

  GPoint point_;
  std::int64_t splitsLeft_ = kSplitsAtFirst;
};

}  // namespace

bool GOShadingImpType1::GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const {
  const Entries& entries = ReadEntries();
  if (IsOutsideBox(point)) return false;
  // The domain is in the shading's own space, so the point goes back through the matrix first.
  const GPoint inner = GPoint(point).Transform(entries.matrix.GetInverse());
  const GRect& domain = entries.domain;
  if (!forceExtend && !domain.Contains(inner)) return GetBackgroundColor(color);
  // With forceExtend a point outside takes the colour of the nearest point of the domain.
  return EvaluateColor(
      {std::min(std::max(inner.x, domain.x0), domain.x1), std::min(std::max(inner.y, domain.y0), domain.y1)}, color);
}

bool GOShadingImpBlend::IsPaintedAt(double s, bool forceExtend) const {
  return forceExtend || ((s >= 0 || ExtendsStart()) && (s <= 1 || ExtendsEnd()));
}

bool GOShadingImpBlend::GetColorAtFraction(double s, GTable<double>& color) const {
  const Entries& entries = ReadEntries();
  // Beyond the ends the end colours hold: with t0 = 2 and t1 = 4, 0.25 gives 2.5 and -3 gives 2.
  // From 1 on, t1 is taken itself, free of rounding.
  return EvaluateColor({s >= 1 ? entries.t1 : entries.t0 + std::max(0.0, s) * (entries.t1 - entries.t0)}, color);
}

bool GOShadingImpType2::GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const {
  GPoint start, end;
  GetCoords(start, end);
  // The box comes before forceExtend: outside it there is no colour, not even the background.
  if (IsOutsideBox(point)) return false;
  const double s = FractionAlong(point, start, end);
  return IsPaintedAt(s, forceExtend) ? GetColorAtFraction(s, color) : GetBackgroundColor(color);
}

// Of the circles through the point, the last one that is painted gives the colour (ISO 32000-1, 8.7.4.5.4).
bool GOShadingImpType3::GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const {
  GPoint start, end;
  double r0, r1;
  GetCoords(start, r0, end, r1);
  const double dx = end.x - start.x, dy = end.y - start.y, dr = r1 - r0;
  const double px = point.x - start.x, py = point.y - start.y;
  const double beyondStart = px * px + py * py - r0 * r0;
  // Both circles are the same: the inside takes the start colour, the edge and all beyond it the
  // end colour.
  if (start == end && dr == 0) return GetColorAtFraction(beyondStart >= 0 ? 1 : 0, color);
  // Solves |p - s * d| = r0 + s * dr, squared, for s. With centres (0,0) and (10,0), both radii 1
  // and the point (5,0), the roots are 0.6 and 0.4, and 0.6 is taken.
  double roots[2] = {};
  const std::int32_t count =
      GSolveQuadratic(dx * dx + dy * dy - dr * dr, -2 * (px * dx + py * dy + r0 * dr), beyondStart, roots[0], roots[1]);
  if (count < 0) return GetColorAtFraction(1, color);  // where all circles touch
  // Later circles paint over earlier ones, so the greater root is tried first.
  if (count == 2 && roots[0] < roots[1]) std::swap(roots[0], roots[1]);
  // A circle that is really painted comes before one that only forceExtend allows. A root with a
  // negative radius is no circle in either round.
  for (const bool force : {false, forceExtend}) {
    for (std::int32_t i = 0; i < count; ++i) {
      if (r0 + roots[i] * dr >= 0 && IsPaintedAt(roots[i], force)) return GetColorAtFraction(roots[i], color);
    }
  }
  return GetBackgroundColor(color);
}

bool GOShadingImpMesh::GetTriangleColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const {
  const GOMeshFormat format = ReadEntries();
  const std::unique_ptr<GInStream> data = OpenData();
  GOMeshReader reader(format, *data);
  GTable<double> values;
  double nearest = std::numeric_limits<double>::infinity();
  while (const GOMeshTriangle* triangle = reader.NextTriangle()) {
    // Reading goes on after a hit because later triangles paint over earlier ones. Once nearest is
    // 0, no edge can replace the values any more.
    if (InterpolateInTriangle(*triangle, point, values)) nearest = 0;
    // Until a triangle holds the point, forceExtend keeps the colour at the nearest edge point met
    // so far; of equally near ones the first stays.
    for (std::size_t i = 0; forceExtend && nearest > 0 && i < triangle->size(); ++i) {
      const GOMeshVertex &from = (*triangle)[i], &to = (*triangle)[(i + 1) % triangle->size()];
      double fraction;
      const double distance = ClosestPointOnSegment(point, from.point, to.point, fraction);
      if (!(distance < nearest)) continue;
      nearest = distance;
      MixValues({{1 - fraction, &from.values}, {fraction, &to.values}}, values);
    }
  }
  if (!values.IsEmpty()) return ValuesToColor(values, color);
  if (!forceExtend) return GetBackgroundColor(color);
  // Forced, but the mesh has no usable triangle: the answer is a colour with every component at
  // zero.
  color.Clear();
  color.SetCount(GetComponentCount());
  return true;
}

bool GOShadingImpType6_7::GetColorAt(const GPoint& point, GTable<double>& color, bool) const {
  const GOMeshFormat format = ReadEntries();
  const std::unique_ptr<GInStream> data = OpenData();
  GOMeshReader reader(format, *data);
  PatchSearch search(point);
  GTable<double> values;
  while (const GOMeshPatch* patch = reader.NextPatch()) {
    const std::optional<PatchSearch::Place> place = search.Find(patch->points);
    // A patch without the point leaves the values of an earlier one, while a later hit replaces
    // them. forceExtend has no effect here, so a point in no patch gets the background.
    if (!place) continue;
    const auto [u, v] = *place;
    const auto& [c00, c03, c33, c30] = patch->corners;
    // The corners run around the patch, so c03 is at v = 1 and c30 at u = 1. For u = 0.5 and v =
    // 0.25 the weights are 0.375, 0.125, 0.125 and 0.375.
    MixValues({{(1 - u) * (1 - v), &c00}, {(1 - u) * v, &c03}, {u * v, &c33}, {u * (1 - v), &c30}}, values);
  }
  return values.IsEmpty() ? GetBackgroundColor(color) : ValuesToColor(values, color);
}
