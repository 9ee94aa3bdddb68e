/*
 * Sets up the shared item for foreign colours with grey and RGB as the allowed ones, and registers
 * it. The behaviour is that of the base class; only the numbers and texts are given here.
 */
#include "MutatorLayer/itemcore/GpetForeignColorItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports colours that are neither device grey nor device RGB, and can convert them.
class GpetColorNonGrayOrRGBUsed final : public GpetItem<71, GpetForeignColorItem> {
 public:
  GpetColorNonGrayOrRGBUsed()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1007,
                  .oldItem = 10000},
                 GpetAllowedColors::kGrayAndRGB, 11086, 10200, Texts{kOthersAreUsed, kConvert}) {}

 private:
  static inline const GText kName{204669, "Colors other than gray and RGB are used"};
  static inline const GText kDescription{203560, "Documents for the screen need only gray and RGB."};
  // Has the same words as the name but a number of its own, so a change to one does not reach the
  // other.
  static inline const GText kOthersAreUsed{201310, "Colors other than gray and RGB are used"};
  static inline const GText kConvert{201330, "Convert to gray and RGB"};
};

const GpetRegistration<GpetColorNonGrayOrRGBUsed> kRegisterColorNonGrayOrRGBUsed;

}  // namespace
