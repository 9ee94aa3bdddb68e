/*
 * Describes transparent objects in a spot color to the same base as GpetTransparencyWithOverprint,
 * and likewise overrides nothing. The differences lie in Facts: its own numbers, the kind
 * kWithSpotColor, and a second repair that sets objects to overprint instead of knockout. The
 * order of the values there must follow the fields of Facts.
 */
#include "MutatorLayer/itemcore/GpetTransparentObjectsItem.h"

namespace {

// Reports transparent objects in a spot colour.
class GpetTransparencyWithSpotColor final : public GpetItem<82, GpetTransparentObjectsItem> {
 public:
  GpetTransparencyWithSpotColor()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1014, .oldItem = 17001},
                 Facts{17001, 17201, 17002, 17202, "SetOverprint", GpetTransparentObjects::kWithSpotColor, kProblem,
                       kOverprint}) {}

 private:
  static inline const GText kName{204678, "Transparency with spot color"};
  static inline const GText kDescription{203831,
                                         "Flattening may turn the spot color into process colors. The fix makes "
                                         "objects opaque, which can hide what lies beneath."};
  static inline const GText kProblem{201911, "Transparent object uses a spot color"};
  static inline const GText kOverprint{201960, "Set the object to overprint"};
};

const GpetRegistration<GpetTransparencyWithSpotColor> kRegisterTransparencyWithSpotColor;

}  // namespace
