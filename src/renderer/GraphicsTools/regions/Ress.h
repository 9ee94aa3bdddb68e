#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "renderer/GraphicsTools/Geometry.h"

namespace GraphicsTools {

// The columns x0 to x1 - 1.
struct RessSpan {
  std::int32_t x0, x1;
  bool operator==(const RessSpan&) const = default;
};

// A region: a set of whole pixels, held as bands of rows that have the same spans. It is a value; a rectangle has one
// span.
class Ress {
 public:
  Ress() = default;
  explicit Ress(const PixelBox& box);

  bool IsEmpty() const { return spans_.empty(); }
  bool IsRectangle() const { return spans_.size() == 1; }
  const PixelBox& GetBounds() const { return bounds_; }
  // From left to right; valid until the region changes.
  std::span<const RessSpan> GetRowSpans(std::int32_t y) const;
  bool Contains(std::int32_t x, std::int32_t y) const;
  std::int64_t GetArea() const;
  // A measure of what working with it costs.
  std::size_t GetComplexity() const { return IsRectangle() ? 1 : spans_.size() / 100; }
  bool operator==(const Ress&) const = default;

  void Translate(std::int32_t dx, std::int32_t dy);
  // Closes the seams of a union: gaps of one column, and holes of one row between closed rows.
  void Compact();

  bool Intersects(const Ress& other) const { return !Intersect(other).IsEmpty(); }
  Ress Intersect(const Ress& other) const;
  Ress Unite(const Ress& other) const;
  // With the flag, and where the two meet at all, the rows above the other region go too.
  Ress Subtract(const Ress& other, bool skipRowsAboveOther = false) const;
  Ress Xor(const Ress& other) const;

 private:
  friend class RessBuilder;
  struct Row {
    std::int32_t y;
    std::uint32_t firstSpan;
    bool operator==(const Row&) const = default;
  };
  std::span<const RessSpan> GetBand(std::size_t index) const;
  template <class Keeps>
  Ress Combine(const Ress& other, Keeps keeps) const;

  PixelBox bounds_;
  std::vector<Row> rows_;  // each begins a band; the last ends the region
  std::vector<RessSpan> spans_;
};

// Makes a region from the top down. Equal neighbouring bands become one, so equal sets give equal regions.
class RessBuilder {
 public:
  // In the order of x0; an empty one is left out, and one that meets the last joins it.
  void AddSpan(std::int32_t x0, std::int32_t x1);
  // The spans since the last call are those of the rows y0 to y1 - 1.
  void EndBand(std::int32_t y0, std::int32_t y1);
  Ress Finish();

 private:
  Ress region_;
  std::vector<RessSpan> band_;
};

// Of spans in any order, by row from `firstRow` on.
Ress MakeRess(std::int32_t firstRow, std::vector<std::vector<RessSpan>>& rows);
// The pixels that the box touches, and those whose centres lie in it.
Ress MakeTouchRect(const GRect& box);
Ress MakeCentreRect(const GRect& box);

}  // namespace GraphicsTools
