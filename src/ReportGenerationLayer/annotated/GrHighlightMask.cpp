/*
 * Makes the path that dims a page except for a set of quads. Overlapping holes are the difficulty:
 * under the even-odd rule an area covered by two holes would be filled again. The quads are
 * therefore sorted into groups whose members do not meet, and each group becomes a clipping of its
 * own. When there are too many quads or groups, they are drawn onto a grid of small cells instead,
 * and the outlines of their union are cut out of one path.
 */
#include "ReportGenerationLayer/annotated/GrHighlightMask.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"

namespace {

// Serves as a distance between points and also as the sine below which two edges count as
// parallel.
constexpr double kSamePoint = 1.6e-5;

GPoint operator-(const GPoint& a, const GPoint& b) { return {a.x - b.x, a.y - b.y}; }
double Cross(const GPoint& a, const GPoint& b) { return a.x * b.y - a.y * b.x; }
double Length(const GPoint& a) { return std::hypot(a.x, a.y); }

std::vector<GPoint> GetDistinctCorners(const GQuad& quad) {
  std::vector<GPoint> points;
  for (const GPoint& corner : quad.corners) {
    const auto isSame = [&](const GPoint& known) { return Length(known - corner) < kSamePoint; };
    if (std::none_of(points.begin(), points.end(), isSame)) points.push_back(corner);
  }
  return points;
}

// Around a line, or a point, and beyond its ends.
GQuad MakeBar(const GPoint& start, const GPoint& end, double margin) {
  const GPoint along = end - start;
  const double length = Length(along);
  // A single point has no direction, so it gets a horizontal one and ends up as a square with
  // sides of twice the margin. A line from 0, 0 to 10, 0 with margin 5 gives a bar from -5, -5 to
  // 15, 5.
  const GPoint unit = length > 0 ? GPoint{along.x / length, along.y / length} : GPoint{1, 0};
  const auto corner = [&](const GPoint& at, double forward, double left) {
    return GPoint{at.x + margin * (forward * unit.x - left * unit.y),
                  at.y + margin * (forward * unit.y + left * unit.x)};
  };
  return {true, {corner(start, -1, -1), corner(end, 1, -1), corner(end, 1, 1), corner(start, -1, 1)}};
}

bool LiesIn(const GQuad& inner, const GQuad& outer) {
  // Looking at the corners is enough as long as the outer quad is convex.
  return std::all_of(std::begin(inner.corners), std::end(inner.corners),
                     [&](const GPoint& corner) { return outer.ContainsPoint(corner); });
}

template <class Corners>
void AppendFigure(GOPathBase& path, const Corners& corners) {
  GOSubPath& figure = path.AppendSubPath(std::make_unique<GOSubPath>());
  figure.MoveTo(*std::begin(corners));
  for (auto corner = std::begin(corners) + 1; corner != std::end(corners); ++corner) figure.LineTo(*corner);
  figure.Close();
}

void FillFigures(GOPathBase& path, const GRect& rect, const std::vector<GQuad>& holes) {
  // Under the even-odd rule a point in the rectangle and in one hole is crossed twice and stays
  // empty; in two holes it would be filled again. The holes passed in must therefore not overlap.
  path.AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(rect);
  for (const GQuad& hole : holes) AppendFigure(path, hole.corners);
}

// The rows of small cells that quads cover on a page.
class QuadRaster {
 public:
  // A page of 600 by 800 gets cells of 0.5, so 1200 columns and 1600 rows. Once the longer side
  // exceeds 4096 the cells grow, which bounds the grid to 8192 each way.
  QuadRaster(const GTable<GQuad>& quads, const GRect& page)
      : page_(page),
        cell_(std::max(kFinestCell, std::max(page.GetWidth(), page.GetHeight()) / kMostCells)),
        columnCount_(Round(page.GetWidth() / cell_ + 0.5, kMostCells)),
        rowCount_(Round(page.GetHeight() / cell_ + 0.5, kMostCells)) {
    for (const GQuad& quad : quads) {
      const GRect box = quad.GetBounds();
      const Shape shape{&quad, ToCell(box.y0 - page.y0, rowCount_), ToCell(box.y1 - page.y0, rowCount_)};
      // Drops quads beside the page and those so flat that they hold no middle of a row: with
      // cells of 0.5, one from 0.3 to 0.7 lies between the middles 0.25 and 0.75.
      if (shape.firstRow < shape.endRow) shapes_.push_back(shape);
    }
    std::sort(shapes_.begin(), shapes_.end(), [](const Shape& a, const Shape& b) { return a.firstRow < b.firstRow; });
  }

  // Between two rows there are corners where just one of them has an end of a run. They are joined by twos: along the
  // rows, and along the columns.
  std::vector<GrOutline> Trace() const {
    constexpr std::size_t kNone = SIZE_MAX;
    std::vector<GPoint> corners;
    std::vector<std::size_t> joined;  // along the column; along the row it is the neighbour
    // One entry more than there are columns, because a run can end at the right edge of the last
    // one.
    std::vector<std::size_t> waiting(static_cast<std::size_t>(columnCount_) + 1, kNone);
    std::vector<const Shape*> shapes;
    std::vector<std::int32_t> before, ends, changes;
    std::size_t next = 0;
    // The extra row after the last has no shapes, so its changes close the runs that reach the end
    // of the page.
    for (std::int32_t row = 0; row <= rowCount_; ++row) {
      for (; next < shapes_.size() && shapes_[next].firstRow == row; ++next) shapes.push_back(&shapes_[next]);
      std::erase_if(shapes, [&](const Shape* shape) { return shape->endRow <= row; });
      before = std::exchange(ends, FindRunEnds(shapes, row));
      changes.clear();
      // An end that both rows have is a straight edge and needs no corner: 2, 6 followed by 2, 8
      // leaves 6 and 8. Both lists have an even length, and so has the difference; each row thus
      // starts at an even index in corners.
      std::ranges::set_symmetric_difference(before, ends, std::back_inserter(changes));
      for (const std::int32_t column : changes) {
        std::size_t& partner = waiting[static_cast<std::size_t>(column)];
        const std::size_t corner = corners.size();
        corners.push_back({page_.x0 + column * cell_, page_.y0 + row * cell_});
        joined.push_back(partner);
        if (partner != kNone) joined[partner] = corner;
        // The first corner in a column waits for the next one there, which ends the vertical edge
        // and frees the column for another.
        partner = partner == kNone ? corner : kNone;
      }
    }

    std::vector<GrOutline> outlines;
    for (std::size_t first = 0; first < corners.size(); ++first) {
      if (joined[first] == kNone) continue;
      GrOutline& outline = outlines.emplace_back();
      for (std::size_t at = first; joined[at] != kNone;) {
        // Corners are added in pairs, so flipping the lowest bit leads to the other end of the
        // horizontal edge, from 4 to 5 and from 5 to 4.
        const std::size_t neighbour = at ^ 1;
        outline.insert(outline.end(), {corners[at], corners[neighbour]});
        // Clearing both links marks the corners as used, so the walk stops when it is back at its
        // start and no outline is traced twice.
        joined[at] = kNone;
        at = std::exchange(joined[neighbour], kNone);
      }
    }
    return outlines;
  }

 private:
  static constexpr double kFinestCell = 0.5;
  static constexpr std::int32_t kMostCells = 8192;
  struct Shape {
    const GQuad* quad;
    std::int32_t firstRow, endRow;
  };

  static std::int32_t Round(double number, std::int32_t most) {
    // Clamping comes before the cast, since an infinite or huge number can't be converted to an
    // integer.
    return static_cast<std::int32_t>(std::fmax(0, std::fmin(number, most)));
  }
  // The first cell whose middle lies behind that distance.
  std::int32_t ToCell(double distance, std::int32_t most) const {
    // Starts and ends are rounded by the same rule, so quads that share an edge leave neither a
    // gap nor a common cell.
    return Round(std::ceil(distance / cell_ - 0.5), most);
  }

  // Rising, two for each run.
  std::vector<std::int32_t> FindRunEnds(const std::vector<const Shape*>& shapes, std::int32_t row) const {
    // Zero means that nothing begins in the cell, as the end of a run is at least 1.
    std::vector<std::int32_t> reach(static_cast<std::size_t>(columnCount_));  // how far what begins in a cell goes
    const double y = page_.y0 + (row + 0.5) * cell_;
    for (const Shape* shape : shapes) {
      double left = HUGE_VAL, right = -HUGE_VAL;
      for (std::size_t i = 0; i < 4; ++i) {
        const GPoint &a = shape->quad->corners[i], &b = shape->quad->corners[(i + 1) % 4];
        // An edge counts only when its ends lie on different sides of the line. This skips
        // horizontal edges, which would divide by zero below.
        if ((a.y <= y) == (b.y <= y)) continue;
        const double x = a.x + (y - a.y) / (b.y - a.y) * (b.x - a.x);
        left = std::min(left, x), right = std::max(right, x);
      }
      const std::int32_t first = ToCell(left - page_.x0, columnCount_), end = ToCell(right - page_.x0, columnCount_);
      // Also true when no edge was crossed: left then clamps to the column count and right to 0.
      if (first >= end) continue;
      std::int32_t& furthest = reach[static_cast<std::size_t>(first)];
      furthest = std::max(furthest, end);
    }
    std::vector<std::int32_t> ends;
    for (std::int32_t column = 0; column < columnCount_; ++column) {
      const std::int32_t end = reach[static_cast<std::size_t>(column)];
      if (end == 0) continue;
      // Runs that overlap or just touch become one, 2 to 5 and 5 to 9 giving 2 to 9. The ends thus
      // rise strictly, as Trace needs.
      if (ends.empty() || column > ends.back()) {
        ends.insert(ends.end(), {column, end});
      } else {
        ends.back() = std::max(ends.back(), end);
      }
    }
    return ends;
  }

  GRect page_;
  double cell_;
  std::int32_t columnCount_, rowCount_;
  std::vector<Shape> shapes_;
};

}  // namespace

GQuad GrOutsetQuad(const GQuad& quad, double margin) {
  const std::vector<GPoint> corners = GetDistinctCorners(quad);
  const std::size_t count = corners.size();
  double area = 0;
  // The signed area is positive for corners that run counterclockwise, which tells below on which
  // side the outside lies.
  for (std::size_t i = 0; i < count; ++i) area += Cross(corners[i], corners[(i + 1) % count]) / 2;
  // Corners on one line are as good as its ends.
  const auto isBefore = [](const GPoint& a, const GPoint& b) { return a.x != b.x ? a.x < b.x : a.y < b.y; };
  const auto [first, last] = std::minmax_element(corners.begin(), corners.end(), isBefore);
  // Corners that fall together or lie on one line enclose no area to widen, so a bar is put around
  // the two outermost ones.
  if (count < 3 || std::abs(area) < kSamePoint * Length(*last - *first)) return MakeBar(*first, *last, margin);

  const double outwards = area > 0 ? margin : -margin;
  GQuad result = quad;
  for (std::size_t i = 0; i < std::size(result.corners); ++i) {
    // With three distinct corners the fourth of the result repeats the first, which keeps a
    // triangle a triangle.
    const GPoint& at = corners[i % count];
    const GPoint before = at - corners[(i + count - 1) % count], after = corners[(i + 1) % count] - at;
    const double lengthBefore = Length(before), lengthAfter = Length(after);
    // Where the two moved edges meet.
    const double sine = Cross(before, after) / (lengthBefore * lengthAfter);
    // On a straight stretch the moved edges have no single meeting point, and the division would
    // blow up; the corner just moves at a right angle to the edge.
    if (std::abs(sine) < kSamePoint) {
      result.corners[i] = {at.x + outwards * after.y / lengthAfter, at.y - outwards * after.x / lengthAfter};
    } else {
      // For the corner 0, 0 of a counterclockwise square and a margin of 5 the sine is 1 and the
      // directions are 0, -1 and 1, 0, which gives -5, -5.
      const double share = outwards / sine;
      result.corners[i] = {at.x + share * (before.x / lengthBefore - after.x / lengthAfter),
                           at.y + share * (before.y / lengthBefore - after.y / lengthAfter)};
    }
  }
  result.valid = true;
  return result;
}

std::vector<std::vector<GQuad>> GrGroupQuads(const GTable<GQuad>& quads) {
  std::vector<GRect> boxes;
  for (const GQuad& quad : quads) boxes.push_back(quad.GetBounds());
  const auto at = [&](std::size_t i) -> const GQuad& { return quads[static_cast<std::int32_t>(i)]; };
  const auto meet = [&](std::size_t i, std::size_t other) {
    const GRect &a = boxes[i], &b = boxes[other];
    // Compares bounding boxes, touching ones included. This may part quads that do not overlap but
    // never puts overlapping ones together.
    return i != other && a.x0 <= b.x1 && b.x0 <= a.x1 && a.y0 <= b.y1 && b.y0 <= a.y1;
  };
  std::vector<bool> isHidden(boxes.size());
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    for (std::size_t other = 0; other < boxes.size() && !isHidden[i]; ++other) {
      // A hidden quad can't hide another, so of two equal ones the first goes and the second
      // stays.
      isHidden[i] = meet(i, other) && !isHidden[other] && LiesIn(at(i), at(other));
    }
  }

  constexpr std::size_t kNone = SIZE_MAX;
  std::vector<std::vector<GQuad>> groups;
  std::vector<std::size_t> groupOf(boxes.size(), kNone);
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (isHidden[i]) continue;
    std::vector<bool> isTaken(groups.size());
    for (std::size_t other = 0; other < i; ++other) {
      if (groupOf[other] != kNone && meet(i, other)) isTaken[groupOf[other]] = true;
    }
    // Takes the lowest group without a quad that meets this one. If A meets B and B meets C, but A
    // and C are apart, A and C share group 0 and B gets group 1. A position past the last group
    // opens a new one.
    groupOf[i] = static_cast<std::size_t>(std::find(isTaken.begin(), isTaken.end(), false) - isTaken.begin());
    if (groupOf[i] == groups.size()) groups.emplace_back();
    groups[groupOf[i]].push_back(at(i));
  }
  return groups;
}

std::vector<GrOutline> GrUniteQuads(const GTable<GQuad>& quads, const GRect& page) {
  return QuadRaster(quads, page).Trace();
}

std::unique_ptr<GOPath> GrMakeMaskPath(const GRect& rect, const GTable<GQuad>& quads, const GRect& page) {
  // Each pair of quads is looked at, and each group makes a viewer clip the whole page once more.
  constexpr std::int32_t kMostQuads = 500;
  constexpr std::size_t kMostGroups = 16;
  std::vector<std::vector<GQuad>> groups;
  if (quads.GetCount() <= kMostQuads) groups = GrGroupQuads(quads);
  auto path = std::make_unique<GOPath>();
  path->SetFillMode(kGOEvenOdd);
  // A single group can be cut out directly. Otherwise only the rectangle goes in here, and the
  // holes follow below as outlines or clippings.
  FillFigures(*path, rect, groups.size() == 1 ? groups.front() : std::vector<GQuad>());
  if (quads.GetCount() > kMostQuads || groups.size() > kMostGroups) {
    // The outlines follow the cells, so slanted edges become small steps, but no clipping is
    // needed.
    for (const GrOutline& outline : GrUniteQuads(quads, page)) AppendFigure(*path, outline);
    return path;
  }
  for (std::size_t i = 0; groups.size() > 1 && i < groups.size(); ++i) {
    const auto clip = GMakeShared<GOClipPath>();
    clip->SetFillRule(kGOEvenOdd);
    FillFigures(*clip, rect, groups[i]);
    // Clippings intersect: each takes away the holes of its group, and what remains lies in none
    // of them, even where holes of different groups overlap.
    path->AddClipping(clip);
  }
  return path;
}
