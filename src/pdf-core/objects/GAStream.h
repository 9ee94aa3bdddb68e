#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/objects/GAContainers.h"

// A stream object. Making one changes the dictionary it is given: Filter and DecodeParms are rewritten from the filters
// (in encoding order), Length is set. New streams are always indirect, their data are read during the call.
class GAStream : public GAObject {
 public:
  GAStream() = default;
  GAStream(const GADoc& doc, const GADict& dict, GInStream& data, const GTable<GAFilter>& filters,
           bool alreadyEncoded = false);
  GAStream(const GADoc& doc, const GADict& dict, const GBuffer& data, const GTable<GAFilter>& filters,
           bool alreadyEncoded = false);
  static GAStream FromObject(const GAObject& object);

  GADict GetDict() const { return Imp().GetDict(); }
  void GetDecodedData(GBuffer& out) const { Imp().GetDecodedData(out); }
  std::unique_ptr<GInStream> GetInStream(bool decoded) const;
  void GetFilterChain(GTable<GAFilter>& filters) const { Imp().GetFilterChain(filters); }

 private:
  GAStreamImp& Imp() const;
};

// Reads to the end, and can be cancelled meanwhile. False, with a part of the data in `out`, when there are more than
// `limit` bytes.
bool GAReadAtMost(GInStream& in, std::int64_t limit, GBuffer& out);
