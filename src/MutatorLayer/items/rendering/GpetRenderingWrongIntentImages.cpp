#include "MutatorLayer/itemcore/GpetWrongIntentItem.h"

namespace {

// Reports images with a rendering intent that they must not have, and can give them another.
class GpetRenderingWrongIntentImages final : public GpetItem<80, GpetWrongIntentItem> {
 public:
  GpetRenderingWrongIntentImages()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1013,
                  .oldItem = 16011},
                 Facts{/*forImages=*/true, {16009, 16012}, {16010, 16013}, {16011, 16207}, {16012, 16208}, kHeading}) {}

 private:
  static inline const GText kName{204681, "Wrong rendering intent of images"};
  static inline const GText kDescription{203785, "Photographs may lose detail when their colors are converted."};
  static inline const GText kHeading{201622, "Rendering intent of images"};
};

const GpetRegistration<GpetRenderingWrongIntentImages> kRegisterRenderingWrongIntentImages;

}  // namespace
