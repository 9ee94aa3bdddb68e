/*
 * Turns path segments into edges, one figure for each successful call of NextFigure(), with the
 * cubic geometry this takes. ReadFigure() follows the current point up to a close, a rectangle or
 * the start of the next figure, and gathers the figure's box. When an area is set, curves near it
 * become chords, distant parts stay single edges, and figures whose box misses it are passed over.
 */
#include "PDFObjectLayer/elements/GOPathFlattener.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"

namespace {

constexpr double kMostChords = 1024;  // enough for any curve that fits a page
// Ends the recursion of MeasureCubic() at no more than 2^16 pieces.
constexpr int kDeepestCurveSplit = 16;

GPoint MidPoint(const GPoint& a, const GPoint& b) { return {(a.x + b.x) / 2, (a.y + b.y) / 2}; }
double PointDistance(const GPoint& a, const GPoint& b) {
  return std::sqrt((a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y));
}

GRect UniteBoxes(const GRect& a, const GRect& b) {
  return {std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
}

double MeasureCubic(const GOCubic& curve, double tolerance, int depth) {
  const double outline = PointDistance(curve.start, curve.control1) + PointDistance(curve.control1, curve.control2) +
                         PointDistance(curve.control2, curve.end);
  // The curve is no shorter than its chord and no longer than its control polygon, so a small
  // difference bounds the error. Each half gets half the tolerance, which keeps the sum within the
  // whole unless the depth runs out. Written with a negation, the test also stops at NaN.
  if (!(outline - PointDistance(curve.start, curve.end) > tolerance) || depth == kDeepestCurveSplit) return outline;
  GOCubic first, second;
  curve.SplitCubic(first, second);
  return MeasureCubic(first, tolerance / 2, depth + 1) + MeasureCubic(second, tolerance / 2, depth + 1);
}

}  // namespace

GRect GOBoxOf(const GPoint& a, const GPoint& b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

bool GOBoxesMeet(const GRect& a, const GRect& b) {
  // Touching counts, so the flat box of a horizontal or vertical line can meet another.
  return a.x0 <= b.x1 && b.x0 <= a.x1 && a.y0 <= b.y1 && b.y0 <= a.y1;
}

bool GOPointsCoincide(const GPoint& a, const GPoint& b) { return GDoubleEqual(a.x, b.x) && GDoubleEqual(a.y, b.y); }

// Curves.

GOCubic GOCubic::FromSegment(const GPoint& current, const GPathIterator& segment) {
  const GPoint* points = segment.GetPoints();
  if (segment.GetOpcode() == GPathOpcode::kCurveToV) return {current, current, points[0], points[1]};
  if (segment.GetOpcode() == GPathOpcode::kCurveToY) return {current, points[0], points[1], points[1]};
  return {current, points[0], points[1], points[2]};
}

GPoint GOCubic::GetPoint(double t) const {
  const auto at = [t](double p0, double p1, double p2, double p3) {
    return (((p3 - p0 + 3 * (p1 - p2)) * t + 3 * (p0 - 2 * p1 + p2)) * t + 3 * (p1 - p0)) * t + p0;
  };
  return {at(start.x, control1.x, control2.x, end.x), at(start.y, control1.y, control2.y, end.y)};
}

std::int32_t GOCubic::CurveSegmentCount(double tolerance) const {
  const auto bend = [](double p0, double p1, double p2, double p3) {
    return std::max(std::fabs(p0 - 2 * p1 + p2), std::fabs(p1 - 2 * p2 + p3));
  };
  const double bends = bend(start.x, control1.x, control2.x, end.x) + bend(start.y, control1.y, control2.y, end.y);
  // Adding 1 before the cast rounds up: bends of 12 at a tolerance of 0.25 give sqrt(36) + 1 = 7
  // chords. Summing the bends of x and y errs towards more chords.
  const double count = std::sqrt(0.75 * bends / tolerance) + 1;
  // NaN fails the comparison and gives 2; the cap comes before the cast, which could not take an
  // infinite count.
  return count >= 2 ? static_cast<std::int32_t>(std::min(count, kMostChords)) : 2;
}

GPoint GOCubic::GetStartDirection() const {
  // A control point on the start gives no direction, as in a V curve, so the next point that
  // differs is taken. If all coincide, the result is the zero vector.
  for (const GPoint& next : {control1, control2, end}) {
    if (!GOPointsCoincide(start, next)) return {next.x - start.x, next.y - start.y};
  }
  return {};
}

GPoint GOCubic::GetEndDirection() const {
  for (const GPoint& previous : {control2, control1, start}) {
    if (!GOPointsCoincide(end, previous)) return {end.x - previous.x, end.y - previous.y};
  }
  return {};
}

void GOCubic::FlattenCubic(std::int32_t count, std::vector<GPoint>& out) const {
  // The start is left to the caller: a count of 4 writes the points at 0.25, 0.5 and 0.75, then
  // the end, which is taken as it is to keep rounding out of the joint.
  for (std::int32_t i = 1; i < count; ++i) out.push_back(GetPoint(static_cast<double>(i) / count));
  out.push_back(end);
}

void GOCubic::SplitCubic(GOCubic& first, GOCubic& second) const {
  // De Casteljau's construction at t = 0.5: x values of 0, 4, 8, 12 become 0, 2, 4, 6 and 6, 8,
  // 10, 12.
  const GPoint left = MidPoint(start, control1), middle = MidPoint(control1, control2), right = MidPoint(control2, end);
  const GPoint before = MidPoint(left, middle), after = MidPoint(middle, right), half = MidPoint(before, after);
  first = {start, left, before, half};
  second = {half, after, right, end};
}

double GOCubic::CubicLength(double tolerance) const { return MeasureCubic(*this, tolerance, 0); }

// Figures.

bool GOPathFlattener::NextFigure(GOEdgeList& edges) {
  // A pending segment was read by the last call but belongs to this figure; calling Next() would
  // lose it.
  while (pending_ || segment_.Next()) {
    edges.Clear();
    ReadFigure(edges);
    if (!edges.IsEmpty() && (!hasArea_ || GOBoxesMeet(box_, area_))) return true;
  }
  return false;
}

void GOPathFlattener::ReadFigure(GOEdgeList& edges) {
  const auto startsFigure = [&] {
    return segment_.GetOpcode() == GPathOpcode::kMoveTo || segment_.GetOpcode() == GPathOpcode::kRectangle;
  };
  // After a close, segments without a move go on from the point where the closed figure began.
  if (startsFigure() || !hasCurrent_) current_ = segment_.GetPoints()[0];
  hasCurrent_ = true;
  pending_ = false;
  const GPoint start = current_;
  box_ = GOBoxOf(start, start);
  bool lonePoint = false;
  do {
    switch (segment_.GetOpcode()) {
      case GPathOpcode::kMoveTo:
        // Holds until the figure gets some length, so that a move closed at once yields a dot
        // instead of nothing.
        lonePoint = true;
        break;
      case GPathOpcode::kRectangle:
        AddRectangle(edges);
        return;
      case GPathOpcode::kLineTo:
        if (const GPoint& end = segment_.GetPoints()[0]; GOPointsCoincide(current_, end)) {
          AddDot(end, edges);
        } else {
          AddLine(end, edges);
          lonePoint = false;
        }
        break;
      case GPathOpcode::kClosePath:
        if (lonePoint) AddDot(current_, edges);
        // The closing line gets no edge of its own; this mark on the first edge stands for it.
        if (!edges.IsEmpty()) edges[0].closed = true;
        current_ = start;
        return;
      case GPathOpcode::kNone:
        break;
      default:
        AddCurve(edges);
        lonePoint = false;
    }
    if (!segment_.Next()) return;
  } while (!startsFigure());
  pending_ = true;
}

bool GOPathFlattener::Cover(const GRect& box) {
  // Distant parts count as well: a figure that surrounds the area without an edge near it must
  // still be returned.
  box_ = UniteBoxes(box_, box);
  return !hasArea_ || GOBoxesMeet(box, area_);
}

void GOPathFlattener::AddDot(const GPoint& end, GOEdgeList& edges) {
  // A dot outside the area can go, whereas a distant line is kept because it still bounds the
  // figure.
  if (!hasArea_ || area_.Contains(end)) edges.Append({current_, end, {}, {}});
  current_ = end;
}

void GOPathFlattener::AddLine(const GPoint& end, GOEdgeList& edges) {
  edges.Append({current_, end, {}, {}, Cover(GOBoxOf(current_, end)) ? GOEdge::kLine : GOEdge::kFarLine});
  current_ = end;
}

void GOPathFlattener::AddRectangle(GOEdgeList& edges) {
  GPoint corners[4];
  segment_.GetRectPoints(corners);
  const GOEdge::Kind kind = Cover(GOBoxOf(corners[0], corners[2])) ? GOEdge::kLine : GOEdge::kFarLine;
  // The fourth side gets no edge, like the closing line of other figures. The current point stays
  // at the first corner.
  for (int side = 0; side < 3; ++side) edges.Append({corners[side], corners[side + 1], {}, {}, kind, true});
}

void GOPathFlattener::AddCurve(GOEdgeList& edges) {
  const GOCubic curve = GOCubic::FromSegment(current_, segment_);
  // A cubic lies within the hull of its four points, so their box covers it without any
  // flattening.
  const bool near = Cover(UniteBoxes(GOBoxOf(curve.start, curve.control1), GOBoxOf(curve.control2, curve.end)));
  if (hasArea_ && near) {
    chordEnds_.clear();
    curve.FlattenCubic(curve.CurveSegmentCount(tolerance_), chordEnds_);
    for (const GPoint& end : chordEnds_) {
      // Set on every chord but the first, which tells the joints inside a curve from real corners.
      edges.Append({current_, end, {}, {}}).continuesCurve = &end != &chordEnds_.front();
      // Chords only approximate the directions at the curve's two ends, so the exact ones go with
      // the first and last chord.
      if (&end == &chordEnds_.front()) edges.GetLast().departure = curve.GetStartDirection();
      current_ = end;
    }
    edges.GetLast().arrival = curve.GetEndDirection();
  } else {
    edges.Append({curve.start, curve.end, curve.control1, curve.control2, GOEdge::kCurve});
    current_ = curve.end;
  }
}
