/*
 * Sets up an item for calibrated grey; checking, conversion and description come from
 * GpetColorConversionItem.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports calibrated greys and can convert them to CMYK.
class GpetColorCalGray final : public GpetItem<55, GpetColorConversionItem> {
 public:
  // The type serves the search and the family the conversion, so the two must name the same kind
  // of colour. Old section, item and fix key are the same as in the item for calibrated RGB, so
  // one old entry feeds both.
  GpetColorCalGray()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1008,
                  .oldItem = 11001},
                 Colors{.type = GOVSelectColorType::kCalibratedGray, .alsoInGroups = true}, kIsUsed,
                 Fix{.tag = 11009, .oldKey = 11201, .family = GOVColorRemapData::kCalGray}) {}

 private:
  static inline const GText kName{204655, "Calibrated gray is used"};
  static inline const GText kDescription{203586,
                                         "Calibrated gray may be printed with all inks instead of black alone."};
  static inline const GText kIsUsed{201473, "Calibrated gray is used"};
};

const GpetRegistration<GpetColorCalGray> kRegisterColorCalGray;

}  // namespace
