// The first byte tells how long the globals are, which stand before the page.

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/JBIG2Stream.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (size < 1) return 0;
  const std::span<const std::uint8_t> all(data + 1, size - 1);
  const std::size_t globals = std::min<std::size_t>(data[0], all.size());
  JBIG2Stream stream;
  stream.ReadGlobals(all.first(globals));
  stream.ReadPage(all.subspan(globals));
  return 0;
}
