/*
 * Turns polygons into regions of pixels, row by row. AddPolygon stores the sides as fixed-point
 * edges from top to bottom, with direction 1 for sides that run downwards or level and -1 for the
 * others. Scan walks down the rows and leaves two choices to its callers: what an edge crosses in
 * a row, and how crossings become spans. AddDropoutPixels works on a finished region instead, by
 * columns. Polygons have to be added before a scan, which leaves the edges as they are.
 */
#include "renderer/GraphicsTools/regions/EdgeTable.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace GraphicsTools {
namespace {

constexpr int kFixedBits = 12;
constexpr std::int64_t kPixel = 1 << kFixedBits, kHalfPixel = kPixel / 2;

std::int64_t ToFixed(double v) { return std::llround(v * kPixel); }
// The shift rounds down below zero too. 1.5 pixels are 6144 units and give 1 here, 2 from
// CeilPixel and 1 from CentrePixel, as the centre of pixel 1 is at 1.5.
std::int32_t FloorPixel(std::int64_t v) { return static_cast<std::int32_t>(v >> kFixedBits); }
std::int32_t CeilPixel(std::int64_t v) { return FloorPixel(v + kPixel - 1); }
// The first pixel whose centre is not before it.
std::int32_t CentrePixel(std::int64_t v) { return FloorPixel(v + kHalfPixel - 1); }

std::int64_t Interpolate(std::int64_t at, std::int64_t from, std::int64_t to, std::int64_t first, std::int64_t last) {
  return first + std::llround(static_cast<double>(at - from) / static_cast<double>(to - from) *
                              static_cast<double>(last - first));
}

}  // namespace

std::int64_t EdgeTable::Edge::XAt(std::int64_t y) const {
  // Both ends are handled first, so a level edge does not reach the division by its height.
  return y <= yTop ? xTop : y >= yBottom ? xBottom : Interpolate(y, yTop, yBottom, xTop, xBottom);
}
std::int64_t EdgeTable::Edge::YAt(std::int64_t x) const { return Interpolate(x, xTop, xBottom, yTop, yBottom); }

EdgeTable::EdgeTable(std::int32_t firstRow, std::int32_t endRow) : firstRow_(firstRow), endRow_(endRow) {}

void EdgeTable::AddPolygon(std::span<const GPoint> points) {
  const auto isWithin = [](const GPoint& p) {
    return std::abs(p.x) <= kCoordinateLimit + 1 && std::abs(p.y) <= kCoordinateLimit + 1;
  };
  // Declared out here because points may refer to it in the loop below.
  std::vector<GPoint> clipped;
  if (!std::ranges::all_of(points, isWithin)) {
    clipped.assign(points.begin(), points.end());
    constexpr HalfPlane kSides[] = {
        {1, 0, kCoordinateLimit}, {-1, 0, kCoordinateLimit}, {0, 1, kCoordinateLimit}, {0, -1, kCoordinateLimit}};
    for (const HalfPlane& side : kSides) clipped = ClipPolygon(clipped, side);
    // Corners that are no number can come through the clipping; such a polygon is left out whole.
    if (!std::ranges::all_of(clipped, isWithin)) return;
    points = clipped;
  }
  for (std::size_t i = 0; i < points.size(); ++i) {
    const GPoint &p = points[i], &q = points[(i + 1) % points.size()];
    const Edge edge = p.y <= q.y ? Edge{ToFixed(p.x), ToFixed(p.y), ToFixed(q.x), ToFixed(q.y), 1}
                                 : Edge{ToFixed(q.x), ToFixed(q.y), ToFixed(p.x), ToFixed(p.y), -1};
    // A level side on the border of two rows is in neither.
    if (std::max(FloorPixel(edge.yTop), firstRow_) < std::min(CeilPixel(edge.yBottom), endRow_)) edges_.push_back(edge);
  }
}

// `cross` tells what an edge is in the row that begins at a height; `emit` makes spans of a row's sorted crossings.
template <class Cross, class Emit>
Ress EdgeTable::Scan(Cross cross, Emit emit) const {
  std::vector<const Edge*> waiting, active;
  for (const Edge& edge : edges_) waiting.push_back(&edge);
  // Lowest first, so that the next edge to start is at the back and can be popped.
  std::ranges::sort(waiting, std::greater(), &Edge::yTop);
  std::vector<Crossing> crossings;
  RessBuilder builder;
  for (std::int32_t row = firstRow_; !waiting.empty() || !active.empty(); ++row) {
    if (active.empty()) row = std::max(row, FloorPixel(waiting.back()->yTop));
    if (row >= endRow_) break;
    for (; !waiting.empty() && FloorPixel(waiting.back()->yTop) <= row; waiting.pop_back())
      active.push_back(waiting.back());
    crossings.clear();
    for (const Edge* edge : active) {
      if (const std::optional<Crossing> crossing = cross(*edge, row * kPixel)) crossings.push_back(*crossing);
    }
    std::ranges::sort(crossings, {}, &Crossing::x0);
    emit(crossings, builder);
    builder.EndBand(row, row + 1);
    // An edge that ends exactly on the row's lower border is done: one that ends at 3.0 is dropped
    // after row 2.
    std::erase_if(active, [&](const Edge* edge) { return CeilPixel(edge->yBottom) <= row + 1; });
  }
  return builder.Finish();
}

Ress EdgeTable::ScanTouchEdges(bool evenOdd) const {
  const auto cross = [](const Edge& edge, std::int64_t top) -> std::optional<Crossing> {
    // The inside is that at the row's lower border; an edge that ends above it only widens a span.
    const std::int32_t direction = edge.yBottom >= top + kPixel ? edge.direction : 0;
    const bool isInOneRow = FloorPixel(edge.yTop) + 1 == CeilPixel(edge.yBottom);
    // Steep edges take the pixel at the row's centre line; flatter ones take the run of pixels
    // whose centres they pass. From 1.2 to 4.7 within a row that is pixels 1 to 4.
    if (!isInOneRow && std::abs(edge.xBottom - edge.xTop) <= edge.yBottom - edge.yTop) {
      const std::int64_t x = edge.XAt(top + kHalfPixel);
      return Crossing{FloorPixel(x), CeilPixel(x), direction};
    }
    const std::int64_t a = edge.XAt(top), b = isInOneRow ? edge.xBottom : edge.XAt(top + kPixel);
    return Crossing{CentrePixel(std::min(a, b)), CentrePixel(std::max(a, b)), direction};
  };
  return Scan(cross, [evenOdd](const std::vector<Crossing>& crossings, RessBuilder& builder) {
    std::int32_t winding = 0;
    for (std::size_t i = 0; i < crossings.size();) {
      const std::int32_t start = crossings[i].x0;
      std::int32_t end = start + 1;
      // Goes on while the inside is open or the next crossing begins no later than the end, so
      // touching runs become one span. Crossings 2 to 3 and 6 to 7 of opposite direction give
      // pixels 2 to 6.
      do {
        end = std::max(end, crossings[i].x1);
        winding += crossings[i++].direction;
        if (evenOdd) winding &= 1;
      } while (i < crossings.size() && (winding != 0 || crossings[i].x0 <= end));
      builder.AddSpan(start, end);
    }
  });
}

Ress EdgeTable::ScanCentreEdges(bool atLeastOne) const {
  const auto cross = [](const Edge& edge, std::int64_t top) -> std::optional<Crossing> {
    const std::int64_t y = top + kHalfPixel;
    // The lower end is left out, so a corner on the centre line where one edge follows another
    // downwards counts once, and level edges do not count.
    if (y < edge.yTop || y >= edge.yBottom) return std::nullopt;
    return Crossing{CentrePixel(edge.XAt(y)), 0, edge.direction};
  };
  return Scan(cross, [atLeastOne](const std::vector<Crossing>& crossings, RessBuilder& builder) {
    std::int32_t winding = 0, start = 0;
    for (const Crossing& crossing : crossings) {
      if (winding == 0) start = crossing.x0;
      winding += crossing.direction;
      // Crossings at 2.6 and 3.2 both round to column 3; atLeastOne then makes that one pixel
      // instead of none.
      if (winding == 0) builder.AddSpan(start, crossing.x0 + (atLeastOne && crossing.x0 == start));
    }
  });
}

Ress EdgeTable::AddDropoutPixels(const Ress& region) const {
  if (region.IsEmpty()) return region;
  struct Side {
    std::int32_t column;
    std::int64_t y;
    bool runsRight;
  };
  std::vector<Side> sides;
  for (const Edge& edge : edges_) {
    if (3 * std::abs(edge.xBottom - edge.xTop) < edge.yBottom - edge.yTop) continue;
    const std::int32_t end = CentrePixel(std::max(edge.xTop, edge.xBottom));
    for (std::int32_t column = CentrePixel(std::min(edge.xTop, edge.xBottom)); column < end; ++column) {
      sides.push_back(
          {column, edge.YAt(column * kPixel + kHalfPixel), (edge.xBottom > edge.xTop) == (edge.direction > 0)});
    }
  }
  std::ranges::sort(sides, {}, [](const Side& side) { return std::pair(side.column, side.y); });
  Ress result = region;
  std::int32_t winding = 0;
  for (std::size_t i = 0; i + 1 < sides.size(); ++i) {
    const Side &upper = sides[i], &lower = sides[i + 1];
    // The winding counts the sides down a column and starts again at the next.
    winding = upper.column != lower.column ? 0 : winding + (upper.runsRight ? 1 : -1);
    if (winding == 0 || upper.runsRight == lower.runsRight || lower.y - upper.y > kPixel) continue;
    const std::int32_t x = lower.column, row = FloorPixel((upper.y + lower.y) / 2);
    if (result.Contains(x, FloorPixel(lower.y)) || result.Contains(x, FloorPixel(lower.y) - 1)) continue;
    result = result.Unite(Ress({x, row, x + 1, row + 1}));
  }
  return result;
}

}  // namespace GraphicsTools
