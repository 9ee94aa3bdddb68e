/*
 * Reads the table GSUB once, in the constructor, into two sorted lists of glyph pairs that the
 * getters then search by halves. The constructor goes from the features for vertical text to the
 * lookups they name, AddLookup from a lookup to its subtables, and AddSubstitutions from a
 * subtable to pairs in forms_. From these the constructor makes sources_, the same pairs turned
 * round. The reading of lookups, subtables and glyphs draws on the one allowance of Step, so a
 * table that exhausts it yields a partial result.
 */
#include "FontLayer/fonts/GFVerticalGSUB.h"

#include <algorithm>

#include "FontLayer/fonts/GFSFNT.h"

GFVerticalGSUB::GFVerticalGSUB(GFTableReader table) {
  const GFTableReader features = table.Slice(table.GetUInt16(6));
  const GFTableReader lookups = table.Slice(table.GetUInt16(8));
  if (table.GetUInt16(6) == 0 || table.GetUInt16(8) == 0) return;
  std::vector<std::uint32_t> wanted;
  // "vrt2" holds all that "vert" does, so the latter counts only where the former is missing.
  for (const std::uint32_t tag : {GFSFNT::Tag("vrt2"), GFSFNT::Tag("vert")}) {
    const std::uint32_t count = features.GetUInt16(0);
    for (std::uint32_t i = 0; i < count; ++i) {
      const std::size_t record = 2 + 6 * static_cast<std::size_t>(i);
      if (record + 6 > features.GetLength()) break;
      if (features.GetUInt32(record) != tag) continue;
      const GFTableReader feature = features.Slice(features.GetUInt16(record + 4));
      const std::size_t lookupCount = std::min<std::size_t>(feature.GetUInt16(2), feature.GetLength() / 2);
      for (std::size_t k = 0; k < lookupCount && Step(); ++k) wanted.push_back(feature.GetUInt16(4 + 2 * k));
    }
    if (!wanted.empty()) break;
  }
  // Several features may name the same lookup. Ascending order also decides which lookup wins when
  // two replace the same glyph.
  std::sort(wanted.begin(), wanted.end());
  wanted.erase(std::unique(wanted.begin(), wanted.end()), wanted.end());
  for (const std::uint32_t index : wanted) {
    if (index < lookups.GetUInt16(0)) AddLookup(lookups.Slice(lookups.GetUInt16(2 + 2 * std::size_t{index})));
  }
  // The sort must be stable: pairs of one glyph stay in the order they were added, and unique
  // keeps the first.
  std::stable_sort(forms_.begin(), forms_.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  forms_.erase(
      std::unique(forms_.begin(), forms_.end(), [](const auto& a, const auto& b) { return a.first == b.first; }),
      forms_.end());
  for (const auto& [gid, form] : forms_) {
    // A glyph that is its own form would otherwise count as the vertical form of itself.
    if (form != gid) sources_.emplace_back(form, gid);
  }
  std::sort(sources_.begin(), sources_.end());
}

void GFVerticalGSUB::AddLookup(GFTableReader lookup) {
  constexpr std::uint32_t kSingle = 1, kExtension = 7;
  const std::uint32_t type = lookup.GetUInt16(0);
  const std::size_t count = std::min<std::size_t>(lookup.GetUInt16(4), lookup.GetLength() / 2);
  for (std::size_t i = 0; i < count && Step(); ++i) {
    const GFTableReader subtable = lookup.Slice(lookup.GetUInt16(6 + 2 * i));
    if (type == kSingle) AddSubstitutions(subtable);
    // An extension wraps a subtable of another type: that type is at byte 2, and at byte 4 a
    // 32-bit offset counted from the extension.
    if (type == kExtension && subtable.GetUInt16(2) == kSingle) {
      AddSubstitutions(subtable.Slice(subtable.GetUInt32(4)));
    }
  }
}

void GFVerticalGSUB::AddSubstitutions(GFTableReader subtable) {
  const std::uint32_t format = subtable.GetUInt16(0);
  if (format != 1 && format != 2) return;
  const auto add = [&](std::uint32_t gid, std::size_t index) {
    if (format == 1) {
      // The difference is added modulo 65536: glyph 5 with 0xFFFF becomes 4.
      forms_.emplace_back(gid, (gid + subtable.GetUInt16(4)) & 0xFFFF);
    } else if (index < subtable.GetUInt16(4) && 8 + 2 * index <= subtable.GetLength()) {
      forms_.emplace_back(gid, subtable.GetUInt16(6 + 2 * index));
    }
  };
  const GFTableReader coverage = subtable.Slice(subtable.GetUInt16(2));
  const std::uint32_t count = coverage.GetUInt16(2);
  if (coverage.GetUInt16(0) == 1) {
    for (std::size_t i = 0; i < count && 6 + 2 * i <= coverage.GetLength() && Step(); ++i) {
      add(coverage.GetUInt16(4 + 2 * i), i);
    }
  } else if (coverage.GetUInt16(0) == 2) {
    for (std::size_t i = 0, at = 4; i < count && at + 6 <= coverage.GetLength() && Step(); ++i, at += 6) {
      const std::uint32_t first = coverage.GetUInt16(at), last = coverage.GetUInt16(at + 2);
      for (std::uint32_t gid = first; gid <= last && Step(); ++gid) {
        // A range from 10 to 12 with start index 3 gives glyph 11 the index 4.
        add(gid, coverage.GetUInt16(at + 4) + gid - first);
      }
    }
  }
}

std::int32_t GFVerticalGSUB::GetVerticalGlyph(std::int32_t gid) const {
  // Forms are not negative, so a key with -1 sorts before any pair of this glyph.
  const auto found = std::lower_bound(forms_.begin(), forms_.end(), std::pair(gid, -1));
  return found != forms_.end() && found->first == gid ? found->second : gid;
}

std::int32_t GFVerticalGSUB::GetHorizontalGlyph(std::int32_t gid) const {
  // Where several glyphs share a form, this finds the lowest of them.
  const auto found = std::lower_bound(sources_.begin(), sources_.end(), std::pair(gid, -1));
  return found != sources_.end() && found->first == gid ? found->second : -1;
}
