// Any bytes through every encoder and its decoder.

#include "BasicFrameworkCoreLayer/codecs/GASCII85Stream.h"
#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/codecs/GPNGPredictor.h"
#include "BasicFrameworkCoreLayer/codecs/GRunLengthStream.h"
#include "BasicFrameworkCoreLayer/codecs/GTIFFPredictor.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  FuzzInput input(data, size);
  // The shape is kept within what the encoders and decoders are meant to undo: 1 to 256 columns
  // and 1 to 5 colors.
  const std::int32_t columns = input.TakeByte() + 1;
  const std::int32_t colors = input.TakeByte() % 5 + 1;
  // The remainder is taken before the shift, so this is 1, 2, 4, 8 or 16: a byte of 7 leaves 2 and
  // gives 4 bits.
  const std::int32_t bits = 1 << input.TakeByte() % 5;
  const GBuffer raw = input.TakeRest();
  // Takes an encoder that is already wrapped in its decoder, reads it to the end and demands the
  // raw bytes back, also when there are none.
  const auto check = [&](std::unique_ptr<GInStream> stream) {
    GBuffer all;
    if (!ReadAllOf(*stream, 777, all) || all != raw) std::abort();
  };
  const auto source = [&] { return std::make_unique<GMemoryInStream>(raw); };
  check(std::make_unique<GHexDecode>(std::make_unique<GHexEncode>(source(), true)));
  check(std::make_unique<GASCII85Decode>(std::make_unique<GASCII85Encode>(source())));
  check(std::make_unique<GRunLengthDecode>(std::make_unique<GRunLengthEncode>(source())));
  // The second argument becomes 1, 2, 4, 8 or, for 16 bits, 6.
  check(std::make_unique<GFlateDecode>(std::make_unique<GFlateEncode>(source(), bits % 10)));
  check(std::make_unique<GTIFFPred2Decode>(std::make_unique<GTIFFPred2Encode>(source(), columns, colors, bits), columns,
                                           colors, bits));
  // The bit streams are tried with 1, 2, 4 and 8 bits only.
  if (bits < 16) check(std::make_unique<GBitCompressor>(std::make_unique<GBitExpander>(source(), bits), bits));
  // One decoder undoes all five PNG filters. It is not told which one was used and has to take
  // that from the filter type in front of each row.
  const auto undo = [&](std::unique_ptr<GInStream> filtered) {
    check(std::make_unique<GPNGOptiDecode>(std::move(filtered), columns, colors, bits));
  };
  undo(std::make_unique<GPNGNoneEncode>(source(), columns, colors, bits));
  undo(std::make_unique<GPNGSubEncode>(source(), columns, colors, bits));
  undo(std::make_unique<GPNGUpEncode>(source(), columns, colors, bits));
  undo(std::make_unique<GPNGAvgEncode>(source(), columns, colors, bits));
  undo(std::make_unique<GPNGPaethEncode>(source(), columns, colors, bits));
  return 0;
}
