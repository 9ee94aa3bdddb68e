#pragma once

#include <cstdint>
#include <vector>

class GBuffer;
class GString;

// A set of integers, held as sorted ranges that neither overlap nor touch: page selections and the like. It reads and
// writes the form that people type, "1-3,5,8-".
class GRangeSet {
 public:
  // Ends of ranges that run on without limit.
  static constexpr std::int32_t kOpenStart = -2147483647;
  static constexpr std::int32_t kOpenEnd = 2147483646;

  GRangeSet() = default;
  explicit GRangeSet(const GString& text) { Parse(text); }
  // What both sets hold.
  GRangeSet(const GRangeSet& a, const GRangeSet& b);

  void Clear();
  void SetAll();
  bool IsAll() const { return all_; }

  // 2147483647 when the set holds everything, or more than that.
  std::int32_t GetCount() const;
  std::int32_t GetRangeCount() const { return static_cast<std::int32_t>(ranges_.size()); }
  // Leaves the outputs alone when there is no such range.
  void GetRange(std::int32_t index, std::int32_t& first, std::int32_t& length) const;
  bool Contains(std::int32_t value) const;
  // The smallest member above the value, or the value itself when there is none.
  std::int32_t GetNext(std::int32_t value) const;
  // -1 and -1 for an empty set.
  void GetBounds(std::int32_t& lowest, std::int32_t& highest) const;
  // 1 when this very range is one of the set's, 0 when it lies inside one, 2 when in none.
  std::int32_t GetRangeRelation(std::int32_t first, std::int32_t last) const;
  // 1 when equal, 0 when this is a smaller part of the other, 2 when the other lacks something.
  std::int32_t CompareTo(const GRangeSet& other) const;

  // 0 when nothing changed, 3 when ranges that were there went into a larger one, else 1.
  std::int32_t AddRange(std::int32_t a, std::int32_t b);
  std::int32_t AddValue(std::int32_t value) { return AddRange(value, value); }
  // A negative count runs downwards from the start.
  std::int32_t AddCount(std::int32_t start, std::int32_t count);
  std::int32_t AddSet(const GRangeSet& other);

  // 0 read, 1 a character that has no place here (the ranges stay), 2 malformed (the ranges before it are kept).
  std::int32_t Parse(const GBuffer& text);
  std::int32_t Parse(const GString& text);
  void ToString(GString& out, std::int32_t offset, const GString& separator, const GString& dash) const;
  // Only the outermost values, joined by `spanDash`, when there are more ranges than `maxRanges`.
  void ToStringCompact(GString& out, std::int32_t maxRanges, const GString& spanDash, std::int32_t offset,
                       const GString& separator, const GString& dash) const;

  bool operator==(const GRangeSet&) const = default;

 private:
  struct Range {
    std::int32_t first, last;
    bool operator==(const Range&) const = default;
  };
  // The first range that ends at or after the value.
  std::vector<Range>::const_iterator FindRange(std::int32_t value) const;
  static void AppendRange(GString& out, const Range& range, std::int32_t offset, const GString& dash);

  bool all_ = false;
  std::vector<Range> ranges_;
};
