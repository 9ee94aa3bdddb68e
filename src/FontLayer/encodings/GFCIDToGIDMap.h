#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GInStream;

// Which glyph of a font program shows a CID: the one of the same number, or what a table says, in the form of PDF: two
// bytes for each CID, most significant first.
class GFCIDToGIDMap {
 public:
  GFCIDToGIDMap() = default;  // the same number
  explicit GFCIDToGIDMap(GBuffer table) : isIdentity_(false), table_(std::move(table)) {}
  explicit GFCIDToGIDMap(GInStream& table);

  bool IsIdentity() const { return isIdentity_; }
  // Of a table.
  std::int32_t GetCount() const { return table_.GetLength() / 2; }
  bool GetGlyphID(std::int32_t cid, std::int32_t& gid) const;
  // The lowest CID that shows the glyph.
  bool GetCID(std::int32_t gid, std::int32_t& cid) const;
  // Null for an identity; else the map must outlive the stream.
  std::unique_ptr<GInStream> CreateStream() const;

 private:
  bool isIdentity_ = true;
  GBuffer table_;
  mutable std::vector<std::int32_t> cids_;  // by glyph, -1 for none; made on demand
};
