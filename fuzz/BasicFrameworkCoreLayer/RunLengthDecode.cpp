// Any bytes as run-length data.

#include "BasicFrameworkCoreLayer/codecs/GRunLengthStream.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GBuffer coded = GBuffer::FromData(data, static_cast<std::int32_t>(size));
  // The decoder is made within the lambda, so that TryStream also covers its construction.
  TryStream([&] { return std::make_unique<GRunLengthDecode>(std::make_unique<GMemoryInStream>(coded)); });
  return 0;
}
