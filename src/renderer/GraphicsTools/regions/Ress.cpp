/*
 * Keeps a set of pixels as bands: an entry of `rows_` gives a band's top row and first span, and
 * the next entry ends both. Set operations that find no shortcut run through Combine(), which
 * sweeps both regions from the top down and feeds a RessBuilder, as Compact() and MakeRess() do.
 * The builder joins touching spans and equal bands, so that comparing two regions compares their
 * sets.
 */
#include "renderer/GraphicsTools/regions/Ress.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace GraphicsTools {
namespace {

// Whether the band has a gap that meets the columns a to b - 1 by more than their outer ones.
bool HasGapAt(std::span<const RessSpan> band, std::int32_t a, std::int32_t b) {
  // For columns 10 to 13 (a = 10, b = 14), a gap over columns 9 and 10 meets just the outer one
  // and does not count; one over 9 to 11 does.
  for (std::size_t i = 0; i + 1 < band.size() && band[i].x1 < b - 1; ++i) {
    if (band[i + 1].x0 > a + 1) return true;
  }
  return false;
}

std::int32_t BoundaryOf(std::span<const RessSpan> spans, std::size_t index) {
  return index % 2 ? spans[index / 2].x1 : spans[index / 2].x0;
}

}  // namespace

void RessBuilder::AddSpan(std::int32_t x0, std::int32_t x1) {
  if (x0 >= x1) return;
  if (band_.empty() || x0 > band_.back().x1) return band_.push_back({x0, x1});
  // The new span may end earlier: 2 to 9 followed by 3 to 5 stays 2 to 9.
  band_.back().x1 = std::max(band_.back().x1, x1);
}

// Bands must come from the top down, since the latest y1 becomes the lower bound.
void RessBuilder::EndBand(std::int32_t y0, std::int32_t y1) {
  if (band_.empty()) return;
  std::vector<Ress::Row>& rows = region_.rows_;
  std::vector<RessSpan>& spans = region_.spans_;
  PixelBox& bounds = region_.bounds_;
  if (rows.empty()) bounds = {band_.front().x0, y0, band_.back().x1, y1};
  bounds = {std::min(bounds.x0, band_.front().x0), bounds.y0, std::max(bounds.x1, band_.back().x1), y1};
  const bool follows = !rows.empty() && rows.back().y == y0;
  if (follows && std::ranges::equal(band_, region_.GetBand(rows.size() - 2))) {
    rows.back().y = y1;
  } else {
    // After a band that ended at 5, one from 8 on needs a level of its own; the level at 5 then
    // begins a band without spans.
    if (!follows) rows.push_back({y0, static_cast<std::uint32_t>(spans.size())});
    spans.insert(spans.end(), band_.begin(), band_.end());
    rows.push_back({y1, static_cast<std::uint32_t>(spans.size())});
  }
  band_.clear();
}

Ress RessBuilder::Finish() { return std::move(region_); }

Ress::Ress(const PixelBox& box) {
  if (box.IsEmpty()) return;
  bounds_ = box;
  rows_ = {{box.y0, 0}, {box.y1, 1}};
  spans_ = {{box.x0, box.x1}};
}

std::span<const RessSpan> Ress::GetBand(std::size_t index) const {
  return std::span(spans_).subspan(rows_[index].firstSpan, rows_[index + 1].firstSpan - rows_[index].firstSpan);
}

std::span<const RessSpan> Ress::GetRowSpans(std::int32_t y) const {
  // Within the bounds there is a level at or above y and another below it, so the search stays
  // inside the list.
  if (y < bounds_.y0 || y >= bounds_.y1) return {};
  return GetBand(static_cast<std::size_t>(std::ranges::upper_bound(rows_, y, {}, &Row::y) - rows_.begin() - 1));
}

bool Ress::Contains(std::int32_t x, std::int32_t y) const {
  return std::ranges::any_of(GetRowSpans(y), [x](const RessSpan& span) { return span.x0 <= x && x < span.x1; });
}

std::int64_t Ress::GetArea() const {
  std::int64_t area = 0;
  for (std::size_t i = 0; i + 1 < rows_.size(); ++i) {
    for (const RessSpan& span : GetBand(i))
      area += (std::int64_t{rows_[i + 1].y} - rows_[i].y) * (std::int64_t{span.x1} - span.x0);
  }
  return area;
}

void Ress::Translate(std::int32_t dx, std::int32_t dy) {
  // An empty region keeps its default bounds, or it would no longer equal other empty ones.
  if (IsEmpty()) return;
  bounds_ = {bounds_.x0 + dx, bounds_.y0 + dy, bounds_.x1 + dx, bounds_.y1 + dy};
  for (Row& row : rows_) row.y += dy;
  for (RessSpan& span : spans_) span.x0 += dx, span.x1 += dx;
}

// Makes two passes, the second over the bands that the first has left. Each rebuilds the region
// and bridges a gap from a to b - 1 where `fills` accepts it.
void Ress::Compact() {
  const auto fillGaps = [this](auto fills) {
    RessBuilder builder;
    for (std::size_t i = 0; i + 1 < rows_.size(); ++i) {
      const std::span<const RessSpan> band = GetBand(i);
      for (std::size_t k = 0; k < band.size(); ++k) {
        builder.AddSpan(k > 0 && fills(i, band[k - 1].x1, band[k].x0) ? band[k - 1].x1 : band[k].x0, band[k].x1);
      }
      builder.EndBand(rows_[i].y, rows_[i + 1].y);
    }
    *this = builder.Finish();
  };
  fillGaps([](std::size_t, std::int32_t a, std::int32_t b) { return b - a <= 1; });
  fillGaps([this](std::size_t i, std::int32_t a, std::int32_t b) {
    // Only a band one row high, with a band above and one below, can be a seam. For a hole in
    // columns 10 to 13, both must begin at 11 or before and reach at least column 12.
    if (i == 0 || i + 2 == rows_.size() || rows_[i + 1].y != rows_[i].y + 1) return false;
    // Between two shapes that begin in the same row there is no seam.
    const auto encloses = [&](std::span<const RessSpan> band) {
      return !band.empty() && band.front().x0 <= a + 1 && band.back().x1 >= b - 1 && !HasGapAt(band, a, b);
    };
    return encloses(GetBand(i - 1)) && encloses(GetBand(i + 1));
  });
}

// Cuts the rows at the levels of both regions, so that each has fixed spans within a strip, and
// walks the boundaries from the left. With 2 to 8 here and 5 to 10 there, ends excluded,
// Intersect() gets 5 to 8 and Xor() gets 2 to 5 and 8 to 10. `keeps` must be false for a place in
// neither, as the first stretch has no true beginning.
template <class Keeps>
Ress Ress::Combine(const Ress& other, Keeps keeps) const {
  std::vector<Row> levels;
  std::ranges::merge(rows_, other.rows_, std::back_inserter(levels), {}, &Row::y, &Row::y);
  RessBuilder builder;
  for (std::size_t level = 0; level + 1 < levels.size(); ++level) {
    const std::int32_t y = levels[level].y;
    if (y == levels[level + 1].y) continue;
    const std::span<const RessSpan> a = GetRowSpans(y), b = other.GetRowSpans(y);
    // An odd number of boundaries passed means inside.
    std::size_t i = 0, k = 0;
    for (std::int32_t from = 0; i < 2 * a.size() || k < 2 * b.size();) {
      const bool takesA = k == 2 * b.size() || (i < 2 * a.size() && BoundaryOf(a, i) <= BoundaryOf(b, k));
      const std::int32_t x = takesA ? BoundaryOf(a, i) : BoundaryOf(b, k);
      if (keeps(i % 2 != 0, k % 2 != 0)) builder.AddSpan(from, x);
      from = x;
      ++(takesA ? i : k);
    }
    builder.EndBand(y, levels[level + 1].y);
  }
  return builder.Finish();
}

Ress Ress::Intersect(const Ress& other) const {
  const PixelBox &a = bounds_, &b = other.bounds_;
  const PixelBox common = {std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
  if (common.IsEmpty() || (IsRectangle() && other.IsRectangle())) return Ress(common);
  if (other.IsRectangle() && common == a) return *this;
  return Combine(other, [](bool here, bool there) { return here && there; });
}

Ress Ress::Unite(const Ress& other) const {
  return Combine(other, [](bool here, bool there) { return here || there; });
}

Ress Ress::Subtract(const Ress& other, bool skipRowsAboveOther) const {
  const Ress rest = Combine(other, [](bool here, bool there) { return here && !there; });
  // An unchanged rest means that the two do not meet, and no rows are dropped. Otherwise, if the
  // other region begins in row 4, the rows above 4 go.
  if (!skipRowsAboveOther || rest == *this) return rest;
  return rest.Intersect(Ress({bounds_.x0, other.bounds_.y0, bounds_.x1, bounds_.y1}));
}

Ress Ress::Xor(const Ress& other) const {
  return Combine(other, [](bool here, bool there) { return here != there; });
}

Ress MakeRess(std::int32_t firstRow, std::vector<std::vector<RessSpan>>& rows) {
  RessBuilder builder;
  std::int32_t y = firstRow;
  for (std::vector<RessSpan>& row : rows) {
    // Sorts the caller's rows in place. AddSpan() compares with the last span alone, so it needs
    // the order.
    std::ranges::sort(row, {}, &RessSpan::x0);
    for (const RessSpan& span : row) builder.AddSpan(span.x0, span.x1);
    builder.EndBand(y, y + 1);
    ++y;
  }
  return builder.Finish();
}

Ress MakeTouchRect(const GRect& box) {
  // At the precision of the scan converter.
  const auto snap = [](double v) { return std::round(v * 4096) / 4096; };
  // A right side at 7.00001 rounds to 7 and does not reach into column 7.
  return Ress({FloorToInt(snap(box.x0)), FloorToInt(snap(box.y0)), CeilToInt(snap(box.x1)), CeilToInt(snap(box.y1))});
}

Ress MakeCentreRect(const GRect& box) {
  // From 2.5 to 5.5 gives columns 2 to 4: a centre on the left or upper side is in, one on the
  // right or lower side is out, so boxes side by side share no pixel.
  return Ress({CeilToInt(box.x0 - 0.5), CeilToInt(box.y0 - 0.5), CeilToInt(box.x1 - 0.5), CeilToInt(box.y1 - 0.5)});
}

}  // namespace GraphicsTools
