/*
 * Builds, combines and resamples coverage regions, which are rows of spans whose bytes lie in one
 * array. The set operations walk both operands from the top and from the left, with one cursor for
 * each, and append the pieces to the output in that same order. Besides its spans a region carries
 * what is known of its shape: a fully covered rectangle and its sides in subpixels. Clearing drops
 * these facts, so they are set after the spans; intersections use them to work from exact sides
 * instead of rounded bytes.
 */
#include "renderer/coverage/GprScanlines.h"

#include <algorithm>
#include <limits>

namespace {

constexpr std::uint32_t kFullCoverSquared = kGprFullCover * kGprFullCover;

enum class SetOperation { kIntersect, kSubtract, kUnite };

template <SetOperation kOperation>
std::uint8_t CombineCovers(std::uint32_t a, std::uint32_t b) {
  constexpr std::uint32_t kSlack = 3;  // rounded coordinates
  // Covers of the same edge may differ by rounding and still count once: 128 and 130 give 128,
  // where the product would give 65.
  if (kOperation == SetOperation::kIntersect && std::max(a, b) - std::min(a, b) <= kSlack) return std::min(a, b);
  const std::uint32_t product = kOperation == SetOperation::kIntersect ? a * b
                                : kOperation == SetOperation::kSubtract
                                    ? a * (kGprFullCover - b)
                                    : kFullCoverSquared - (kGprFullCover - a) * (kGprFullCover - b);
  // The shift divides by 256 and not by 255, so full times full would come out as 65025 >> 8 = 254
  // and is caught here. Half united with half gives 48896 >> 8 = 191.
  return product == kFullCoverSquared ? kGprFullCover : static_cast<std::uint8_t>(product >> 8);
}

// Walks the spans of a row piece by piece.
class RowCursor {
 public:
  // Where a finished cursor stands: to the right of all spans, so that CombineRows goes on with
  // the other one.
  static constexpr std::int32_t kNowhere = std::numeric_limits<std::int32_t>::max();

  // A null row stands for one that the region does not have; the cursor is then done at once.
  RowCursor(const GprScanlines& region, const GprScanlineRow* row) : region_(region) {
    if (row) spans_ = region.GetSpans(*row);
    x_ = spans_.empty() ? kNowhere : spans_.front().x;
  }

  bool IsDone() const { return spans_.empty(); }
  std::int32_t GetStart() const { return x_; }
  std::int32_t GetEnd() const { return spans_.front().GetEnd(); }
  bool IsSolid() const { return spans_.front().IsSolid(); }
  bool IsFull() const { return IsSolid() && *GetCovers() == kGprFullCover; }
  const std::uint8_t* GetCovers() const {
    return region_.GetCovers(spans_.front()) + (IsSolid() ? 0 : x_ - spans_.front().x);
  }

  void CopyTo(std::int32_t end, GprScanlines& out) const {
    IsSolid() ? out.AddSpan(x_, end - x_, *GetCovers()) : out.AddCells(x_, end - x_, GetCovers());
  }
  // To a place in the current span, or its end.
  void Advance(std::int32_t x) {
    if (x < GetEnd()) return static_cast<void>(x_ = x);
    spans_ = spans_.subspan(1);
    x_ = spans_.empty() ? kNowhere : spans_.front().x;
  }
  // A binary search, which relies on spans sorted from the left. The place may lie inside a span
  // or in the gap before one, hence the larger of the two.
  void SkipTo(std::int32_t x) {
    const auto isBefore = [x](const GprScanlineSpan& span) { return span.GetEnd() <= x; };
    spans_ = {std::partition_point(spans_.begin(), spans_.end(), isBefore), spans_.end()};
    x_ = spans_.empty() ? kNowhere : std::max(x, spans_.front().x);
  }

 private:
  const GprScanlines& region_;
  std::span<const GprScanlineSpan> spans_;
  std::int32_t x_;
};

// Both cursors must stand at the same x, and `end` may not lie past the current span of either.
template <SetOperation kOperation>
void CombineOverlap(const RowCursor& a, const RowCursor& b, std::int32_t end, GprScanlines& out) {
  const std::int32_t x = a.GetStart();
  if (a.IsFull() || b.IsFull()) {
    if (kOperation == SetOperation::kIntersect) return (a.IsFull() ? b : a).CopyTo(end, out);
    if (kOperation == SetOperation::kUnite) return out.AddSpan(x, end - x, kGprFullCover);
    if (b.IsFull()) return;
  }
  const std::uint8_t *first = a.GetCovers(), *second = b.GetCovers();
  if (a.IsSolid() && b.IsSolid()) return out.AddSpan(x, end - x, CombineCovers<kOperation>(*first, *second));
  // A solid run has one byte for all its pixels, so its pointer stays where it is.
  const std::int32_t stepA = !a.IsSolid(), stepB = !b.IsSolid();
  for (std::int32_t at = x; at < end; ++at, first += stepA, second += stepB) {
    if (const std::uint8_t cover = CombineCovers<kOperation>(*first, *second)) out.AddCell(at, cover);
  }
}

// Cuts the row wherever a span of either side begins or ends. Uniting 0 to 10 with 4 to 20 gives
// three pieces: 0 to 4 from the first, 4 to 10 from both, 10 to 20 from the second. Each turn
// moves at least one cursor on, so the loop ends.
template <SetOperation kOperation>
void CombineRows(RowCursor a, RowCursor b, GprScanlines& out) {
  constexpr bool kKeepsA = kOperation != SetOperation::kIntersect, kKeepsB = kOperation == SetOperation::kUnite;
  const auto passAlone = [&out](RowCursor& cursor, std::int32_t other, bool keep) {
    if (!keep) return cursor.SkipTo(other);
    const std::int32_t end = std::min(cursor.GetEnd(), other);
    cursor.CopyTo(end, out);
    cursor.Advance(end);
  };
  while (!a.IsDone() || !b.IsDone()) {
    if (a.GetStart() < b.GetStart()) {
      passAlone(a, b.GetStart(), kKeepsA);
    } else if (b.GetStart() < a.GetStart()) {
      passAlone(b, a.GetStart(), kKeepsB);
    } else {
      const std::int32_t end = std::min(a.GetEnd(), b.GetEnd());
      CombineOverlap<kOperation>(a, b, end, out);
      a.Advance(end);
      b.Advance(end);
    }
  }
}

template <SetOperation kOperation>
void CombineRegions(const GprScanlines& a, const GprScanlines& b, const GIntRect& area, GprScanlines& out) {
  out.Clear();
  std::span<const GprScanlineRow> rowsA = a.GetRows(area.y0, area.y1), rowsB = b.GetRows(area.y0, area.y1);
  const auto take = [](std::span<const GprScanlineRow>& rows, std::int32_t y) -> const GprScanlineRow* {
    if (rows.empty() || rows.front().y != y) return nullptr;
    const GprScanlineRow* row = rows.data();
    rows = rows.subspan(1);
    return row;
  };
  while (!rowsA.empty() || !rowsB.empty()) {
    // An operand without rows left counts as standing at area.y1, which is below all rows of the
    // area, so the other one decides.
    const std::int32_t y =
        std::min(rowsA.empty() ? area.y1 : rowsA.front().y, rowsB.empty() ? area.y1 : rowsB.front().y);
    CombineRows<kOperation>({a, take(rowsA, y)}, {b, take(rowsB, y)}, out);
    // A row that got no spans is not stored, so an intersection may leave gaps between rows.
    out.EndRow(y);
  }
}

// Rounds down where plain division rounds toward zero: -1 by 4 gives -1, so pixels left of the
// origin fall into the square that holds them. The divisor must be positive.
std::int32_t DivideDown(std::int32_t value, std::int32_t divisor) { return value / divisor - (value % divisor < 0); }

}  // namespace

std::span<const GprScanlineRow> GprScanlines::GetRows(std::int32_t y0, std::int32_t y1) const {
  if (y0 <= bounds_.y0 && y1 >= bounds_.y1) return rows_;
  const auto isAbove = [](const GprScanlineRow& row, std::int32_t y) { return row.y < y; };
  const auto first = std::lower_bound(rows_.begin(), rows_.end(), y0, isAbove);
  return {first, std::lower_bound(first, rows_.end(), y1, isAbove)};
}

void GprScanlines::Clear() {
  rows_.clear();
  spans_.clear();
  covers_.clear();
  rowStart_ = 0;
  bounds_ = solid_ = subpixelBounds_ = subpixelRect_ = {};
}

// AddCell lengthens the last span or starts a new one. Either way that span's bytes end the array,
// so the rest can simply follow. The count must be at least 1.
void GprScanlines::AddCells(std::int32_t x, std::int32_t count, const std::uint8_t* covers) {
  AddCell(x, *covers);
  spans_.back().len += count - 1;
  covers_.insert(covers_.end(), covers + 1, covers + count);
}

// The first and last span give the width of the row, which holds because spans are added from the
// left.
bool GprScanlines::EndRow(std::int32_t y) {
  const auto end = static_cast<std::uint32_t>(spans_.size());
  if (end == rowStart_) return false;
  const std::int32_t x0 = spans_[rowStart_].x, x1 = spans_.back().GetEnd();
  bounds_ = rows_.empty() ? GIntRect{x0, y, x1, y + 1}
                          : GIntRect{std::min(bounds_.x0, x0), bounds_.y0, std::max(bounds_.x1, x1), y + 1};
  rows_.push_back({y, rowStart_, end});
  rowStart_ = end;
  return true;
}

// Needs a row to repeat. It works on a copy, since push_back may move the array. The new rows name
// the same spans, so no coverage bytes are added.
void GprScanlines::RepeatRow(std::int32_t end) {
  for (GprScanlineRow row = rows_.back(); ++row.y < end;) rows_.push_back(row);
  bounds_.y1 = rows_.back().y + 1;
}

// A byte that several rows share is scaled once. The facts about the shape must go: the next
// intersection would otherwise redraw a faded rectangle at full cover. A factor of 0.5 turns 255
// into 128.
void GprScanlines::ScaleCovers(double factor) {
  for (std::uint8_t& cover : covers_) cover = static_cast<std::uint8_t>(cover * factor + 0.5);
  solid_ = subpixelBounds_ = subpixelRect_ = {};
}

void GprIntersectScanlines(const GprScanlines& a, const GprScanlines& b, GprScanlines& out) {
  // The exact sides tell what bytes cannot: two rectangles that cover opposite halves of a pixel
  // have nothing in common there, though both bytes are 128.
  if (!a.GetSubpixelRect().IsEmpty() && !b.GetSubpixelRect().IsEmpty()) {
    return GprSubpixelRectToScanlines(a.GetSubpixelRect().Intersect(b.GetSubpixelRect()), out);
  }
  const auto leaves = [](const GIntRect& rect, const GprScanlines& other) {
    return !other.GetSubpixelBounds().IsEmpty() && rect.Contains(other.GetSubpixelBounds());
  };
  if (leaves(a.GetSubpixelRect(), b)) return static_cast<void>(out = b);
  if (leaves(b.GetSubpixelRect(), a)) return static_cast<void>(out = a);
  CombineRegions<SetOperation::kIntersect>(a, b, a.GetBounds().Intersect(b.GetBounds()), out);
  // Must come after the spans, as CombineRegions clears the output. A pixel that is full in both
  // stays full.
  out.SetSolidRect(a.GetSolidRect().Intersect(b.GetSolidRect()));
}

// Rows of b outside the bounds of a cannot change the result and are not visited.
void GprSubtractScanlines(const GprScanlines& a, const GprScanlines& b, GprScanlines& out) {
  CombineRegions<SetOperation::kSubtract>(a, b, a.GetBounds(), out);
}

void GprUniteScanlines(const GprScanlines& a, const GprScanlines& b, GprScanlines& out) {
  CombineRegions<SetOperation::kUnite>(a, b, a.GetBounds().Unite(b.GetBounds()), out);
}

void GprUpsampleScanlines(const GprScanlines& a, std::int32_t factor, std::int32_t y0, std::int32_t y1,
                          GprScanlines& out) {
  out.Clear();
  for (const GprScanlineRow& row : a.GetRows(y0, y1)) {
    for (const GprScanlineSpan& span : a.GetSpans(row)) {
      const std::uint8_t* covers = a.GetCovers(span);
      // A solid run has a negative length, so it goes out whole here and the loop below does not
      // run for it. With a factor of 4, the run from 3 to 5 becomes one from 12 to 20.
      if (span.IsSolid()) out.AddSpan(span.x * factor, -span.len * factor, *covers);
      for (std::int32_t i = 0; i < span.len; ++i) out.AddSpan((span.x + i) * factor, factor, covers[i]);
    }
    out.EndRow(row.y * factor);
    out.RepeatRow((row.y + 1) * factor);
  }
}

void GprDownsampleScanlines(const GprScanlines& a, std::int32_t factor, GprScanlines& out) {
  out.Clear();
  if (a.IsEmpty()) return;
  const GIntRect& bounds = a.GetBounds();
  // The right bound is the first pixel outside, hence the minus one. Bounds from -1 to 5 with a
  // factor of 4 give left = -1 and width = 3.
  const std::int32_t left = DivideDown(bounds.x0, factor), width = DivideDown(bounds.x1 - 1, factor) + 1 - left;
  // How the sum of a square differs from that of the one before, so that a long run costs as little as a short one.
  std::vector<std::int32_t> steps(width + 2);
  // Adds a cover from x on without end; a second call with the negative cover ends it. With a
  // factor of 4, 255 from offset 6 adds 510 to column 1 and 510 to column 2, so that from there
  // each square holds 1020 for this row. A run that ends at the right side of the last square
  // writes to columns width and width + 1, hence the two spare steps.
  const auto addFrom = [&](std::int32_t x, std::int32_t cover) {
    const std::int32_t offset = x - left * factor, column = offset / factor, rest = offset % factor;
    steps[column] += cover * (factor - rest);
    steps[column + 1] += cover * rest;
  };
  for (std::int32_t y = DivideDown(bounds.y0, factor); y * factor < bounds.y1; ++y) {
    std::fill(steps.begin(), steps.end(), 0);
    a.ForEachSpan({bounds.x0, y * factor, bounds.x1, (y + 1) * factor}, [&](const GprSpan& span) {
      for (std::int32_t x = span.x0, next; x < span.x1; x = next) {
        const std::int32_t cover = span.covers ? span.covers[x - span.x0] : span.cover;
        next = span.covers ? x + 1 : span.x1;
        addFrom(x, cover);
        addFrom(next, -cover);
      }
    });
    // The running sum turns the differences back into sums, and columns without a step extend the
    // run. A sum of 2040 over 4 * 4 pixels gives 127, rounded down.
    for (std::int32_t x = 0, sum = 0, next; x < width; x = next) {
      sum += steps[x];
      for (next = x + 1; next < width && steps[next] == 0;) ++next;
      if (sum != 0) out.AddSpan(left + x, next - x, static_cast<std::uint8_t>(sum / (factor * factor)));
    }
    out.EndRow(y);
  }
}

void GprSubpixelRectToScanlines(const GIntRect& rect, GprScanlines& out) {
  out.Clear();
  if (rect.IsEmpty()) return;
  // The shift rounds down for negative values too, where a division would round toward zero.
  const auto down = [](std::int32_t value) { return value >> kGprSubpixelShift; };
  const auto up = [](std::int32_t value) { return (value + kGprSubpixels - 1) >> kGprSubpixelShift; };
  const auto share = [](std::int32_t pixel, std::int32_t low, std::int32_t high) {
    return std::min(high, (pixel + 1) * kGprSubpixels) - std::max(low, pixel * kGprSubpixels);
  };
  // The pixels that lie wholly inside. A narrow rectangle may have none, which is why the step
  // below is at least one pixel.
  const GIntRect solid{up(rect.x0), up(rect.y0), down(rect.x1), down(rect.y1)};
  for (std::int32_t y = down(rect.y0); y < up(rect.y1); ++y) {
    const std::int32_t height = share(y, rect.y0, rect.y1);
    for (std::int32_t x = down(rect.x0), next; x < up(rect.x1); x = next) {
      next = x == solid.x0 ? std::max(x + 1, solid.x1) : x + 1;
      // Half the width by half the height gives (128 * 128 + 128) >> 8 = 64. A full pixel gives
      // 256 and is capped.
      const std::int32_t cover = std::min<std::int32_t>(
          (share(x, rect.x0, rect.x1) * height + kGprSubpixels / 2) >> kGprSubpixelShift, kGprFullCover);
      if (cover > 0) out.AddSpan(x, next - x, static_cast<std::uint8_t>(cover));
    }
    // Rows of full height are alike, so the first is repeated for the others. With top and bottom
    // at 128 and 832, row 1 is built and repeated as row 2, and the loop goes on with row 3, whose
    // height is 64.
    if (out.EndRow(y) && height == kGprSubpixels) {
      out.RepeatRow(solid.y1);
      y = solid.y1 - 1;
    }
  }
  if (!solid.IsEmpty()) out.SetSolidRect(solid);
  out.SetSubpixelRect(rect);
}

// Coordinates times 256 must fit into 32 bits, so they may not go much beyond 8 million pixels
// either way.
void GprDeviceRectToScanlines(const GIntRect& rect, GprScanlines& out) {
  GprSubpixelRectToScanlines(GIntRect(rect).Transform(GIntMatrix::Scaling(kGprSubpixels)), out);
}
