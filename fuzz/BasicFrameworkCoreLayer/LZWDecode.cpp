// Any bytes as LZW data.

#include "BasicFrameworkCoreLayer/codecs/GLZWDecode.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  FuzzInput input(data, size);
  // The lowest bit decides: 3 gives true, 4 false.
  const bool earlyChange = input.TakeByte() & 1;
  const GBuffer coded = input.TakeRest();
  // Each call builds a new decoder with its own source over the same bytes.
  TryStream([&] { return std::make_unique<GLZWDecode>(std::make_unique<GMemoryInStream>(coded), earlyChange); });
  return 0;
}
