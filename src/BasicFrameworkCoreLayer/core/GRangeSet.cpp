/*
 * Keeps a set of integers as a sorted list of ranges with a gap between neighbours, or as a flag
 * that stands for everything while the list is empty. Every insertion, from counts, other sets or
 * parsed text, goes through AddRange, which restores that order by merging. The queries rely on
 * it: they find their range by binary search and need to look at that one range only. Sums and
 * ends are worked out in 64 bits and clamped, since ranges may reach the limits of 32 bits.
 */
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"

#include <algorithm>
#include <limits>
#include <string>

#include "BasicFrameworkCoreLayer/core/GString.h"

namespace {

std::int32_t Limit(std::int64_t value) {
  return static_cast<std::int32_t>(std::clamp<std::int64_t>(value, std::numeric_limits<std::int32_t>::min(),
                                                            std::numeric_limits<std::int32_t>::max()));
}

}  // namespace

GRangeSet::GRangeSet(const GRangeSet& a, const GRangeSet& b) {
  if (a.all_ || b.all_) {
    *this = a.all_ ? b : a;
    return;
  }
  // Walks both lists at once and moves past the range that ends first, as the other may still meet
  // its successor. 1-5,8-9 with 4-8 gives 4-5, then 8.
  auto i = a.ranges_.begin(), j = b.ranges_.begin();
  while (i != a.ranges_.end() && j != b.ranges_.end()) {
    const Range common{std::max(i->first, j->first), std::min(i->last, j->last)};
    if (common.first <= common.last) ranges_.push_back(common);
    (i->last < j->last ? i : j)++;
  }
}

void GRangeSet::Clear() {
  ranges_.clear();
  all_ = false;
}

void GRangeSet::SetAll() {
  ranges_.clear();
  all_ = true;
}

std::vector<GRangeSet::Range>::const_iterator GRangeSet::FindRange(std::int32_t value) const {
  // The search is valid because the ends rise along with the starts in a list without overlaps.
  return std::partition_point(ranges_.begin(), ranges_.end(), [value](const Range& r) { return r.last < value; });
}

std::int32_t GRangeSet::GetCount() const {
  if (all_) return std::numeric_limits<std::int32_t>::max();
  std::int64_t count = 0;
  for (const Range& range : ranges_) count += std::int64_t{range.last} - range.first + 1;
  return Limit(count);
}

void GRangeSet::GetRange(std::int32_t index, std::int32_t& first, std::int32_t& length) const {
  if (index < 0 || index >= GetRangeCount()) return;
  const Range& range = ranges_[static_cast<std::size_t>(index)];
  first = range.first;
  length = Limit(std::int64_t{range.last} - range.first + 1);
}

bool GRangeSet::Contains(std::int32_t value) const {
  const auto range = FindRange(value);
  return all_ || (range != ranges_.end() && range->first <= value);
}

std::int32_t GRangeSet::GetNext(std::int32_t value) const {
  // Nothing lies above this value, and adding 1 to it would overflow.
  if (value == std::numeric_limits<std::int32_t>::max()) return value;
  if (all_) return value + 1;
  const auto range = FindRange(value + 1);
  return range == ranges_.end() ? value : std::max(range->first, value + 1);
}

void GRangeSet::GetBounds(std::int32_t& lowest, std::int32_t& highest) const {
  lowest = ranges_.empty() ? -1 : ranges_.front().first;
  highest = ranges_.empty() ? -1 : ranges_.back().last;
}

std::int32_t GRangeSet::GetRangeRelation(std::int32_t first, std::int32_t last) const {
  if (all_) return 0;
  // Touching ranges are always merged, so a span is covered only if a single range holds it whole.
  // Against 1-5, the span 2-4 gives 0, 1-5 gives 1 and 4-7 gives 2.
  const auto range = FindRange(last);
  if (range == ranges_.end() || range->first > first) return 2;
  return *range == Range{first, last} ? 1 : 0;
}

std::int32_t GRangeSet::CompareTo(const GRangeSet& other) const {
  if (all_) return other.all_ ? 1 : 2;
  // Having at least as many ranges is enough here: when each one also equals a range of the other
  // set, the counts must be the same.
  bool same = GetRangeCount() >= other.GetRangeCount() && !other.all_;
  for (const Range& range : ranges_) {
    const std::int32_t relation = other.GetRangeRelation(range.first, range.last);
    if (relation == 2) return 2;
    same = same && relation == 1;
  }
  return same ? 1 : 0;
}

std::int32_t GRangeSet::AddRange(std::int32_t a, std::int32_t b) {
  if (all_) return 0;
  Range added{std::min(a, b), std::max(a, b)};
  // From here up to `to` lie the ranges that the new one overlaps. FindRange gives a const
  // iterator, so its distance is applied to a mutable one.
  auto from = ranges_.begin() + (FindRange(added.first) - ranges_.begin());
  auto to = ranges_.begin() + (FindRange(added.last) - ranges_.begin());
  if (from != ranges_.end() && from->first <= added.first && from->last >= added.last) return 0;
  // Adding 2-6 to 1-3,6-8,12-14 takes the end 8 from the second range and the start 1 from the
  // first, which leaves 1-8,12-14.
  if (to != ranges_.end() && to->first <= added.last) added.last = to++->last;
  // Settled before touching neighbours join, so adding 4 to 1-3 makes 1-4 and returns 1.
  const std::int32_t result = from == to ? 1 : 3;
  if (from != to) added.first = std::min(added.first, from->first);
  // Ranges that only touch the new one become part of it too.
  if (from != ranges_.begin() && std::int64_t{from[-1].last} + 1 == added.first) added.first = (--from)->first;
  if (to != ranges_.end() && std::int64_t{added.last} + 1 == to->first) added.last = to++->last;
  if (from == to) {
    ranges_.insert(from, added);
  } else {
    *from = added;
    ranges_.erase(from + 1, to);
  }
  return result;
}

std::int32_t GRangeSet::AddCount(std::int32_t start, std::int32_t count) {
  if (count == 0) return 0;
  // The start counts as the first member: 5 with count 3 is 5-7, with count -3 it is 3-5.
  return AddRange(start, Limit(std::int64_t{start} + count + (count > 0 ? -1 : 1)));
}

std::int32_t GRangeSet::AddSet(const GRangeSet& other) {
  if (all_) return 0;
  if (other.all_) {
    SetAll();
    return 3;
  }
  // AddRange changes the list that the loop below would be walking.
  if (this == &other) return 0;
  std::int32_t result = 0;
  // The results 0, 1 and 3 combine by OR into the strongest of them.
  for (const Range& range : other.ranges_) result |= AddRange(range.first, range.last);
  return result;
}

std::int32_t GRangeSet::Parse(const GString& text) { return Parse(text.ToBuffer(GEncoding::GetDefault())); }

// Works in two passes: the first checks the characters and drops blanks, the second runs a state
// machine over numbers, dashes and commas. A dash at the start of an item or after another dash is
// a sign, so "-3--1" is the range from -3 to -1.
std::int32_t GRangeSet::Parse(const GBuffer& text) {
  all_ = false;
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  std::string compact;
  bool afterBlank = false;
  for (const char c : text.View()) {
    if (c == ' ' || c == '\t') {
      afterBlank = true;
      continue;
    }
    if (!isDigit(c) && c != '-' && c != ',') return 1;
    if (afterBlank && isDigit(c) && !compact.empty() && isDigit(compact.back())) return 1;  // "1 3" is not 13
    afterBlank = false;
    compact += c;
  }
  // Only now, so that a wrong character leaves the former ranges in place.
  ranges_.clear();

  enum { kItem, kAfterDash, kAfterFirst, kAfterRange, kNegativeLast, kComplete } state = kItem;
  std::int32_t first = 0;
  for (std::size_t at = 0; at < compact.size();) {
    const char c = compact[at];
    std::int32_t number = 0;
    if (c == '-' || c == ',') {
      ++at;
    } else {
      for (; at < compact.size() && compact[at] >= '0' && compact[at] <= '9'; ++at) {
        // Clamped at each digit, so a number of any length stops at 2147483647, which can still be
        // negated.
        number = Limit(std::int64_t{number} * 10 + (compact[at] - '0'));
      }
    }
    const bool isNumber = c != '-' && c != ',';
    switch (state) {
      case kItem:
        if (c == ',') return 2;
        first = number;
        state = isNumber ? kAfterFirst : kAfterDash;
        break;
      case kAfterDash:
        first = isNumber ? -number : kOpenStart;
        // A dash alone is the range open at both ends.
        if (c == ',') AddRange(kOpenStart, kOpenEnd);
        state = isNumber ? kAfterFirst : c == '-' ? kNegativeLast : kItem;
        break;
      case kAfterFirst:
        if (isNumber) return 2;
        if (c == ',') AddValue(first);
        state = c == ',' ? kItem : kAfterRange;
        break;
      case kAfterRange:
        // "8-," runs on to the open end, while a second dash waits for the negative number that
        // ends the range.
        if (c != '-') AddRange(first, isNumber ? number : kOpenEnd);
        state = isNumber ? kComplete : c == '-' ? kNegativeLast : kItem;
        break;
      case kNegativeLast:
        if (!isNumber) return 2;
        AddRange(first, -number);
        state = kComplete;
        break;
      case kComplete:
        if (c != ',') return 2;
        state = kItem;
        break;
    }
  }
  // The text ended where an item or a number had to follow, as in "1," or in an empty text.
  if (state == kItem || state == kNegativeLast) return 2;
  if (state == kAfterDash) AddRange(kOpenStart, kOpenEnd);
  if (state == kAfterFirst) AddValue(first);
  if (state == kAfterRange) AddRange(first, kOpenEnd);
  return 0;
}

void GRangeSet::AppendRange(GString& out, const Range& range, std::int32_t offset, const GString& dash) {
  // Open ends are left out, and the offset applies to the real ones: 0-2 with offset 1 is written
  // as 1-3.
  if (range.first != kOpenStart) out += GString::GStringFromInt64(std::int64_t{range.first} + offset);
  if (range.first == range.last) return;
  out += dash;
  if (range.last != kOpenEnd) out += GString::GStringFromInt64(std::int64_t{range.last} + offset);
}

void GRangeSet::ToString(GString& out, std::int32_t offset, const GString& separator, const GString& dash) const {
  GString text;
  for (const Range& range : ranges_) {
    if (&range != &ranges_.front()) text += separator;
    AppendRange(text, range, offset, dash);
  }
  // Written last, so a separator or dash that refers to `out` stays intact during the loop.
  out = text;
}

void GRangeSet::ToStringCompact(GString& out, std::int32_t maxRanges, const GString& spanDash, std::int32_t offset,
                                const GString& separator, const GString& dash) const {
  // An empty set must take this way even if `maxRanges` is negative, as it has no front or back to
  // read.
  if (ranges_.empty() || GetRangeCount() <= maxRanges) return ToString(out, offset, separator, dash);
  GString text;
  AppendRange(text, {ranges_.front().first, ranges_.back().last}, offset, spanDash);
  out = text;
}
