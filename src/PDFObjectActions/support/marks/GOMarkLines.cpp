/*
 * Turns the paths of a page into upright and lying lines, and boxes of round shapes, that may
 * belong to printer's marks. A path first has to pass on colour; its sub-paths are then brought to
 * page coordinates and sorted by shape into circles, single strokes, bars and corners. Lines go
 * through one last test of length and visibility before they join the result. Copies are merged
 * only when the last path is in, since they may come from different paths.
 */
#include "PDFObjectActions/support/marks/GOMarkLines.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"

namespace {

struct Line {
  GPoint start, end;

  bool IsLying() const { return GOIsSameMeasure(start.y, end.y); }
  bool IsUpright() const { return GOIsSameMeasure(start.x, end.x); }
  double GetLength() const { return std::hypot(end.x - start.x, end.y - start.y); }
};

// A curve whose control points sit on its ends runs straight, so it counts as a line too. An edge
// that truly bends gives nothing, and AddFigure then drops the figure it belongs to.
std::optional<Line> ToLine(const GOEdge& edge, const GMatrix& toPage) {
  const bool isStraight = edge.kind != GOEdge::kCurve ||
                          (GOPointsCoincide(edge.control1, edge.start) && GOPointsCoincide(edge.control2, edge.end));
  if (!isStraight) return {};
  return Line{GPoint(edge.start).Transform(toPage), GPoint(edge.end).Transform(toPage)};
}

class LineFinder {
 public:
  LineFinder(const GOMarkDetectionSettings& colors, const GOMarkLineLimits& limits, GOMarkLines& lines)
      : colors_(colors), limits_(limits), lines_(lines) {}

  void AddPath(const GOCollectedPath& collected) {
    const GOPath& path = *collected.path;
    const GMatrix toPage = path.GetMatrix().Then(collected.matrix);
    const GOColor& color = path.IsStroked() ? path.GetStrokeColor() : path.GetFillColor();
    if (!(path.IsStroked() || path.IsFilled()) || !colors_.IsMarkColor(color)) return;
    const double width = path.GetLineWidth() * GOVPageMatrix(toPage).GetDiagonalScale();
    // Black and the extra colour stay off here, so a dashed stroke passes only in a colour that
    // the two all-ink settings accept, and only if the limits allow dashes.
    const GOMarkDetectionSettings allInks{.cmyk400 = colors_.cmyk400, .separationAll = colors_.separationAll};
    const bool isDashed = path.IsStroked() && !path.GetDashArray().IsEmpty();
    const bool mayBeMark = !isDashed || (limits_.dashed && allInks.IsMarkColor(color));
    // The width limits hold for strokes alone, as the thickness of a bar is tested later. A path
    // that fails here is still searched for circles.
    const bool hasLines = !path.IsStroked() || (mayBeMark && width >= limits_.minWidth && width <= limits_.maxWidth);
    path.ForEachSegments([&](const GPathData& segments) {
      GOPathFlattener figures(segments);
      for (GOEdgeList edges; figures.NextFigure(edges);) {
        if (IsCircle(edges, toPage)) {
          const GRect box = GetBox(edges, toPage);
          if (collected.ShowsAt({(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2})) lines_.circles.push_back(box);
        } else if (hasLines) {
          AddFigure(edges, toPage, {collected, path.IsStroked(), path.IsFilled(), isDashed, color});
        }
      }
    });
  }

 private:
  struct Paint {
    const GOCollectedPath& path;
    bool stroked, filled, dashed;
    const GOColor& color;
  };

  // Only the ends of edges count, not the bulge of curves, which suits circles whose arcs meet at
  // their outermost points. It needs at least one edge, which the count in IsCircle ensures.
  static GRect GetBox(const GOEdgeList& edges, const GMatrix& toPage) {
    GPoint point = GPoint(edges[0].start).Transform(toPage);
    GRect box{point.x, point.y, point.x, point.y};
    for (const GOEdge& edge : edges) {
      point = GPoint(edge.end).Transform(toPage);
      box = {std::min(box.x0, point.x), std::min(box.y0, point.y), std::max(box.x1, point.x),
             std::max(box.y1, point.y)};
    }
    return box;
  }

  // Four curves or more that run round, each about as far from the centre in its middle as at its end.
  static bool IsCircle(const GOEdgeList& edges, const GMatrix& toPage) {
    constexpr std::int32_t kFewest = 4;
    constexpr double kOff = 1;
    if (edges.GetCount() < kFewest || !GOPointsCoincide(edges[0].start, edges.GetLast().end)) return false;
    const GRect box = GetBox(edges, toPage);
    const GPoint centre{(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2};
    const double radius = (box.GetWidth() + box.GetHeight()) / 4;
    return std::ranges::all_of(edges, [&](const GOEdge& edge) {
      if (edge.kind != GOEdge::kCurve) return false;
      // The point halfway along a cubic curve. An arc from (10, 0) to (0, 10) with control points
      // (10, 5.5) and (5.5, 10) has it at about (7.06, 7.06), which is 9.99 from the centre and so
      // fits a radius of 10.
      GPoint middle{(edge.start.x + 3 * (edge.control1.x + edge.control2.x) + edge.end.x) / 8,
                    (edge.start.y + 3 * (edge.control1.y + edge.control2.y) + edge.end.y) / 8};
      GPoint end = edge.end;
      return std::ranges::all_of(std::initializer_list<GPoint>{middle.Transform(toPage), end.Transform(toPage)},
                                 [&](const GPoint& point) {
                                   const double distance = std::hypot(point.x - centre.x, point.y - centre.y);
                                   return std::fabs(distance - radius) <= kOff;
                                 });
    });
  }

  void AddFigure(const GOEdgeList& edges, const GMatrix& toPage, const Paint& paint) {
    constexpr std::int32_t kSidesOfBar = 3, kSidesOfCorner = 6;
    const std::int32_t count = edges.GetCount();
    if (count > kSidesOfCorner) return;
    std::vector<Line> sides;
    GRect drawn;
    for (const GOEdge& edge : edges) {
      const std::optional<Line> side = ToLine(edge, toPage);
      if (!side || !(side->IsLying() || side->IsUpright())) return;
      const GRect box = GOBoxOf(side->start, side->end);
      drawn = sides.empty() ? box
                            : GRect{std::min(drawn.x0, box.x0), std::min(drawn.y0, box.y0), std::max(drawn.x1, box.x1),
                                    std::max(drawn.y1, box.y1)};
      sides.push_back(*side);
    }
    if (paint.stroked && count == 1) Add(sides[0], paint, drawn);
    if (paint.stroked && count == 2 && limits_.corners) AddCorner(sides[0], sides[1], paint, drawn);
    if (!paint.stroked && count == kSidesOfBar) AddBar(drawn, paint);
    if (!paint.stroked && count == kSidesOfCorner && limits_.corners) AddFilledCorner(sides, paint, drawn);
  }

  bool IsBarWidth(double width) const { return width >= limits_.minBar && width < limits_.maxBar; }

  // Reduces a bar to the line down its middle, along the longer way. A box from x 10 to 10.5 and y
  // 0 to 20 becomes an upright at x 10.25 from 0 to 20. A square counts as upright.
  void AddBar(const GRect& bar, const Paint& paint) {
    const GPoint centre{(bar.x0 + bar.x1) / 2, (bar.y0 + bar.y1) / 2};
    if (bar.GetWidth() <= bar.GetHeight()) {
      if (IsBarWidth(bar.GetWidth())) Add({{centre.x, bar.y0}, {centre.x, bar.y1}}, paint, bar);
    } else if (IsBarWidth(bar.GetHeight())) {
      Add({{bar.x0, centre.y}, {bar.x1, centre.y}}, paint, bar);
    }
  }

  // An L: its two longest sides lie on the outer edges of its legs.
  void AddFilledCorner(const std::vector<Line>& sides, const Paint& paint, const GRect& drawn) {
    const Line *lying = nullptr, *upright = nullptr;
    double height = drawn.GetHeight(), width = drawn.GetWidth();
    // The shortest lying side is the thickness of the upright leg, and the other way round. In an
    // L of 20 by 20 with legs 0.5 thick, the lying sides are 20, 19.5 and 0.5: width ends as 0.5,
    // and the side of 20 is kept as the outer edge.
    for (const Line& side : sides) {
      const Line*& longest = side.IsLying() ? lying : upright;
      double& leg = side.IsLying() ? width : height;
      leg = std::min(leg, side.GetLength());
      if (!longest || side.GetLength() > longest->GetLength()) longest = &side;
    }
    if (lying && upright && IsBarWidth(width) && IsBarWidth(height)) AddCorner(*lying, *upright, paint, drawn);
  }

  void AddCorner(const Line& a, const Line& b, const Paint& paint, const GRect& drawn) {
    // Both lengths are tested before either line is added, so that a leg of the wrong length
    // doesn't leave the other behind as a lone line.
    if (a.IsLying() == b.IsLying() || !IsLength(a.GetLength()) || !IsLength(b.GetLength())) return;
    Add(a, paint, drawn);
    Add(b, paint, drawn);
  }

  bool IsLength(double length) const { return length >= limits_.minLength && length <= limits_.maxLength; }

  // Placed pages often bring marks of their own, which the frame around them hides.
  void Add(const Line& line, const Paint& paint, const GRect& drawn) {
    const GPoint middle{(line.start.x + line.end.x) / 2, (line.start.y + line.end.y) / 2};
    if (!IsLength(line.GetLength()) || !paint.path.ShowsAt(middle)) return;
    const auto [low, high] =
        line.IsLying() ? std::minmax({line.start.x, line.end.x}) : std::minmax({line.start.y, line.end.y});
    (line.IsLying() ? lines_.lying : lines_.upright)
        .push_back({line.IsLying() ? line.start.y : line.start.x, low, high, paint.stroked, paint.filled, paint.color,
                    drawn, paint.dashed});
  }

  const GOMarkDetectionSettings& colors_;
  const GOMarkLineLimits& limits_;
  GOMarkLines& lines_;
};

// The caller has already matched the row and the start, so only the end and the paint are left to
// compare.
bool IsCopy(const GOMarkLine& a, const GOMarkLine& b) {
  return GOIsSameMeasure(a.to, b.to) && a.stroked == b.stroked && a.filled == b.filled && a.dashed == b.dashed &&
         a.color.Equals(b.color);
}

void MergeCopies(std::vector<GOMarkLine>& lines) {
  std::ranges::stable_sort(lines, {}, &GOMarkLine::at);
  std::vector<GOMarkLine> single;
  // A row is a chain whose neighbours are within the tolerance, so places 5, 5.04 and 5.08 make
  // one row although its ends are 0.08 apart. Inside a row the lines then go by their start.
  for (auto row = lines.begin(); row != lines.end();) {
    auto end = std::next(row);
    while (end != lines.end() && GOIsSameMeasure(std::prev(end)->at, end->at)) ++end;
    std::ranges::stable_sort(row, end, {}, &GOMarkLine::from);
    const auto first = static_cast<std::ptrdiff_t>(single.size());
    for (; row != end; ++row) {
      // Kept lines with about the same start are the last ones of the row, but may differ in
      // length or paint, so the search walks back over them until it meets a copy. That copy keeps
      // its coordinates, and only its drawn box grows.
      auto known = single.end();
      while (known != single.begin() + first && GOIsSameMeasure(std::prev(known)->from, row->from) &&
             !IsCopy(*std::prev(known), *row))
        --known;
      if (known == single.begin() + first || !GOIsSameMeasure(std::prev(known)->from, row->from)) {
        single.push_back(*row);
      } else {
        GOVBounds::Unite(std::prev(known)->drawn, row->drawn);
      }
    }
  }
  lines = std::move(single);
}

}  // namespace

GOMarkLines GOFindMarkLines(const GTable<GOCollectedPath>& paths, const GOMarkDetectionSettings& colors,
                            const GOMarkLineLimits& limits) {
  GOMarkLines lines;
  LineFinder finder(colors, limits, lines);
  for (const GOCollectedPath& path : paths) finder.AddPath(path);
  MergeCopies(lines.lying);
  MergeCopies(lines.upright);
  return lines;
}
