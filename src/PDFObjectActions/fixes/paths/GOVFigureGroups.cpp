#include "PDFObjectActions/fixes/paths/GOVFigureGroups.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOPathFlattener.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"

namespace {

struct Side {
  GPoint start, end;
};

// The area of a sub-path, closed and with chords for its curves.
struct Figure {
  explicit Figure(const GPathData& segments) : box(GOSegmentBounds(segments, GMatrix())) {
    const double size = std::max(box.x1 - box.x0, box.y1 - box.y0);
    GOPathFlattener figures(segments, box, size / 200);
    for (GOEdgeList edges; figures.NextFigure(edges);) {
      for (const GOEdge& edge : edges) sides.push_back({edge.start, edge.end});
      sides.push_back({sides.back().end, edges[0].start});
    }
  }

  GRect box;
  std::vector<Side> sides;
};

// Which side of a line a point lies on; 0 where it lies on the line, but for rounding.
int GetHand(const Side& line, const GPoint& point) {
  const double x = line.end.x - line.start.x, y = line.end.y - line.start.y;
  const double toX = point.x - line.start.x, toY = point.y - line.start.y;
  const double area = x * toY - y * toX, noise = 1e-6 * (x * x + y * y + toX * toX + toY * toY);
  return area > noise ? 1 : area < -noise ? -1 : 0;
}

bool Cross(const Side& a, const Side& b) {
  return GetHand(a, b.start) * GetHand(a, b.end) < 0 && GetHand(b, a.start) * GetHand(b, a.end) < 0;
}

double GetDistance(const Side& line, const GPoint& point) {
  const double x = line.end.x - line.start.x, y = line.end.y - line.start.y, length = x * x + y * y;
  const double along = (point.x - line.start.x) * x + (point.y - line.start.y) * y;
  const double at = length > 0 ? std::clamp(along / length, 0.0, 1.0) : 0;
  return std::hypot(line.start.x + at * x - point.x, line.start.y + at * y - point.y);
}

// Whether lines of this width touch each other.
bool AreNear(const Side& a, const Side& b, double pen) {
  return pen > 0 && (GetDistance(a, b.start) < pen || GetDistance(a, b.end) < pen || GetDistance(b, a.start) < pen ||
                     GetDistance(b, a.end) < pen);
}

// Whether a level line runs through both at once. Figures that don't cross may still do so: a hole touches the border,
// or ends on it.
bool ShareLine(const Figure& a, const Figure& b, double y, double noise) {
  std::vector<std::pair<double, int>> ends;
  for (const int figure : {0, 1}) {
    for (const auto& [from, to] : (figure == 0 ? a : b).sides) {
      if ((from.y > y) != (to.y > y))
        ends.emplace_back(from.x + (to.x - from.x) * (y - from.y) / (to.y - from.y), figure);
    }
  }
  std::ranges::sort(ends);
  bool isIn[2] = {};
  for (std::size_t i = 0; i < ends.size(); ++i) {
    isIn[ends[i].second] = !isIn[ends[i].second];
    if (isIn[0] && isIn[1] && ends[i + 1].first - ends[i].first > noise) return true;
  }
  return false;
}

bool ShareArea(const Figure& a, const Figure& b, std::int64_t& work) {
  constexpr double kLines[] = {0.47, 0.09, 0.28, 0.69, 0.91};  // in no step that drawings have
  const double low = std::max(a.box.y0, b.box.y0), high = std::min(a.box.y1, b.box.y1);
  const double noise = 1e-5 * std::min(a.box.x1 - a.box.x0, b.box.x1 - b.box.x0);
  work -= static_cast<std::int64_t>(std::size(kLines) * (a.sides.size() + b.sides.size()));
  return std::ranges::any_of(kLines, [&](double at) { return ShareLine(a, b, low + at * (high - low), noise); });
}

double GetLeft(const Side& side) { return std::min(side.start.x, side.end.x); }
double GetRight(const Side& side) { return std::max(side.start.x, side.end.x); }

// Those that meet the box, from left to right.
std::vector<Side> GetNear(const Figure& figure, const GRect& box) {
  std::vector<Side> near;
  std::ranges::copy_if(figure.sides, std::back_inserter(near),
                       [&](const Side& side) { return GOBoxesMeet(GOBoxOf(side.start, side.end), box); });
  std::ranges::sort(near, {}, GetLeft);
  return near;
}

bool Overlap(const Figure& a, const Figure& b, double pen, std::int64_t& work) {
  if (a.sides.empty() || b.sides.empty()) return false;
  if (ShareArea(a, b, work)) return true;
  const std::vector<Side> ours = GetNear(a, GOVBoxTests::Grow(b.box, pen)),
                          theirs = GetNear(b, GOVBoxTests::Grow(a.box, pen));
  work -= static_cast<std::int64_t>(a.sides.size() + b.sides.size());
  double widest = 0;
  for (const Side& side : theirs) widest = std::max(widest, GetRight(side) - GetLeft(side));
  for (const Side& side : ours) {
    const GRect box = GOVBoxTests::Grow(GOBoxOf(side.start, side.end), pen);
    for (auto other = std::ranges::lower_bound(theirs, box.x0 - widest, {}, GetLeft);
         other != theirs.end() && GetLeft(*other) <= box.x1; ++other) {
      if (--work < 0) return true;
      if (GOBoxesMeet(box, GOBoxOf(other->start, other->end)) && (Cross(side, *other) || AreNear(side, *other, pen)))
        return true;
    }
  }
  return false;
}

// Whether a straight line lies in a figure, which would cover it when that is painted later.
bool CoversLine(const Figure& figure, const Figure& line) {
  const auto isOnLine = [&](const Side& side) { return GetHand(line.sides[0], side.end) == 0; };
  if (line.sides.empty() || !std::ranges::all_of(line.sides, isOnLine)) return false;
  const GPoint &start = line.sides[0].start, &end = line.sides[0].end;
  const GPoint middle{(start.x + end.x) / 2, (start.y + end.y) / 2};
  int turns = 0;
  for (const Side& side : figure.sides) {
    const bool isUp = side.start.y <= middle.y;
    if (isUp != (side.end.y <= middle.y) && GetHand(side, middle) == (isUp ? 1 : -1)) turns += isUp ? 1 : -1;
  }
  return turns != 0;
}

}  // namespace

std::vector<std::int32_t> GOVGroupFigures(const GOPathBase& path, double pen) {
  std::vector<Figure> figures;
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) figures.emplace_back(path.GetSubPathAt(i).GetSegmentData());

  std::vector<std::int32_t> first(figures.size()), fromLeft(figures.size());
  std::iota(first.begin(), first.end(), 0);
  std::iota(fromLeft.begin(), fromLeft.end(), 0);
  std::ranges::stable_sort(fromLeft, {}, [&](std::int32_t i) { return figures[i].box.x0; });
  const auto findFirst = [&](std::int32_t i) {
    while (first[i] != i) i = first[i] = first[first[i]];
    return i;
  };
  std::int64_t work = 100'000'000;  // half a second
  for (auto left = fromLeft.begin(); left != fromLeft.end(); ++left) {
    const GRect box = GOVBoxTests::Grow(figures[*left].box, pen > 0 ? pen : -GOVBoxTests::kTouch);
    for (auto right = left + 1; right != fromLeft.end() && figures[*right].box.x0 <= box.x1; ++right) {
      if (--work < 0) return std::vector<std::int32_t>(first.size());
      if (!GOVBoxTests::Meet(box, figures[*right].box)) continue;
      const std::int32_t a = findFirst(*left), b = findFirst(*right);
      if (a == b) continue;
      const auto [earlier, later] = std::minmax(*left, *right);
      if (Overlap(figures[*left], figures[*right], pen, work) || CoversLine(figures[later], figures[earlier]))
        first[std::max(a, b)] = std::min(a, b);
    }
  }
  for (std::size_t i = 0; i < first.size(); ++i) first[i] = findFirst(static_cast<std::int32_t>(i));
  return first;
}
