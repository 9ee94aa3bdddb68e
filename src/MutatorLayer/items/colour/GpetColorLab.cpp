/*
 * Sets up an item for Lab colours, with check and conversion inherited from
 * GpetColorConversionItem.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports Lab colours and can convert them to CMYK.
class GpetColorLab final : public GpetItem<53, GpetColorConversionItem> {
 public:
  // Unlike the items for calibrated and ICC-based colours, this one leaves alsoInGroups at its
  // default. Its old item and fix key are not shared with those items.
  GpetColorLab()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1008,
                  .oldItem = 11002},
                 Colors{.type = GOVSelectColorType::kLab}, kIsUsed,
                 Fix{.tag = 11005, .oldKey = 11202, .family = GOVColorRemapData::kLab}) {}

 private:
  static inline const GText kName{204653, "Lab color is used"};
  static inline const GText kDescription{203572,
                                         "Not every device can print Lab colors, and they may look different on each."};
  static inline const GText kIsUsed{201412, "Lab color is used"};
};

const GpetRegistration<GpetColorLab> kRegisterColorLab;

}  // namespace
