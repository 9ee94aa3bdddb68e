#include "MutatorLayer/itemcore/GpetWrongIntentItem.h"

namespace {

// Reports text and line art with a rendering intent that they must not have, and can give them another.
class GpetRenderingWrongIntentText final : public GpetItem<79, GpetWrongIntentItem> {
 public:
  GpetRenderingWrongIntentText()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1013,
                  .oldItem = 16008},
                 Facts{/*forImages=*/false, {16005, 16009}, {16006, 16010}, {16007, 16205}, {16008, 16206}, kHeading}) {
  }

 private:
  static inline const GText kName{204680, "Wrong rendering intent of text and line art"};
  static inline const GText kDescription{203784, "House colors may change when they are converted."};
  static inline const GText kHeading{201618, "Rendering intent of text and line art"};
};

const GpetRegistration<GpetRenderingWrongIntentText> kRegisterRenderingWrongIntentText;

}  // namespace
