/*
 * Sets up the shared item for foreign colours with calibrated grey and RGB as the allowed ones,
 * and registers it. Nothing is overridden here: the check, the conversion and the comparison with
 * other items come from the base class.
 */
#include "MutatorLayer/itemcore/GpetForeignColorItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports colours that are neither calibrated grey nor calibrated RGB, and can convert them.
class GpetColorNonCalibratedColorUsed final : public GpetItem<72, GpetForeignColorItem> {
 public:
  GpetColorNonCalibratedColorUsed()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1007,
                  .oldItem = 10001},
                 GpetAllowedColors::kCalibrated, 11085, 10201, Texts{kOthersAreUsed, kConvert}) {}

 private:
  static inline const GText kName{204668, "Colors other than calibrated ones are used"};
  static inline const GText kDescription{203561, "Only calibrated colors look the same on all screens."};
  static inline const GText kOthersAreUsed{201311, "Colors other than calibrated gray and RGB are used"};
  static inline const GText kConvert{201331, "Convert to calibrated gray and RGB"};
};

// Stands below the class, so that the static texts are set up before the registration is
// constructed.
const GpetRegistration<GpetColorNonCalibratedColorUsed> kRegisterColorNonCalibratedColorUsed;

}  // namespace
