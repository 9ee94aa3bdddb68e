// The first byte tells how long the globals are, which stand before the page.

#include "BasicFrameworkCoreLayer/codecs/GJBIG2Decode.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (size < 1) return 0;
  const std::int32_t globals = static_cast<std::int32_t>(std::min<std::size_t>(data[0], size - 1));
  const std::int32_t page = static_cast<std::int32_t>(size) - 1 - globals;
  GJBIG2Decode decode(std::make_unique<GMemoryInStream>(data + 1 + globals, page),
                      std::make_unique<GMemoryInStream>(data + 1, globals));
  GBuffer out;
  ReadAllOf(decode, 1000, out);
  return 0;
}
