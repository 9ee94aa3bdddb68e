/*
 * Maps ranges of codes to values, and in a second class values back to codes. Ranges come in any
 * order, each with a number that settles who wins an overlap; Sort then arranges them and cuts
 * overlaps apart, so that one binary search answers Find. The index packs value, lateness and code
 * into one integer, whose plain order is the wanted one. In both classes Find needs a Sort after
 * the last addition.
 */
#include "FontLayer/cmaps/GFCodeTable.h"

#include <algorithm>
#include <queue>

// Both ends must have the same length, as only the lower half of high is kept. Each rank has 2^18
// order numbers of its own, so rank outweighs place. With replaces the places count down from
// 262143, which gives the later range the smaller number.
void GFCodeTable::Add(GFCodeNumber low, GFCodeNumber high, std::uint32_t value, std::uint32_t rank, bool replaces) {
  if (ranges_.size() == kMaxRanges) return;
  const std::uint32_t start = static_cast<std::uint32_t>(low);
  const std::size_t place = replaces ? kMaxRanges - 1 - ranges_.size() : ranges_.size();
  const std::uint32_t order = rank * static_cast<std::uint32_t>(kMaxRanges) + static_cast<std::uint32_t>(place);
  ranges_.push_back({low, static_cast<std::uint32_t>(high), start, value, order});
}

void GFCodeTable::AddTable(const GFCodeTable& other) {
  const std::size_t count = std::min(other.ranges_.size(), kMaxRanges - ranges_.size());
  ranges_.reserve(ranges_.size() + count);
  for (std::size_t i = 0; i < count; ++i) {
    ranges_.push_back(other.ranges_[i]);
    ranges_.back().order = static_cast<std::uint32_t>(ranges_.size());
  }
}

void GFCodeTable::Sort() {
  std::sort(ranges_.begin(), ranges_.end(),
            [](const Range& a, const Range& b) { return a.low != b.low ? a.low < b.low : a.order < b.order; });
  const auto overlap = [](const Range& a, const Range& b) { return a.GetHigh() >= b.low; };
  // Looking at neighbours is enough: in the order of their starts, a range that reaches any later
  // one also reaches the next.
  if (std::adjacent_find(ranges_.begin(), ranges_.end(), overlap) != ranges_.end()) Separate();
  if (ranges_.size() < ranges_.capacity() / 2) ranges_.shrink_to_fit();
}

// Walks the codes upwards. Of the ranges that reach the place, the one of the smallest order has it up to its own end
// or the start of the next range, where the question is put again.
void GFCodeTable::Separate() {
  // The queue has its largest element on top, so the comparison is reversed to bring up the
  // smallest order.
  const auto later = [this](std::size_t a, std::size_t b) { return ranges_[a].order > ranges_[b].order; };
  std::priority_queue<std::size_t, std::vector<std::size_t>, decltype(later)> open(later);
  std::vector<Range> apart;
  GFCodeNumber at = 0;
  for (std::size_t next = 0; next < ranges_.size() || !open.empty();) {
    if (open.empty()) at = std::max(at, ranges_[next].low);
    while (next < ranges_.size() && ranges_[next].low <= at) open.push(next++);
    const Range& first = ranges_[open.top()];
    if (first.GetHigh() < at) {
      open.pop();
      continue;
    }
    GFCodeNumber end = first.GetHigh();
    if (next < ranges_.size()) end = std::min(end, ranges_[next].low - 1);
    // A range that was cut only because a weaker one starts inside it is joined again.
    if (!apart.empty() && apart.back().order == first.order) {
      apart.back().high = static_cast<std::uint32_t>(end);
    } else {
      // The piece keeps the start of its whole range: if a single code takes 18 out of 10 to 2F,
      // the piece from 19 on still counts its values from 10.
      apart.push_back({at, static_cast<std::uint32_t>(end), first.start, first.value, first.order});
    }
    at = end + 1;
  }
  ranges_ = std::move(apart);
}

const GFCodeTable::Range* GFCodeTable::Find(GFCodeNumber code) const {
  const auto after = std::upper_bound(ranges_.begin(), ranges_.end(), code,
                                      [](GFCodeNumber wanted, const Range& range) { return wanted < range.low; });
  return after != ranges_.begin() && after[-1].GetHigh() >= code ? &after[-1] : nullptr;
}

bool GFCodeIndex::Add(std::uint16_t value, GFCodeNumber code, bool late) {
  if (entries_.size() == kMaxCodes) return false;
  // The code needs 35 bits, 32 for its value and three for a length of up to four; lateness is the
  // bit above, and the value follows from bit 36 on.
  entries_.push_back(((std::uint64_t{value} << 1 | (late ? 1 : 0)) << kCodeBits) | code);
  return true;
}

void GFCodeIndex::Sort() {
  std::sort(entries_.begin(), entries_.end());
  entries_.shrink_to_fit();
}

GFCodeIndex::Codes GFCodeIndex::Find(std::int32_t value) const {
  if (value < 0 || value > 0xFFFF) return {};
  const std::uint64_t low = static_cast<std::uint64_t>(value) << (kCodeBits + 1);
  const auto first = std::lower_bound(entries_.begin(), entries_.end(), low);
  const auto last = std::lower_bound(first, entries_.end(), low + (1ull << (kCodeBits + 1)));
  return {{first, last}};
}
