// Any bytes as filtered rows of any shape, for both kinds of predictors.

#include "BasicFrameworkCoreLayer/codecs/GPNGPredictor.h"
#include "BasicFrameworkCoreLayer/codecs/GTIFFPredictor.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  FuzzInput input(data, size);
  // The shape is taken before the rows, and both decoders get the same one.
  const std::int32_t columns = input.TakeNumber();
  const std::int32_t colors = input.TakeNumber();
  // Any depth from 0 to 255 passes, so the decoders also meet shapes that no real file has.
  const std::int32_t bits = input.TakeByte();
  const GBuffer rows = input.TakeRest();
  // A new stream for each decoder, since each owns its source and has to start at the first byte.
  const auto source = [&] { return std::make_unique<GMemoryInStream>(rows); };
  TryStream([&] { return std::make_unique<GPNGOptiDecode>(source(), columns, colors, bits); });
  TryStream([&] { return std::make_unique<GTIFFPred2Decode>(source(), columns, colors, bits); });
  return 0;
}
