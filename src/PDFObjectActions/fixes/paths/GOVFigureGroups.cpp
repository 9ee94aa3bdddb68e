/*
 * Sorts the sub-paths of a path into groups that belong together when painted. Each one is
 * flattened into straight sides, with detours to the tips of miters. In filled paths, figures are
 * then joined with those that begin inside them, and after that come figures whose sides the pen
 * brings into contact. A union-find over the sub-path numbers holds the groups, with the lowest
 * number as root. Both joining stages draw on one work budget and stop once it falls below zero.
 */
#include "PDFObjectActions/fixes/paths/GOVFigureGroups.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathFlattener.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"

namespace {

struct Side {
  GPoint start, end;
  GRect box;
  std::int32_t figure;
};

// Projects the point onto the line, clamps the foot to its ends and compares squared distances.
// For a line from (0, 0) to (10, 0) and the point (13, 4), the foot is (10, 0) and the distance 5.
// A line without length uses its start, so nothing is divided by zero.
bool IsNear(const Side& line, const GPoint& point, double reach) {
  const double x = line.end.x - line.start.x, y = line.end.y - line.start.y, length = x * x + y * y;
  const double along = (point.x - line.start.x) * x + (point.y - line.start.y) * y;
  const double at = length > 0 ? std::clamp(along / length, 0.0, 1.0) : 0;
  const double awayX = line.start.x + at * x - point.x, awayY = line.start.y + at * y - point.y;
  return awayX * awayX + awayY * awayY <= reach * reach;
}

// Segments that do not cross are closest at an end of one of them, so four end tests and a
// crossing test suffice.
bool AreNear(const Side& a, const Side& b, double reach) {
  return IsNear(a, b.start, reach) || IsNear(a, b.end, reach) || IsNear(b, a.start, reach) || IsNear(b, a.end, reach) ||
         (GOBoxesMeet(a.box, b.box) && GOPathGeometry::SegmentsCross(a.start, a.end, b.start, b.end));
}

// How far the middle of a pen of this radius would go to draw the miter of a corner; the corner itself where that
// hardly sticks out.
GPoint GetTip(const GPoint& last, const GPoint& corner, const GPoint& next, double radius, double limit) {
  const double before = std::hypot(corner.x - last.x, corner.y - last.y),
               after = std::hypot(next.x - corner.x, next.y - corner.y);
  const double x = (corner.x - last.x) / before - (next.x - corner.x) / after,
               y = (corner.y - last.y) / before - (next.y - corner.y) / after;
  // `length` is how far the miter sticks out, in radii. At a right angle `bend` is 0.707 and
  // `length` 1.414, so radius 1 puts the tip 0.414 past the corner.
  const double bend = std::hypot(x, y) / 2, length = 1 / std::sqrt(std::max(1 - bend * bend, 1e-9));
  // A straight run has `bend` 0 and `length` 1 and leaves here, before the division by `bend`. So
  // do joins other than miters, whose limit stays 0.
  if (!(length > 1.1 && length <= limit)) return corner;
  const double reach = radius * (length - 1) / (2 * bend);
  return {corner.x + x * reach, corner.y + y * reach};
}

class Grouping {
 public:
  Grouping(const GOPath& path, double noise, std::int64_t& work)
      : noise_(noise), work_(work), first_(path.GetSubPathCount()) {
    const GOLineState& line = *path.GetPaint();
    // The corner of a square cap is farther from the line's end than half the width: width 2 gives
    // 1.414.
    if (line.IsStroked())
      radius_ = std::fabs(line.GetLineWidth()) / 2 * (line.GetLineCap() == kGOSquareCap ? std::numbers::sqrt2 : 1);
    if (line.GetLineJoin() == kGOMiterJoin) miterLimit_ = line.GetMiterLimit();
    std::iota(first_.begin(), first_.end(), 0);
    for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) AddFigure(path.GetSubPathAt(i).GetSegmentData(), i);
    if (path.IsFilled()) JoinInner();
    std::vector<const Side*> sides;
    // These pointers lead into sides_, which must not grow from here on.
    for (const Side& side : sides_) sides.push_back(&side);
    JoinNear(std::move(sides));
  }

  std::vector<std::int32_t> GetGroups() {
    // Joining may have stopped halfway, so zeros put all sub-paths into the group of the first.
    if (work_ < 0) return std::vector<std::int32_t>(first_.size());
    for (std::size_t i = 0; i < first_.size(); ++i) first_[i] = FindFirst(static_cast<std::int32_t>(i));
    return std::move(first_);
  }

 private:
  struct Figure {
    GRect box;
    std::size_t begin, end;  // of its sides
    std::int32_t number;
  };

  std::int32_t FindFirst(std::int32_t i) {
    while (first_[i] != i) i = first_[i] = first_[first_[i]];
    return i;
  }
  // The lower root wins, so a root is the first sub-path of its group: joining 3 with 1, then 1
  // with 0, gives 0 for all three.
  void Join(std::int32_t a, std::int32_t b) {
    a = FindFirst(a), b = FindFirst(b);
    first_[std::max(a, b)] = std::min(a, b);
  }

  // As an area, with chords for curves. The outline goes to the tips of miters and back.
  void AddFigure(const GPathData& segments, std::int32_t number) {
    const GRect box = GOSegmentBounds(segments, GMatrix());
    const std::size_t begin = sides_.size();
    GOPathFlattener figures(segments, box, noise_ / 2);
    for (GOEdgeList edges; figures.NextFigure(edges);) {
      std::vector<GPoint> corners{edges[0].start};
      for (const GOEdge& edge : edges) {
        // Dropping repeated points keeps GetTip from dividing by a zero length.
        if (edge.end != corners.back()) corners.push_back(edge.end);
      }
      if (corners.size() > 1 && corners.back() == corners[0]) corners.pop_back();
      const auto add = [&](const GPoint& a, const GPoint& b) { sides_.push_back({a, b, GOBoxOf(a, b), number}); };
      for (std::size_t i = 0; i < corners.size(); ++i) {
        const GPoint &corner = corners[i], &next = corners[(i + 1) % corners.size()];
        add(corner, next);
        if (radius_ == 0 || corners.size() < 3) continue;
        const GPoint tip = GetTip(corner, next, corners[(i + 2) % corners.size()], radius_, miterLimit_);
        // Going there and back, the two sides cancel out in the turns that Holds counts.
        if (tip != next) add(next, tip), add(tip, next);
      }
    }
    if (sides_.size() > begin) {
      figures_.push_back({box, begin, sides_.size(), number});
    } else {
      Join(number, number > 0 ? number - 1 : 1);  // a point that paints nothing
    }
  }

  bool Holds(const Figure& figure, const GPoint& point) {
    if (!figure.box.Contains(point)) return false;
    work_ -= static_cast<std::int64_t>(figure.end - figure.begin);
    int turns = 0;
    for (std::size_t i = figure.begin; i < figure.end; ++i) {
      const GPoint &a = sides_[i].start, &b = sides_[i].end;
      // The half-open test counts a shared corner once and skips level sides, which would divide
      // by zero.
      if ((a.y <= point.y) != (b.y <= point.y) && a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y) < point.x)
        turns += a.y < b.y ? 1 : -1;
    }
    return turns != 0;
  }

  // Joins each figure with those in its area.
  void JoinInner() {
    // Sorted by left edge, the inner loop can stop at the first figure that starts right of the
    // outer one. Only figures_ is reordered, so `begin` and `end` stay valid.
    std::ranges::sort(figures_, {}, [](const Figure& figure) { return figure.box.x0; });
    for (auto outer = figures_.begin(); outer != figures_.end(); ++outer) {
      for (auto inner = outer + 1; inner != figures_.end() && inner->box.x0 <= outer->box.x1; ++inner) {
        if (--work_ < 0) return;
        // One point is enough, because a figure only partly inside has a side that crosses the
        // outline, which JoinNear finds.
        if (Holds(*outer, sides_[inner->begin].start)) Join(outer->number, inner->number);
      }
    }
  }

  // Joins the figures of which sides are near each other. Many sides are looked at in halves that overlap.
  void JoinNear(std::vector<const Side*> sides) {
    // Two pens touch at twice their radius: radius 1 and noise 0.1 give 2.1.
    const double reach = 2 * radius_ + noise_;
    const auto isJoined = [&](const Side* side) { return FindFirst(side->figure) == FindFirst(sides[0]->figure); };
    work_ -= std::ssize(sides);
    if (work_ < 0 || std::ranges::all_of(sides, isJoined)) return;
    for (const bool byHeight : {false, true}) {
      constexpr std::size_t kFew = 16;
      if (sides.size() <= kFew) break;
      const auto getLow = [&](const Side* side) { return byHeight ? side->box.y0 : side->box.x0; };
      const auto getHigh = [&](const Side* side) { return byHeight ? side->box.y1 : side->box.x1; };
      const auto middle = sides.begin() + std::ssize(sides) / 2;
      std::ranges::nth_element(sides, middle, {}, getLow);
      const double cut = getLow(*middle);
      std::vector<const Side*> lower, upper;
      // No near pair is lost between the halves. If a side starts past cut + reach, whatever is
      // near it extends past the cut, so both are in `upper`; if a side ends before the cut, both
      // are in `lower`.
      std::ranges::copy_if(sides, std::back_inserter(lower), [&](auto* side) { return getLow(side) <= cut + reach; });
      std::ranges::copy_if(sides, std::back_inserter(upper), [&](auto* side) { return getHigh(side) >= cut; });
      // Where a half hardly shrinks, the other axis is tried, and then all pairs are compared. Of
      // 40 sides, a half may keep 30.
      if (std::max(lower.size(), upper.size()) > sides.size() / 4 * 3) continue;
      JoinNear(std::move(lower));
      return JoinNear(std::move(upper));
    }
    for (auto a = sides.begin(); a != sides.end(); ++a) {
      for (auto b = a + 1; b != sides.end(); ++b) {
        if (--work_ < 0) return;
        if (FindFirst((*a)->figure) != FindFirst((*b)->figure) && AreNear(**a, **b, reach))
          Join((*a)->figure, (*b)->figure);
      }
    }
  }

  double noise_;
  std::int64_t& work_;
  double radius_ = 0, miterLimit_ = 0;
  std::vector<std::int32_t> first_;  // of the group, or on the way there
  std::vector<Side> sides_;
  std::vector<Figure> figures_;
};

}  // namespace

std::vector<std::int32_t> GOVGroupFigures(const GOPath& path, double noise, std::int64_t& work) {
  return Grouping(path, noise, work).GetGroups();
}
