/*
 * Gives the glyphs behind the full entries of the width table entries of their own, so that each
 * can have a different width. The widths and their header are rebuilt together, because the header
 * tells how many full entries there are; the other tables are passed on as they were.
 */
#include "FontLayer/subsetting/GFTrueTypeWidths.h"

#include <algorithm>
#include <cmath>

#include "FontLayer/fonts/GFSFNT.h"

GBuffer GFChangeLastWidths(std::string_view program, const std::map<std::int32_t, double>& widths) {
  const GFSFNT font(program);
  const GFTableReader old = font.GetTable("hmtx"), header = font.GetTable("hhea");
  const std::size_t full = header.GetUInt16(34), count = font.GetTable("maxp").GetUInt16(4);
  const double em = font.GetTable("head").GetUInt16(18);
  // Without a full entry there is no shared width to start from.
  if (full == 0 || old.GetLength() < 4 * full || header.GetLength() < 36) return {};

  GBuffer measures(old.Slice(0, 4 * full));
  std::size_t widest = header.GetUInt16(10);
  bool isChanged = false;
  for (std::size_t gid = full; gid < count; ++gid) {
    std::size_t width = old.GetUInt16(4 * (full - 1));
    if (const auto wanted = widths.find(static_cast<std::int32_t>(gid)); wanted != widths.end()) {
      // With 2048 units to the em, a wanted width of 500 becomes 1024.
      const std::size_t changed =
          static_cast<std::size_t>(std::clamp(std::round(wanted->second * em / 1000), 0., 65535.));
      isChanged |= changed != width;
      width = changed;
    }
    widest = std::max(widest, width);
    GFPutUInt16(measures, width);
    // The bearings stay, but move from the list behind the widths into the full entries.
    GFPutUInt16(measures, old.GetUInt16(4 * full + 2 * (gid - full)));
  }
  if (!isChanged) return {};

  GBuffer newHeader;
  newHeader.AppendView(header.Slice(0, 10));
  GFPutUInt16(newHeader, widest);
  newHeader.AppendView(header.Slice(12, 22));
  GFPutUInt16(newHeader, count);
  std::vector<GFSFNT::Table> tables = font.GetTables();
  for (GFSFNT::Table& table : tables) {
    if (table.tag == GFSFNT::Tag("hmtx")) table.bytes = measures.View();
    if (table.tag == GFSFNT::Tag("hhea")) table.bytes = newHeader.View();
  }
  return GFSFNT::Write(font.GetVersion(), std::move(tables));
}
