// Any bytes as zlib data. How much comes before an error hangs on the reads, so they are not compared.

#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  GFlateDecode decode(std::make_unique<GMemoryInStream>(GBuffer::FromData(data, static_cast<std::int32_t>(size))));
  GBuffer all;
  ReadAllOf(decode, 1000, all);
  decode.Rewind();
  try {
    AppendFrom(decode, all, 100);
    if (const std::unique_ptr<GInStream> clone = decode.Clone()) ExpectSame(decode, 500, *clone, 500);
  } catch (const GException&) {
  }
  return 0;
}
