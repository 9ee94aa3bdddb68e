// Any bytes as fax data with any parameters.

#include "BasicFrameworkCoreLayer/codecs/GCCITTStream.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  FuzzInput input(data, size);
  const std::uint8_t flags = input.TakeByte();
  GCCITTParameters parameters;
  // The signed byte gives -4 to 3, so k takes either sign and 0: 0xE0 is -32 and gives -1.
  parameters.k = static_cast<std::int8_t>(input.TakeByte()) / 32;
  parameters.endOfLine = flags & 1;
  parameters.encodedByteAlign = flags & 2;
  parameters.endOfBlock = flags & 4;
  parameters.blackIs1 = flags & 8;
  // The upper four bits give 0 to 15 rows, while the columns may be huge or negative.
  parameters.rows = flags >> 4;
  parameters.columns = input.TakeNumber();
  const GBuffer coded = input.TakeRest();
  TryStream([&] { return std::make_unique<GCCITTDecode>(std::make_unique<GMemoryInStream>(coded), parameters); });
  return 0;
}
