/*
 * Sets up an item that reports indexed colours and changes nothing.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports colours that are taken from a palette.
class GpetColorIndexed final : public GpetItem<56, GpetColorTypeItem> {
 public:
  // The base is GpetColorTypeItem, not the conversion item, so there is no Fix argument. A
  // conversion would need the other base as well as a tag, an old key and a colour family.
  GpetColorIndexed()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1008,
                  .oldItem = 11009},
                 Colors{.type = GOVSelectColorType::kIndexed}, kIsUsed) {}

 private:
  static inline const GText kName{204656, "Indexed color is used"};
  static inline const GText kDescription{203576, "Some older devices print indexed colors wrongly."};
  static inline const GText kIsUsed{201421, "Indexed color is used"};
};

const GpetRegistration<GpetColorIndexed> kRegisterColorIndexed;

}  // namespace
