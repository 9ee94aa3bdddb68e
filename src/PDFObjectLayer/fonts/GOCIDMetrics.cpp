/*
 * Turns a CID font's metrics array into sorted ranges that do not overlap, for lookup by CID. The
 * constructor reads entries of the forms "first [values]" and "first last values", with count
 * numbers per CID, and lays each over the earlier ones in a map keyed by the range's last CID, so
 * later entries win. Equal neighbours are then joined in ranges_, which Find searches by
 * bisection.
 */
#include "PDFObjectLayer/fonts/GOCIDMetrics.h"

#include <algorithm>
#include <map>

#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GAContainers.h"

GOCIDMetrics::GOCIDMetrics(const GAObject& array, std::int32_t count, const Values& defaults) : defaults_(defaults) {
  if (!array.Is(kGAArray)) return;
  std::map<std::int32_t, Range> byLast;
  const auto set = [&](std::int64_t from, std::int64_t to, const GAArray& source, std::int32_t index) {
    Values values{};
    for (std::int32_t i = 0; i < count; ++i) {
      // One value that is no number drops this entry alone; nothing has been changed yet. The
      // count must not exceed what Values holds.
      const std::optional<double> value = GOAsFontNumber(source.GetAt(index + i));
      if (!value) return;
      values[i] = *value;
    }
    if (from > to || from > kMaxCID || to < 0) return;
    const auto first = static_cast<std::int32_t>(std::max<std::int64_t>(from, 0));
    const auto last = static_cast<std::int32_t>(std::min<std::int64_t>(to, kMaxCID));
    auto at = byLast.lower_bound(first);
    // Cuts what the new range covers out of the older ones. With 10 to 20 stored and 14 to 16 new,
    // 10 to 13 is split off here, nothing is erased, and the old range then starts at 17.
    if (at != byLast.end() && at->second.first < first)
      byLast.emplace(first - 1, Range{at->second.first, first - 1, at->second.values});
    while (at != byLast.end() && at->first <= last) at = byLast.erase(at);
    if (at != byLast.end()) at->second.first = std::max(at->second.first, last + 1);
    byLast.emplace_hint(at, last, Range{first, last, values});
  };
  const GAArray entries = GAArray::FromObject(array);
  // Detects a stray number. With a count of 1, "5 7 [300]" is no range from 5 to 7: the 5 is
  // skipped and "7 [300]" is read as an entry.
  const auto hasArrayWithin = [&](std::int32_t from, std::int32_t to) {
    while (from < to && !entries.GetAt(from).Is(kGAArray)) ++from;
    return from < to;
  };
  for (std::int32_t i = 0; i + 1 < entries.GetCount();) {
    const GAObject start = entries.GetAt(i), next = entries.GetAt(i + 1);
    if (start.Is(kGANumber) && next.Is(kGAArray)) {
      std::int64_t cid = GANumber::FromObject(start).GetInt64();
      const GAArray list = GAArray::FromObject(next);
      // Each group of count numbers belongs to the next CID: with a count of 1, "7 [300 400]"
      // gives 300 to CID 7 and 400 to CID 8.
      for (std::int32_t j = 0; j < list.GetCount() && cid <= kMaxCID; j += count, ++cid) set(cid, cid, list, j);
      i += 2;
    } else if (!start.Is(kGANumber) || !next.Is(kGANumber) || hasArrayWithin(i + 2, i + 2 + count)) {
      ++i;  // what the array follows begins an entry
    } else {
      set(GANumber::FromObject(start).GetInt64(), GANumber::FromObject(next).GetInt64(), entries, i + 2);
      i += 2 + count;
    }
  }
  for (const auto& [last, range] : byLast) {
    if (!ranges_.empty() && ranges_.back().last + 1 == range.first && ranges_.back().values == range.values) {
      ranges_.back().last = last;
    } else {
      ranges_.push_back(range);
    }
  }
}

const GOCIDMetrics::Values* GOCIDMetrics::Find(std::int32_t cid) const {
  // The first range that does not end before the CID is the only one that can hold it; if it
  // starts later, the CID lies in a gap and the result is null.
  const auto found =
      std::partition_point(ranges_.begin(), ranges_.end(), [cid](const Range& range) { return range.last < cid; });
  return found != ranges_.end() && found->first <= cid ? &found->values : nullptr;
}
