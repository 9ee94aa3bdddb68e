/*
 * Registers an item that looks for one colour type, which covers patterns and shadings together.
 * The base class makes the check from that type and the text for the result.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports patterns and shadings.
class GpetColorPatternShading final : public GpetItem<68, GpetColorTypeItem> {
 public:
  // There is no switch for a fix and no scope for one, as this item only reports.
  GpetColorPatternShading()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1008,
                  .oldItem = 11008},
                 Colors{.type = GOVSelectColorType::kPatternOrShading}, kIsUsed) {}

 private:
  static inline const GText kName{204663, "Patterns or shadings are used"};
  static inline const GText kDescription{203575, "Patterns and shadings may take long to print, or show steps."};
  static inline const GText kIsUsed{201420, "Patterns or shadings are used"};
};

const GpetRegistration<GpetColorPatternShading> kRegisterColorPatternShading;

}  // namespace
