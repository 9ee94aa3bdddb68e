// Small images of every layout through each of the streams that change them; the source may end anywhere.

#include "BasicFrameworkCoreLayer/images/GImageBitExpander.h"
#include "BasicFrameworkCoreLayer/images/GImageChannelDataRemap.h"
#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "BasicFrameworkCoreLayer/images/GImageUnsharpMask.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  FuzzInput input(data, size);
  // An inverting curve, 0 to 65535 and back. It is static because filling 65536 entries for each
  // input would be slow.
  static const GImageChannelDataRemap::Curve kCurve = [] {
    GImageChannelDataRemap::Curve curve;
    for (std::int32_t i = 0; i < 65536; ++i) curve.Append(static_cast<std::uint16_t>(65535 - i));
    return curve;
  }();
  const auto take = [&input](std::int32_t limit) { return input.TakeByte() % limit; };
  // Braces evaluate from left to right, so each byte has a fixed role. The first two sizes are 1
  // to 50, the others 1 to 90.
  const std::int32_t sizes[] = {1 + take(50), 1 + take(50), 1 + take(90), 1 + take(90)};
  // Gives 1 to 5 components, 1, 2, 4, 8 or 16 bits, and a kind from 0 to 8.
  const std::int32_t components = 1 + take(5), bits = 1 << take(5), kind = take(9);
  const GImageLayout layout(sizes[0], sizes[1], components, bits);
  const GBuffer samples = input.TakeRest();
  // The return type is spelled out because the branches make pointers to different classes.
  TryStream([&]() -> std::unique_ptr<GInStream> {
    auto source = std::make_unique<GMemoryInStream>(samples);
    switch (kind) {
      case 0:
        return std::make_unique<GImageBitExpander>(std::move(source), layout);
      case 1:
        return std::make_unique<GImageChannelDataRemap>(std::move(source), layout,
                                                        GTable<const GImageChannelDataRemap::Curve*>{nullptr, &kCurve});
      case 2:
        // The last size serves as a fraction here, from 0.125 to 11.25.
        return std::make_unique<GImageUnsharpMask>(std::move(source), layout, sizes[2], sizes[3] / 8.0, components);
      default:
        // Kinds 3 to 8 become the resample methods 0 to 5, so a new method needs a larger limit
        // for kind.
        return std::make_unique<GImageResampler>(std::move(source), layout, sizes[2], sizes[3],
                                                 static_cast<GImageResampleMethod>(kind - 3));
    }
  });
  return 0;
}
