/*
 * Reduces a path of straight lines to its corners and judges whether the sides follow the axes.
 * ReadPoints gathers the points and refuses what is not a single figure, then KeepCorners removes
 * a repeated start and points in the middle of sides. An empty result stands for refusal, while
 * figures with fewer than four corners come back as they are.
 */
#include "PDFObjectActions/support/GOVFigureCorners.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOPathFlattener.h"

namespace {

constexpr std::size_t kMostCorners = 4;

bool LiesBetween(const GPoint& point, const GPoint& before, const GPoint& after) {
  constexpr double kSineTolerance = 0.001;
  // The dot product must be positive, so that the line goes on and does not turn back; the cross
  // product over both lengths is the sine of the turn. From (0,0) by (5,0) to (10,0) they are 25
  // and 0, so the point is superfluous. On to (5,5) instead, the dot product is 0 and the corner
  // stays.
  const GPoint in{point.x - before.x, point.y - before.y}, out{after.x - point.x, after.y - point.y};
  return in.x * out.x + in.y * out.y > 0 &&
         std::fabs(in.x * out.y - in.y * out.x) <= kSineTolerance * std::hypot(in.x, in.y) * std::hypot(out.x, out.y);
}

// Appends the points that are no repetition; false for what is more than one figure, has curves or too many points.
bool ReadPoints(const GPathData& segments, std::vector<GPoint>& points) {
  constexpr std::size_t kMostPoints = 2 * kMostCorners + 1;  // with one in the middle of each side
  for (GPathIterator segment(segments); segment.Next();) {
    const GPathOpcode opcode = segment.GetOpcode();
    if (opcode == GPathOpcode::kClosePath) continue;
    if (opcode == GPathOpcode::kMoveTo || opcode == GPathOpcode::kRectangle) {
      // A move after a single point just replaces it. After two points it would begin a second
      // figure.
      if (points.size() > 1) return false;
      points.clear();
    } else if (opcode != GPathOpcode::kLineTo || points.empty() || points.size() == kMostPoints) {
      // Curves, a line without a start and any line after the ninth point end here. Nine are four
      // corners, four middles and the return to the start.
      return false;
    }
    if (opcode == GPathOpcode::kRectangle) {
      points.resize(kMostCorners);
      GPoint corners[kMostCorners];
      segment.GetRectPoints(corners);
      std::ranges::copy(corners, points.begin());
    } else if (points.empty() || !GOPointsCoincide(segment.GetEndPoint(), points.back())) {
      points.push_back(segment.GetEndPoint());
    }
  }
  return true;
}

std::vector<GPoint> KeepCorners(std::vector<GPoint> points) {
  if (points.size() == kMostCorners) return points;  // a rectangle without height has two of them twice
  if (points.size() > 1 && GOPointsCoincide(points.front(), points.back())) points.pop_back();
  // Going backwards, an erased point does not shift those still to be tested, and the modulo joins
  // both ends. A figure (5,0), (10,0), (10,8), (0,8), (0,0) loses (5,0) at last, which lies
  // between (0,0) and (10,0).
  for (std::size_t i = points.size(); i-- > 0 && points.size() > kMostCorners;) {
    const std::size_t count = points.size();
    if (LiesBetween(points[i], points[(i + count - 1) % count], points[(i + 1) % count]))
      points.erase(points.begin() + static_cast<std::ptrdiff_t>(i));
  }
  if (points.size() > kMostCorners) points.clear();
  return points;
}

}  // namespace

std::vector<GPoint> GOVGetCorners(const GPathData& figure) {
  std::vector<GPoint> points;
  return ReadPoints(figure, points) ? KeepCorners(std::move(points)) : std::vector<GPoint>();
}

std::vector<GPoint> GOVGetCorners(const GOPathBase& path) {
  constexpr std::int32_t kWithMove = 2;
  std::vector<GPoint> points;
  bool isFigure = path.GetSubPathCount() <= kWithMove;
  // All pieces add to the same points, and once one is refused the flag keeps later ones from
  // being read.
  if (isFigure)
    path.ForEachSegments([&](const GPathData& segments) { isFigure = isFigure && ReadPoints(segments, points); });
  return isFigure ? KeepCorners(std::move(points)) : std::vector<GPoint>();
}

bool GOVHasUprightSides(std::vector<GPoint> corners, const GMatrix& matrix) {
  constexpr double kSlope = 0.0001;
  for (GPoint& corner : corners) corner.Transform(matrix);
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const GPoint &from = corners[i], &to = corners[(i + 1) % corners.size()];
    const double width = std::fabs(to.x - from.x), height = std::fabs(to.y - from.y);
    // A side 1000 wide may climb by 0.1. A side without length passes, and so does an empty list,
    // which callers must rule out themselves.
    if (std::min(width, height) > kSlope * std::max(width, height)) return false;
  }
  return true;
}
