#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <span>
#include <vector>

#include "renderer/coverage/GIntRect.h"

constexpr std::uint8_t kGprFullCover = 255;
constexpr std::int32_t kGprSubpixelShift = 8, kGprSubpixels = 1 << kGprSubpixelShift;

// With a positive length each pixel has a coverage byte of its own; a negative one is a solid run with one for all.
struct GprScanlineSpan {
  std::int32_t x;
  std::int32_t len;
  std::uint32_t covers;  // where its bytes begin

  bool IsSolid() const { return len < 0; }
  std::int32_t GetEnd() const { return x + std::abs(len); }
};

// Names the spans of one pixel row, never none. Equal rows may name the same ones.
struct GprScanlineRow {
  std::int32_t y;
  std::uint32_t first, end;
};

// A span as it is painted.
struct GprSpan {
  std::int32_t y, x0, x1;
  const std::uint8_t* covers;  // one for each pixel, or null
  std::uint8_t cover;          // for all where that is null
};

// A coverage region: how much of each pixel an object or a clip covers, from 0 to 255. All spans lie in one arena,
// which a region keeps when it is filled anew. Producers add rows from the top and spans from the left.
class GprScanlines {
 public:
  bool IsEmpty() const { return rows_.empty(); }
  const GIntRect& GetBounds() const { return bounds_; }
  // A rectangle that is known to be fully covered; it may be empty though there is one.
  const GIntRect& GetSolidRect() const { return solid_; }
  // Its sides in 256ths of a pixel where they are known, else an empty rectangle.
  const GIntRect& GetSubpixelBounds() const { return subpixelBounds_; }
  // The same, but empty unless it is known to be one upright rectangle.
  const GIntRect& GetSubpixelRect() const { return subpixelRect_; }
  std::span<const GprScanlineRow> GetRows() const { return rows_; }
  std::span<const GprScanlineRow> GetRows(std::int32_t y0, std::int32_t y1) const;
  std::span<const GprScanlineSpan> GetSpans(const GprScanlineRow& row) const {
    return {spans_.data() + row.first, spans_.data() + row.end};
  }
  const std::uint8_t* GetCovers(const GprScanlineSpan& span) const { return covers_.data() + span.covers; }

  // Calls `use` with a GprSpan for all that lies inside the rectangle.
  template <class F>
  void ForEachSpan(const GIntRect& within, F use) const {
    for (const GprScanlineRow& row : GetRows(within.y0, within.y1)) {
      for (const GprScanlineSpan& span : GetSpans(row)) {
        const std::int32_t x0 = std::max(span.x, within.x0), x1 = std::min(span.GetEnd(), within.x1);
        const std::uint8_t* covers = GetCovers(span);
        if (x0 < x1) use(GprSpan{row.y, x0, x1, span.IsSolid() ? nullptr : covers + (x0 - span.x), *covers});
      }
    }
  }

  void Clear();
  void AddCell(std::int32_t x, std::uint8_t cover) {
    if (Continues(x) && !spans_.back().IsSolid()) {
      ++spans_.back().len;
    } else {
      spans_.push_back({x, 1, static_cast<std::uint32_t>(covers_.size())});
    }
    covers_.push_back(cover);
  }
  void AddCells(std::int32_t x, std::int32_t count, const std::uint8_t* covers);
  void AddSpan(std::int32_t x, std::int32_t count, std::uint8_t cover) {
    if (Continues(x) && spans_.back().IsSolid() && covers_.back() == cover) {
      spans_.back().len -= count;
    } else {
      spans_.push_back({x, -count, static_cast<std::uint32_t>(covers_.size())});
      covers_.push_back(cover);
    }
  }
  // What was added since the last row becomes row y, and the bounds grow. False when that is nothing.
  bool EndRow(std::int32_t y);
  // The last row again, in all rows below it and above `end`.
  void RepeatRow(std::int32_t end);
  void SetSolidRect(const GIntRect& rect) { solid_ = rect; }
  void SetSubpixelBounds(const GIntRect& bounds) { subpixelBounds_ = bounds; }
  void SetSubpixelRect(const GIntRect& rect) { subpixelBounds_ = subpixelRect_ = rect; }
  void ScaleCovers(double factor);

 private:
  bool Continues(std::int32_t x) const { return spans_.size() > rowStart_ && spans_.back().GetEnd() == x; }

  std::vector<GprScanlineRow> rows_;
  std::vector<GprScanlineSpan> spans_;
  std::vector<std::uint8_t> covers_;
  std::uint32_t rowStart_ = 0;
  GIntRect bounds_;
  GIntRect solid_;
  GIntRect subpixelBounds_;
  GIntRect subpixelRect_;
};

using GprScanlinesRef = std::shared_ptr<const GprScanlines>;

// In all of these `out` is filled anew and is none of the operands. Two bytes multiply by a shift of 8 bits, except
// that a solid run of 255 leaves the other side as it is. A clip often repeats the outline of what it holds, and no
// edge may count twice: what two rectangles have in common is exact, one leaves what lies inside it as it is, and of
// covers that are the same the intersection takes one.
void GprIntersectScanlines(const GprScanlines& a, const GprScanlines& b, GprScanlines& out);
void GprSubtractScanlines(const GprScanlines& a, const GprScanlines& b, GprScanlines& out);
void GprUniteScanlines(const GprScanlines& a, const GprScanlines& b, GprScanlines& out);

// Each pixel of the rows from y0 to before y1 becomes a square of that many.
void GprUpsampleScanlines(const GprScanlines& a, std::int32_t factor, std::int32_t y0, std::int32_t y1,
                          GprScanlines& out);
// The reverse: each square becomes its mean.
void GprDownsampleScanlines(const GprScanlines& a, std::int32_t factor, GprScanlines& out);

// Its sides are in 256ths of a pixel.
void GprSubpixelRectToScanlines(const GIntRect& rect, GprScanlines& out);
void GprDeviceRectToScanlines(const GIntRect& rect, GprScanlines& out);
