/*
 * Sets up an item for calibrated RGB, with its behaviour inherited from GpetColorConversionItem.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports calibrated RGB colours and can convert them to CMYK.
class GpetColorCalRGB final : public GpetItem<54, GpetColorConversionItem> {
 public:
  // The old keys 1008, 11001 and 11201 also belong to the item for calibrated grey, which is why
  // sharesOldKeys is set here. The new tag 11004 is its own, so after import the two fixes can be
  // switched separately.
  GpetColorCalRGB()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1008,
                  .oldItem = 11001},
                 Colors{.type = GOVSelectColorType::kCalibratedRGB, .alsoInGroups = true}, kIsUsed,
                 Fix{.tag = 11004, .oldKey = 11201, .family = GOVColorRemapData::kCalRGB, .sharesOldKeys = true}) {}

 private:
  static inline const GText kName{204654, "Calibrated RGB is used"};
  static inline const GText kDescription{203587,
                                         "RGB colors must be converted before print, and may then look different."};
  static inline const GText kIsUsed{201472, "Calibrated RGB is used"};
};

const GpetRegistration<GpetColorCalRGB> kRegisterColorCalRGB;

}  // namespace
