// Any text as the program of a calculator function: it is refused, or runs the same way twice.

#include <cstdlib>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/functions/GOCalculator.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GBuffer text = GBuffer::FromData(data, static_cast<std::int32_t>(size));
  GMemoryInStream stream(text);
  try {
    const GOCalculator program(stream);
    GTable<double> first{0.25, -1e300, 3}, second = first;
    program.Run(first, 2);
    program.Run(second, 2);
    if (std::memcmp(first.begin(), second.begin(), 2 * sizeof(double)) != 0) std::abort();
  } catch (const GException& failure) {
    if (failure.GetCode() != GOCalculator::kInvalid) std::abort();
  }
  return 0;
}
