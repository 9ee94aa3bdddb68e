#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GAObjRef.h"

class GBuffer;

// Stores the new contents of pages. Often all pages of a document begin with the same stream, that of a letterhead or a
// ticket, but each is changed and written by itself. What comes out alike for them becomes one stream again.
class GOSharedContents {
 public:
  // The streams that hold the bytes, for the entry "Contents" of the page, which still has the old ones. `objectStarts`
  // are the places in the bytes, in order, where others may take over. Null when there are no bytes.
  GAObject Store(const GADict& page, const GBuffer& bytes, const std::vector<std::int32_t>& objectStarts,
                 bool compress);

 private:
  // By the stream that they began with: the pages that were written last, the newest first.
  std::unordered_map<GAObjRef, std::vector<GAObjRef>> pages_;
};
