/*
 * Turns polygons into coverage of pixels, counted in 256ths. Points pass through a matrix, edges
 * are cut to the clip box and go to the library as subpixels, and the sweep sums the resulting
 * cells from left to right into spans of the output. A fill must set the clip box, then add its
 * edges, then sweep, since the sweep closes the last polygon and reads what has gathered since the
 * box was set. Quadrilaterals that come out upright skip all this and are worked out from their
 * sides alone.
 */
#include "renderer/coverage/GprRasterizer.h"

#include <agg2/agg_rasterizer_scanline_aa.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "renderer/GprBudget.h"
#include "renderer/GprException.h"
#include "renderer/coverage/GprOutline.h"
#include "renderer/coverage/GprScanlines.h"

namespace {

// Edges go in and areas come back in the library's own subpixels, so both scales must agree.
static_assert(int{agg::poly_subpixel_scale} == kGprSubpixels);
// With the block limit below, this allows 4096 * 4096 = 16777216 cells.
constexpr unsigned kCellsInBlock = 4096;
constexpr unsigned kMostCellBlocks = 4096;
// The library draws an edge twice that is twice as wide as this.
constexpr double kWidestEdge = 8192;

GPoint ToDevice(const GPoint& p, const GMatrix& m) {
  return {m.a * p.x + m.c * p.y + m.e, m.b * p.x + m.d * p.y + m.f};
}

// Far outside every image, and small enough for differences to be finite.
double Saturate(double value) {
  constexpr double kLimit = 1e15;
  // NaN fails the comparison and becomes -1e15, so that the steps after this see a finite number.
  return value > -kLimit ? std::min(value, kLimit) : -kLimit;
}

// Callers cut values to the clip first, since a number beyond the range of an int has no defined
// conversion.
std::int32_t ToSubpixels(double value) { return agg::iround(value * kGprSubpixels); }

// The area is doubled, so a full pixel is 2 * 256 * 256 = 131072. Adding 256 and shifting by 9
// rounds that to 256, which is capped at 255; half a pixel gives 128. The sign tells which way the
// outline runs and is dropped.
std::uint8_t CoverOfArea(std::int64_t area, GprFillRule rule) {
  std::int64_t cover = (std::abs(area) + kGprSubpixels) >> (kGprSubpixelShift + 1);
  if (rule == GprFillRule::kEvenOdd) {
    // The cover repeats after two windings: a winding of 2 gives 512 and folds to 0, one of 3
    // gives 768 and folds to 256.
    cover &= 2 * kGprSubpixels - 1;
    cover = std::min(cover, 2 * kGprSubpixels - cover);
  }
  return static_cast<std::uint8_t>(std::min<std::int64_t>(cover, kGprFullCover));
}

// Points that all lie beyond one side of the clip give two equal sides, and so an empty box. There
// must be at least one point.
GIntRect SubpixelBoundsOf(std::span<const GPoint> points, const GIntRect& clip) {
  const auto cut = [](double value, std::int32_t low, std::int32_t high) {
    return ToSubpixels(std::clamp<double>(Saturate(value), low, high));
  };
  const auto [left, right] =
      std::minmax_element(points.begin(), points.end(), [](auto& a, auto& b) { return a.x < b.x; });
  const auto [top, bottom] =
      std::minmax_element(points.begin(), points.end(), [](auto& a, auto& b) { return a.y < b.y; });
  return {cut(left->x, clip.x0, clip.x1), cut(top->y, clip.y0, clip.y1), cut(right->x, clip.x0, clip.x1),
          cut(bottom->y, clip.y0, clip.y1)};
}

void FillQuadrilateral(std::span<const GPoint> corners, const GMatrix& matrix, GprFillRule rule, const GIntRect& clip,
                       GprRasterizer& rasterizer, GprScanlines& out) {
  std::array<GPoint, 4> p;
  for (std::size_t i = 0; i < p.size(); ++i) p[i] = ToDevice(corners[i], matrix);
  // A quarter turn that went through sine and cosine is not exact.
  const auto same = [](double a, double b) { return std::abs(a - b) < 1e-6; };
  // The first line holds when the outline starts along a horizontal side, the second when it
  // starts along a vertical one. NaN corners fail both and take the general way.
  if ((same(p[0].x, p[3].x) && same(p[0].y, p[1].y) && same(p[1].x, p[2].x) && same(p[2].y, p[3].y)) ||
      (same(p[0].y, p[3].y) && same(p[0].x, p[1].x) && same(p[1].y, p[2].y) && same(p[2].x, p[3].x))) {
    return GprSubpixelRectToScanlines(SubpixelBoundsOf(p, clip), out);
  }
  rasterizer.SetClipBox(clip);
  rasterizer.AddPolygon(p, GMatrix());
  rasterizer.Sweep(rule, out);
  // Must follow the sweep, which clears the output and these bounds with it.
  out.SetSubpixelBounds(SubpixelBoundsOf(p, clip));
}

}  // namespace

struct GprRasterizer::Cells : agg::rasterizer_cells_aa<agg::cell_aa> {
  Cells() : rasterizer_cells_aa(kMostCellBlocks) {}
};

GprRasterizer::GprRasterizer(GprBudget& budget) : budget_(budget), cells_(std::make_unique<Cells>()) {}
// Stands here because the unique_ptr needs the complete Cells to delete it.
GprRasterizer::~GprRasterizer() = default;

void GprRasterizer::SetClipBox(const GIntRect& box) {
  cells_->reset();
  clip_ = box;
  box_ = box.ToRect();
  // With both points equal, the next move finds no open polygon to close.
  start_ = current_ = {box_.x0, box_.y0};
}

void GprRasterizer::MoveTo(const GPoint& point) {
  if (current_ != start_) LineTo(start_);
  start_ = current_ = point;
}

// An edge wholly above or below the box changes no row inside it and is dropped. One wholly to the
// left still counts, as it changes the winding of all to its right.
void GprRasterizer::LineTo(const GPoint& point) {
  if (IsInside(current_) && IsInside(point)) {
    AddEdge(current_, point);
  } else if (!(current_.y <= box_.y0 && point.y <= box_.y0) && !(current_.y >= box_.y1 && point.y >= box_.y1)) {
    AddClippedEdge({Saturate(current_.x), Saturate(current_.y)}, {Saturate(point.x), Saturate(point.y)});
  }
  current_ = point;
}

// What lies above or below the box is dropped; what lies beside it runs along its side, so that the winding holds.
void GprRasterizer::AddClippedEdge(GPoint from, GPoint to) {
  // Both cuts are measured from the uncut start, since the loop may move `from` before it comes to
  // `to`. From (0, -10) to (20, 10), with the box starting at y = 0, the start becomes (10, 0).
  const GPoint origin = from;
  const double dx = to.x - from.x, dy = to.y - from.y;
  if (dy == 0) return;
  for (GPoint* end : {&from, &to}) {
    const double y = std::clamp(end->y, box_.y0, box_.y1);
    if (y != end->y) *end = {origin.x + (y - origin.y) / dy * dx, y};
  }
  if (from.y == to.y) return;
  const auto [top, bottom] = std::minmax(from.y, to.y);
  GPoint at{std::clamp(from.x, box_.x0, box_.x1), from.y};
  // The sides come in the order in which the edge meets them. In a box from 0 to 100, the edge
  // from (-50, 0) to (50, 100) becomes (0, 0) to (0, 50) along the left side, then (0, 50) to (50,
  // 100).
  for (const double side : {from.x < to.x ? box_.x0 : box_.x1, from.x < to.x ? box_.x1 : box_.x0}) {
    if ((from.x < side) == (to.x < side)) continue;
    const GPoint crossing{side, std::clamp(from.y + (side - from.x) / (to.x - from.x) * (to.y - from.y), top, bottom)};
    AddEdge(at, crossing);
    at = crossing;
  }
  AddEdge(at, {std::clamp(to.x, box_.x0, box_.x1), to.y});
}

void GprRasterizer::AddEdge(const GPoint& from, const GPoint& to) {
  if (std::abs(to.x - from.x) > kWidestEdge) {
    const GPoint middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
    AddEdge(from, middle);
    return AddEdge(middle, to);
  }
  cells_->line(ToSubpixels(from.x), ToSubpixels(from.y), ToSubpixels(to.x), ToSubpixels(to.y));
  // From here on the library would drop cells without a word.
  if (cells_->total_cells() >= kMostCellBlocks * kCellsInBlock - 1) throw GprSimpleException(GprCode::kTooComplex);
}

// Needs at least one point. The budget is charged before any edge is added.
void GprRasterizer::AddPolygon(std::span<const GPoint> points, const GMatrix& matrix) {
  budget_.Spend(GprBudget::kVertex * std::ssize(points));
  MoveTo(ToDevice(points[0], matrix));
  for (const GPoint& point : points.subspan(1)) LineTo(ToDevice(point, matrix));
}

// Open figures are filled like closed ones; their flag is not read.
void GprRasterizer::AddOutline(const GprOutline& outline, const GMatrix& matrix) {
  for (const GprOutline::Figure& figure : outline.GetFigures()) AddPolygon(outline.GetPoints(figure), matrix);
}

void GprRasterizer::Sweep(GprFillRule rule, GprScanlines& out) {
  MoveTo(start_);
  cells_->sort_cells();
  out.Clear();
  if (cells_->total_cells() == 0) return;
  budget_.Spend(GprBudget::kVertex * cells_->total_cells());
  constexpr std::int64_t kAreaOfCover = 2 * kGprSubpixels;
  for (std::int32_t y = cells_->min_y(); y <= cells_->max_y(); ++y) {
    const agg::cell_aa* const* cell = cells_->scanline_cells(y);
    const agg::cell_aa* const* const end = cell + cells_->scanline_num_cells(y);
    for (std::int64_t winding = 0; cell != end;) {
      std::int32_t x = (*cell)->x;
      std::int64_t area = 0;
      // Several edges may pass through one pixel, so their cells are summed first. The winding is
      // the height crossed so far, 256 for a whole row. An edge down the whole pixel, a quarter
      // from its left side, has an area of 32768; 256 * 512 - 32768 = 98304 gives a cover of 192.
      for (; cell != end && (*cell)->x == x; ++cell) area += (*cell)->area, winding += (*cell)->cover;
      // Edges along the left side of a pixel have no area, so that pixel joins the run that
      // follows.
      if (area != 0) {
        if (const std::uint8_t cover = CoverOfArea(winding * kAreaOfCover - area, rule)) out.AddCell(x, cover);
        ++x;
      }
      // Up to the next cell the winding stays the same, so one run fills the gap. Closed polygons
      // bring it back to zero by the last cell.
      if (cell == end || (*cell)->x <= x) continue;
      if (const std::uint8_t cover = CoverOfArea(winding * kAreaOfCover, rule)) out.AddSpan(x, (*cell)->x - x, cover);
    }
    out.EndRow(y);
  }
}

void GprFillOutline(const GprOutline& outline, const GMatrix& matrix, GprFillRule rule, const GIntRect& clip,
                    GprRasterizer& rasterizer, GprScanlines& out) {
  const std::span<const GPoint> points = outline.GetPoints();
  if (outline.GetFigures().size() == 1 && (points.size() == 4 || (points.size() == 5 && points[4] == points[0]))) {
    return FillQuadrilateral(points, matrix, rule, clip, rasterizer, out);
  }
  rasterizer.SetClipBox(clip);
  rasterizer.AddOutline(outline, matrix);
  rasterizer.Sweep(rule, out);
}

void GprRectToScanlines(const GRect& rect, const GMatrix& matrix, const GIntRect& clip, GprRasterizer& rasterizer,
                        GprScanlines& out) {
  const GPoint corners[] = {{rect.x0, rect.y0}, {rect.x1, rect.y0}, {rect.x1, rect.y1}, {rect.x0, rect.y1}};
  FillQuadrilateral(corners, matrix, GprFillRule::kNonZero, clip, rasterizer, out);
}
