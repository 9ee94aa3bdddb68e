/*
 * Finds glyphs by CID in a table of big-endian pairs, and CIDs by glyph through a reverse list
 * that the first such question builds. An identity passes numbers on as they are.
 */
#include "FontLayer/encodings/GFCIDToGIDMap.h"

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

GFCIDToGIDMap::GFCIDToGIDMap(GInStream& table) : isIdentity_(false) {
  constexpr std::int32_t kCIDs = 65536;  // there are no more, whatever a few bytes may unfold to
  ReadFully(table, table_, 2 * kCIDs);
}

bool GFCIDToGIDMap::GetGlyphID(std::int32_t cid, std::int32_t& gid) const {
  if (isIdentity_) {
    gid = cid;
    return true;
  }
  if (cid < 0 || cid >= GetCount()) return false;
  gid = table_[2 * cid] << 8 | table_[2 * cid + 1];
  return true;
}

bool GFCIDToGIDMap::GetCID(std::int32_t gid, std::int32_t& cid) const {
  if (isIdentity_) {
    cid = gid;
    return true;
  }
  if (cids_.empty()) {
    cids_.assign(65536, -1);
    // Goes downwards so that the lowest CID is written last: if 3 and 7 both show glyph 12, 3
    // replaces 7.
    for (std::int32_t i = GetCount() - 1; i >= 0; --i) cids_[table_[2 * i] << 8 | table_[2 * i + 1]] = i;
  }
  if (gid < 0 || gid > 65535 || cids_[static_cast<std::size_t>(gid)] < 0) return false;
  cid = cids_[static_cast<std::size_t>(gid)];
  return true;
}

std::unique_ptr<GInStream> GFCIDToGIDMap::CreateStream() const {
  if (isIdentity_) return nullptr;
  return std::make_unique<GMemoryInStream>(table_);
}
