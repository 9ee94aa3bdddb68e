// Any bytes as a JPEG 2000 image. Seeds: opj_compress's files of small images; -rss_limit_mb=8000 for the large ones
// that it invents.

#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"
#include "pdf-core/native/GANativeJPXDecodeStream.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  TryStream([&] {
    GMemoryInStream source(data, static_cast<std::int32_t>(size));
    return std::make_unique<GANativeJPXDecodeStream>(source);
  });
  return 0;
}
