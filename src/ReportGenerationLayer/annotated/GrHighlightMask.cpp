#include "ReportGenerationLayer/annotated/GrHighlightMask.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"

namespace {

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
  const GPoint unit = length > 0 ? GPoint{along.x / length, along.y / length} : GPoint{1, 0};
  const auto corner = [&](const GPoint& at, double forward, double left) {
    return GPoint{at.x + margin * (forward * unit.x - left * unit.y),
                  at.y + margin * (forward * unit.y + left * unit.x)};
  };
  return {true, {corner(start, -1, -1), corner(end, 1, -1), corner(end, 1, 1), corner(start, -1, 1)}};
}

// Finds the quads whose boxes meet that of another.
class QuadGrid {
 public:
  explicit QuadGrid(const std::vector<GRect>& boxes) : boxes_(boxes) {
    for (const GRect& box : boxes) bounds_.AddRect(box);
    side_ = std::clamp(static_cast<std::int32_t>(std::sqrt(boxes.size())), 1, kMostCells);
    cells_.resize(static_cast<std::size_t>(side_ * side_));
    for (std::size_t i = 0; i < boxes.size(); ++i) {
      ForEachCell(boxes[i], [&](std::vector<std::size_t>& cell) { cell.push_back(i); });
    }
  }

  // Each once, but for the quad itself; `use` answers whether to go on.
  template <class Use>
  void ForEachNeighbour(std::size_t quad, Use&& use) {
    const GRect& own = boxes_[quad];
    bool goesOn = true;
    ++visit_;
    visits_.resize(boxes_.size());
    ForEachCell(own, [&](std::vector<std::size_t>& cell) {
      for (std::size_t i = 0; goesOn && i < cell.size(); ++i) {
        const std::size_t other = cell[i];
        const GRect& box = boxes_[other];
        if (other == quad || std::exchange(visits_[other], visit_) == visit_) continue;
        if (box.x0 <= own.x1 && own.x0 <= box.x1 && box.y0 <= own.y1 && own.y0 <= box.y1) goesOn = use(other);
      }
    });
  }

 private:
  static constexpr std::int32_t kMostCells = 64;
  std::int32_t ToCell(double at, double start, double size) const {
    return size > 0 ? std::clamp(static_cast<std::int32_t>((at - start) / size * side_), 0, side_ - 1) : 0;
  }
  template <class Use>
  void ForEachCell(const GRect& box, Use&& use) {
    const double width = bounds_.GetWidth(), height = bounds_.GetHeight();
    for (std::int32_t y = ToCell(box.y0, bounds_.y0, height); y <= ToCell(box.y1, bounds_.y0, height); ++y) {
      for (std::int32_t x = ToCell(box.x0, bounds_.x0, width); x <= ToCell(box.x1, bounds_.x0, width); ++x)
        use(cells_[static_cast<std::size_t>(y * side_ + x)]);
    }
  }

  const std::vector<GRect>& boxes_;
  GRect bounds_;
  std::int32_t side_ = 1;
  std::vector<std::vector<std::size_t>> cells_;
  std::vector<std::uint32_t> visits_;
  std::uint32_t visit_ = 0;
};

bool LiesIn(const GQuad& inner, const GQuad& outer) {
  return std::all_of(std::begin(inner.corners), std::end(inner.corners),
                     [&](const GPoint& corner) { return outer.ContainsPoint(corner); });
}

void AppendFigure(GOPathBase& path, const GQuad& quad) {
  GOSubPath& figure = path.AppendSubPath(std::make_unique<GOSubPath>());
  figure.MoveTo(quad.corners[0]);
  for (const std::size_t corner : {1, 2, 3}) figure.LineTo(quad.corners[corner]);
  figure.Close();
}

void FillFigures(GOPathBase& path, const GRect& rect, const std::vector<GQuad>& holes) {
  path.AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(rect);
  for (const GQuad& hole : holes) AppendFigure(path, hole);
}

}  // namespace

GQuad GrOutsetQuad(const GQuad& quad, double margin) {
  const std::vector<GPoint> corners = GetDistinctCorners(quad);
  const std::size_t count = corners.size();
  double area = 0;
  for (std::size_t i = 0; i < count; ++i) area += Cross(corners[i], corners[(i + 1) % count]) / 2;
  // Corners on one line are as good as its ends.
  const auto isBefore = [](const GPoint& a, const GPoint& b) { return a.x != b.x ? a.x < b.x : a.y < b.y; };
  const auto [first, last] = std::minmax_element(corners.begin(), corners.end(), isBefore);
  if (count < 3 || std::abs(area) < kSamePoint * Length(*last - *first)) return MakeBar(*first, *last, margin);

  const double outwards = area > 0 ? margin : -margin;
  GQuad result = quad;
  for (std::size_t i = 0; i < std::size(result.corners); ++i) {
    const GPoint& at = corners[i % count];
    const GPoint before = at - corners[(i + count - 1) % count], after = corners[(i + 1) % count] - at;
    const double lengthBefore = Length(before), lengthAfter = Length(after);
    // Where the two moved edges meet.
    const double sine = Cross(before, after) / (lengthBefore * lengthAfter);
    if (std::abs(sine) < kSamePoint) {
      result.corners[i] = {at.x + outwards * after.y / lengthAfter, at.y - outwards * after.x / lengthAfter};
    } else {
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
  QuadGrid grid(boxes);
  std::vector<bool> isHidden(boxes.size());
  const auto at = [&](std::size_t i) -> const GQuad& { return quads[static_cast<std::int32_t>(i)]; };
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    grid.ForEachNeighbour(i, [&](std::size_t other) {
      isHidden[i] = !isHidden[other] && LiesIn(at(i), at(other));
      return !isHidden[i];
    });
  }

  constexpr std::size_t kNone = SIZE_MAX;
  std::vector<std::vector<GQuad>> groups;
  std::vector<std::size_t> groupOf(boxes.size(), kNone);
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (isHidden[i]) continue;
    std::vector<bool> isTaken(groups.size());
    grid.ForEachNeighbour(i, [&](std::size_t other) {
      if (groupOf[other] != kNone) isTaken[groupOf[other]] = true;
      return true;
    });
    groupOf[i] = static_cast<std::size_t>(std::find(isTaken.begin(), isTaken.end(), false) - isTaken.begin());
    if (groupOf[i] == groups.size()) groups.emplace_back();
    groups[groupOf[i]].push_back(at(i));
  }
  return groups;
}

std::unique_ptr<GOPath> GrMakeMaskPath(const GRect& rect, const GTable<GQuad>& quads) {
  const std::vector<std::vector<GQuad>> groups = GrGroupQuads(quads);
  auto path = std::make_unique<GOPath>();
  path->SetFillMode(kGOEvenOdd);
  FillFigures(*path, rect, groups.size() == 1 ? groups.front() : std::vector<GQuad>());
  for (std::size_t i = 0; groups.size() > 1 && i < groups.size(); ++i) {
    const auto clip = GMakeShared<GOClipPath>();
    clip->SetFillRule(kGOEvenOdd);
    FillFigures(*clip, rect, groups[i]);
    path->AddClipping(clip);
  }
  return path;
}
