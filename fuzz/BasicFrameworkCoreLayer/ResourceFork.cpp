// Any bytes as a resource fork: lists every resource that it claims to hold, up to a number.

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GResourceFork.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GMemoryInStream memory(data, static_cast<std::int32_t>(size));
  try {
    GResourceFork fork(memory);
    int rest = 1000;
    for (std::uint16_t i = 0; i < fork.GetMap().typeCount; ++i) {
      const GResourceType type = fork.GetType(i);
      for (std::uint32_t k = 0; k < type.resourceCount && --rest > 0; ++k) fork.GetResource(type, k);
    }
  } catch (const GSimpleException&) {
  }
  return 0;
}
