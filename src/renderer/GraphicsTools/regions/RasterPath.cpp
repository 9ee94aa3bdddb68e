/*
 * Builds a path as a flat list of segments and turns it into polylines. The building calls share
 * `start_`, which a move sets and a close writes into the list, so the last entry's point is where
 * drawing goes on. Flatten() walks the list and hands curves to AppendCurve(), which adds points
 * to the polyline in hand.
 */
#include "renderer/GraphicsTools/regions/RasterPath.h"

#include <algorithm>
#include <cmath>

namespace GraphicsTools {
namespace {

constexpr double kLargestFlattenedWhole = 1 << 12;
constexpr int kDeepestApproach = 48;

// A huge curve is halved until its pieces are small or miss the window.
void AppendCurve(const BezierCurve& curve, double tolerance, const GRect& window, const GMatrix& metric,
                 std::vector<GPoint>& points, int depth = 0) {
  const GRect box = BezierBounds(curve);
  const bool meets = box.x1 >= window.x0 && box.x0 <= window.x1 && box.y1 >= window.y0 && box.y0 <= window.y1;
  // A piece outside the window becomes one straight side to its end, so the line stays connected.
  // The same happens at the depth limit, which bounds the recursion.
  if (!meets || depth == kDeepestApproach) return points.push_back(curve[3]);
  if (std::max(box.GetWidth(), box.GetHeight()) <= kLargestFlattenedWhole)
    return FlattenCurve(curve, tolerance, points, metric);
  const auto halves = BezierSplit(curve);
  AppendCurve(halves.first, tolerance, window, metric, points, depth + 1);
  AppendCurve(halves.second, tolerance, window, metric, points, depth + 1);
}

// Whether a side from a to b and the opposite one from d to c begin and end in the same pixels.
bool EndsAgree(double a, double b, double c, double d) {
  // A rising side from a = 2.3 to b = 5.6 covers pixels 2 to 5. An opposite one from d = 2.9 to c
  // = 5.1 agrees; with d = 3.1 it begins in pixel 3 and does not.
  if (b <= a) return std::floor(b) == std::floor(c) && std::ceil(a) == std::ceil(d);
  return std::floor(a) == std::floor(d) && std::ceil(b) == std::ceil(c);
}

}  // namespace

void RasterPath::Moveto(const GPoint& point) {
  if (!segments_.empty() && segments_.back().type == kMove) segments_.pop_back();
  segments_.push_back({kMove, start_ = point});
}

// Adds three entries at once: Flatten() meets the first and takes the next two unchecked.
void RasterPath::Curveto(const GPoint& first, const GPoint& second, const GPoint& end) {
  segments_.insert(segments_.end(), {{kCurve, first}, {kCurve, second}, {kCurve, end}});
}

void RasterPath::Closepath() {
  if (!segments_.empty() && segments_.back().type != kClose) segments_.push_back({kClose, start_});
}

void RasterPath::AddPolygon(std::span<const GPoint> points) {
  if (points.empty()) return;
  Moveto(points[0]);
  for (const GPoint& point : points.subspan(1)) Lineto(point);
  Closepath();
}

GRect RasterPath::GetBox() const {
  if (segments_.empty()) return {};
  const GPoint first = segments_[0].point;
  GRect box = {first.x, first.y, first.x, first.y};
  // A move at the end draws nothing and is left out, though a path of one move still gives the box
  // of its point.
  for (const Segment& segment : std::span(segments_).first(segments_.size() - (segments_.back().type == kMove))) {
    const GPoint& p = segment.point;
    box = {std::min(box.x0, p.x), std::min(box.y0, p.y), std::max(box.x1, p.x), std::max(box.y1, p.y)};
  }
  return box;
}

void RasterPath::Transform(const GMatrix& matrix) {
  for (Segment& segment : segments_) segment.point = Map(matrix, segment.point);
  // A later Closepath() writes this point, so it has to follow the rest.
  start_ = Map(matrix, start_);
}

bool RasterPath::IsPixelRectangle() const {
  std::span<const Segment> s = segments_;
  if (!s.empty() && s.back().type == kClose) s = s.first(s.size() - 1);
  if (s.size() == 5 && s[4].type == kLine && s[4].point == s[0].point) s = s.first(4);
  if (s.size() != 4 || s[0].type != kMove || s[1].type != kLine || s[2].type != kLine || s[3].type != kLine)
    return false;
  GPoint p[] = {s[0].point, s[1].point, s[2].point, s[3].point};
  if (std::abs(p[1].x - p[0].x) > std::abs(p[1].y - p[0].y)) {
    for (GPoint& point : p) std::swap(point.x, point.y);
  }
  return EndsAgree(p[0].y, p[1].y, p[2].y, p[3].y) && EndsAgree(p[1].x, p[2].x, p[3].x, p[0].x);
}

std::vector<Polyline> RasterPath::Flatten(double tolerance, const GRect& window, const GMatrix& metric) const {
  std::vector<Polyline> lines;
  GPoint current;
  bool isOpen = false;
  for (std::size_t i = 0; i < segments_.size(); current = segments_[i++].point) {
    const Segment& segment = segments_[i];
    if (segment.type == kMove) {
      isOpen = false;
      continue;
    }
    // The first thing drawn begins a polyline, not the move. After a close, `current` is the start
    // of the closed sub-path, and drawing goes on from there in a new polyline.
    if (!isOpen) lines.push_back({{current}, {false}, false});
    Polyline& line = lines.back();
    isOpen = segment.type != kClose;
    line.isClosed = !isOpen;
    if (segment.type == kLine) line.points.push_back(segment.point);
    if (segment.type == kCurve) {
      AppendCurve({current, segment.point, segments_[i + 1].point, segments_[i + 2].point}, tolerance, window, metric,
                  line.points);
      i += 2;
    }
    // New points count as smooth but for the last: a curve that adds four gives true, true, true,
    // false.
    line.isSmooth.resize(line.points.size(), true);
    line.isSmooth.back() = false;
  }
  return lines;
}

}  // namespace GraphicsTools
