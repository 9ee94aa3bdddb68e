#pragma once

#include <vector>

#include "pdf-core/objects/GAStream.h"

class GInStream;

// How the streams of a history are encoded. It stays when the document goes that named it.
class GvwStreamFilter {
 public:
  GvwStreamFilter() = default;  // as they are
  // What a stream's "Filter" may be. Filters that don't take any data are left out.
  explicit GvwStreamFilter(const GAObject& filter);

  bool IsEmpty() const { return names_.empty(); }
  // A new array in the document, or the null object.
  GAObject ToObject(const GADoc& doc) const;
  GAStream MakeStream(const GADoc& doc, GInStream& data) const;
  GAStream MakeStream(const GADoc& doc, const GBuffer& data) const;

 private:
  GTable<GAFilter> GetEncoders(const GADoc& doc) const;

  std::vector<GInternedName> names_;  // as for decoding
};
