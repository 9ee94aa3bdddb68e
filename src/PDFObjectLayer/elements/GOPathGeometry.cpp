/*
 * Tells whether painted paths meet or hold a quadrilateral, and how large they are. WalkPainted
 * takes the figures of a path, flattened near the area in question, past an inspector for the fill
 * and then through a GOStrokeOutline into a sink for the stroke. QuadProbe, one such sink, ends
 * the walk at the first contact; BoundsCollector lets it run to the end. The probe works in the
 * space of the segments, reached through the inverse matrix, while bounds are collected after the
 * matrix.
 */
#include "PDFObjectLayer/elements/GOPathGeometry.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/elements/GOSubPath.h"

namespace {

constexpr double kFlatteningTolerance = 1;
constexpr GRect kMeasuredArea{-100000, -100000, 100000, 100000};

// In the units of the segments.
double FlatteningToleranceUnder(const GMatrix& matrix) {
  // A matrix that enlarges by 4 (a = d = 4) gives 16 here and a tolerance of 1 / 4, which is one
  // unit again after the matrix. One that shrinks keeps 1.
  const double squaredScale =
      std::max(matrix.a * matrix.a + matrix.b * matrix.b, matrix.c * matrix.c + matrix.d * matrix.d);
  return squaredScale > 1 ? kFlatteningTolerance / std::sqrt(squaredScale) : kFlatteningTolerance;
}

// Where segments must lie to paint into the area.
GRect AreaOfInfluence(const GOPainted& path, GRect area) {
  // The inverse comes first, because the reach is in the units of the segments; an area widened
  // earlier would have it scaled by the matrix.
  area.Transform(path.matrix.GetInverse());
  const double reach = path.stroke ? path.stroke->GetReach() : 0;
  return {area.x0 - reach, area.y0 - reach, area.x1 + reach, area.y1 + reach};
}

// Hands every figure near the area to `inspect`, then its stroke to the sink, until one of them has seen enough.
template <class Inspect>
bool WalkPainted(const GOPainted& path, const GRect& area, GOPolygonSink& sink, Inspect inspect) {
  const GRect near = AreaOfInfluence(path, area);
  const double tolerance = FlatteningToleranceUnder(path.matrix);
  std::optional<GOStrokeOutline> outline;
  if (path.stroke) outline.emplace(*path.stroke, near, tolerance, sink);
  GOEdgeList edges;
  for (const GPathData* segments : path.subPaths) {
    for (GOPathFlattener figures(*segments, near, tolerance); figures.NextFigure(edges);) {
      // The inspector has to come first, because AddFigure uses the edges up: it may remove some
      // and append a closing one.
      if (inspect(edges) || (outline && outline->AddFigure(edges))) return true;
    }
  }
  return false;
}

// An area meets the quadrilateral when one of its edges does, or else when it holds any one corner of it.
class QuadProbe final : public GOPolygonSink {
 public:
  QuadProbe(const GQuad& quad, const GMatrix& matrix)
      : quad_(quad),
        quadBox_(quad.GetBounds()),
        matrix_(matrix),
        local_(GQuad(quad).Transform(matrix.GetInverse())),
        localBox_(local_.GetBounds()) {}

  bool MeetsEdge(const GPoint& start, const GPoint& end) const {
    const GRect box = GOBoxOf(start, end);
    if (!GOBoxesMeet(box, localBox_)) return false;
    const GPoint placed = GPoint(start).Transform(matrix_);
    // Once the start is known to lie outside the quadrilateral, an edge that reaches into it has
    // to cross a side, so the end needs no test of its own.
    if (quadBox_.Contains(placed) && quad_.ContainsPoint(placed)) return true;
    if (start == end) return false;
    for (int side = 0; side < 4; ++side) {
      const GPoint &from = local_.corners[side], &to = local_.corners[(side + 1) % 4];
      if (GOBoxesMeet(box, GOBoxOf(from, to)) && GOPathGeometry::SegmentsCross(start, end, from, to)) return true;
    }
    return false;
  }
  // What an edge adds to the winding number of the first corner.
  int GetWinding(const GPoint& a, const GPoint& b) const {
    const GPoint& p = local_.corners[0];
    // Follows a ray from p to the right. A height equal to that of p counts as above, so an
    // outline that passes through a vertex on the ray is not counted twice there. For p = (0, 0),
    // the edge from (-1, -1) to (3, 1) crosses at 3 - 1 * -4 / -2 = 1, to the right and upwards,
    // and adds 1; reversed it adds -1.
    if ((a.y >= p.y) == (b.y >= p.y)) return 0;
    const bool right = (a.x >= p.x) == (b.x >= p.x) ? a.x >= p.x : b.x - (b.y - p.y) * (a.x - b.x) / (a.y - b.y) >= p.x;
    return !right ? 0 : a.y >= p.y ? -1 : 1;
  }

  // Whether an edge of the closed figure does. If none does, its winding is added.
  bool MeetsOutline(const GOEdgeList& edges, std::int64_t& winding) const {
    GPoint previous = edges[0].start;
    for (const GOEdge& edge : edges) {
      // Far lines and curves kept whole miss the area and skip this test, but their chords still
      // count below, or the winding would be taken from an outline with gaps.
      if (edge.kind == GOEdge::kLine && MeetsEdge(edge.start, edge.end)) return true;
      winding += GetWinding(previous, edge.end);
      previous = edge.end;
    }
    winding += GetWinding(previous, edges[0].start);
    return MeetsEdge(previous, edges[0].start);
  }

  bool AddPolygon(std::span<const GPoint> corners) override {
    // Starts at 0 for each polygon: a stroke is their union, so one that holds the corner is
    // enough, whichever way it turns.
    int winding = 0;
    const GPoint* previous = &corners.back();
    for (const GPoint& corner : corners) {
      if (MeetsEdge(*previous, corner)) return true;
      winding += GetWinding(*previous, corner);
      previous = &corner;
    }
    return winding != 0;
  }

 private:
  const GQuad& quad_;
  GRect quadBox_;
  const GMatrix& matrix_;
  GQuad local_;  // in the space of the segments
  GRect localBox_;
};

// The remainder of a negative odd winding is -1, hence the comparison with 0 and not with 1.
bool IsInside(std::int64_t winding, GOFillMode mode) { return mode == kGOEvenOdd ? winding % 2 != 0 : winding != 0; }

class BoundsCollector final : public GOPolygonSink {
 public:
  explicit BoundsCollector(const GMatrix& matrix) : matrix_(matrix) {}

  void Add(GPoint point) { bounds_.AddPoint(point.Transform(matrix_)); }
  bool AddPolygon(std::span<const GPoint> corners) override {
    for (const GPoint& corner : corners) Add(corner);
    return false;
  }
  const GRect& GetBounds() const { return bounds_; }

 private:
  const GMatrix& matrix_;
  GRect bounds_;
};

}  // namespace

bool GOPathMeetsQuad(const GOPainted& path, const GQuad& quad) {
  QuadProbe probe(quad, path.matrix);
  std::int64_t winding = 0;
  // One winding number runs through the figures, so that a hole can cancel its surroundings: 1
  // from the outer figure and -1 from the inner one leave 0.
  const auto meets = [&](const GOEdgeList& edges) {
    return path.fillMode != kGONoFill && probe.MeetsOutline(edges, winding);
  };
  return WalkPainted(path, quad.GetBounds(), probe, meets) || IsInside(winding, path.fillMode);
}

bool GOPathHoldsQuad(const GOPainted& path, const GQuad& quad) {
  QuadProbe probe(quad, path.matrix);
  std::int64_t winding = 0;
  const auto meets = [&](const GOEdgeList& edges) { return probe.MeetsOutline(edges, winding); };
  // An outline that touches the quadrilateral rules out holding it. Without contact the whole of
  // it lies on one side, and its first corner speaks for the rest.
  return !WalkPainted({path.subPaths, path.matrix, path.fillMode, nullptr}, quad.GetBounds(), probe, meets) &&
         IsInside(winding, path.fillMode);
}

GRect GOPaintedBounds(const GOPainted& path) {
  BoundsCollector bounds(path.matrix);
  // A fill reaches into the corners that a dashed stroke leaves out.
  const bool withSegments = !path.stroke || (path.fillMode != kGONoFill && !path.stroke->dash.empty());
  WalkPainted(path, kMeasuredArea, bounds, [&](const GOEdgeList& edges) {
    if (!withSegments) return false;
    bounds.Add(edges[0].start);
    for (const GOEdge& edge : edges) {
      bounds.Add(edge.end);
      if (edge.kind != GOEdge::kCurve) continue;
      bounds.Add(edge.control1);
      bounds.Add(edge.control2);
    }
    return false;
  });
  return bounds.GetBounds();
}

GRect GOSegmentBounds(const GPathData& segments, const GMatrix& matrix) {
  GRect bounds;
  std::optional<GPoint> current;
  for (GPathIterator segment(segments); segment.Next();) {
    switch (segment.GetOpcode()) {
      case GPathOpcode::kNone:
      case GPathOpcode::kClosePath:
        continue;
      case GPathOpcode::kMoveTo:
      case GPathOpcode::kLineTo:
        bounds.AddPoint(GPoint(segment.GetEndPoint()).Transform(matrix));
        break;
      case GPathOpcode::kRectangle:
        bounds.AddRect(segment.GetRectCorners().Normalize().Transform(matrix));
        break;
      default: {
        // A curve with no segment before it starts at its own first point. The points pass the
        // matrix before the box is taken, since a box around a turned box would be larger.
        GOCubic c = GOCubic::FromSegment(current.value_or(segment.GetPoints()[0]), segment);
        for (GPoint* point : {&c.start, &c.control1, &c.control2, &c.end}) point->Transform(matrix);
        GRect box;
        GBezierBounds(c.start.x, c.start.y, c.control1.x, c.control1.y, c.control2.x, c.control2.y, c.end.x, c.end.y,
                      box.x0, box.y0, box.x1, box.y1);
        bounds.AddRect(box);
      }
    }
    current = segment.GetEndPoint();
  }
  return bounds;
}

void GOPathGeometry::SubPathToEdges(const GPathData& segments, GOEdgeList& out) {
  GOEdgeList edges;
  for (GOPathFlattener figures(segments); figures.NextFigure(edges);) out.AppendTable(edges);
}

bool GOPathGeometry::SegmentsCross(const GPoint& a, const GPoint& b, const GPoint& c, const GPoint& d) {
  const double divisor = (b.y - a.y) * (c.x - d.x) - (b.x - a.x) * (c.y - d.y);
  if (divisor == 0) {  // parallel, or a point
    const auto isInLine = [](const GPoint& from, const GPoint& to, const GPoint& point) {
      return (to.x - from.x) * (point.y - from.y) == (to.y - from.y) * (point.x - from.x);
    };
    // Both tests are needed when one segment is a point: everything is in line with a point, so
    // the other segment has to decide.
    return isInLine(a, b, c) && isInLine(c, d, a);
  }
  // Finds the crossing without dividing: both numerators must lie between 0 and the divisor,
  // whatever its sign. For (0, 0) to (4, 0) and (2, -1) to (2, 1) the divisor is 8 and both
  // numerators are 4, halfway along each.
  const auto within = [divisor](double t) { return divisor > 0 ? t >= 0 && t <= divisor : t <= 0 && t >= divisor; };
  return within((c.y - d.y) * (a.x - c.x) - (c.x - d.x) * (a.y - c.y)) &&
         within((a.y - c.y) * (b.x - a.x) - (b.y - a.y) * (a.x - c.x));
}

void GOPathGeometry::SubPathToEdges(const GOSubPath& subPath, GOEdgeList& out) {
  SubPathToEdges(subPath.GetSegmentData(), out);
}
