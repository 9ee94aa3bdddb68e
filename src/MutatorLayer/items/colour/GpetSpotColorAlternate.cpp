/*
 * Supplies one check and one fix to a base class for items that pair the two. Neither method looks
 * at a setting here, so whether the fix applies is decided outside them. The constructor hands
 * over the keys and the two texts.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotAltSpace.h"
#include "PDFObjectActions/fixes/spots/GOVChangeConvertAltToCMYK.h"

namespace {

// Reports spot colours whose alternate space is neither CMYK nor gray, and can convert that to CMYK.
class GpetSpotColorAlternate final : public GpetItem<62, GpetCheckAndFixItem> {
 public:
  GpetSpotColorAlternate()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1009,
                  .oldItem = 12017},
                 Switch{11060, 12203, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckSpotAltSpace>(); }
  // Gray is left alone because the item counts it as good: a gray alternate stays gray and is not
  // turned into CMYK.
  void CreateFix(GpetList& list) const override { list.Fix<GOVChangeConvertAltToCMYK>(/*ignoreGray=*/true); }

  static inline const GText kName{204661, "Alternate color space of spot colors"};
  static inline const GText kDescription{203765,
                                         "A spot color that is not printed as such is replaced by the alternate."};
  static inline const GText kProblem{201527, "Alternate color space of a spot color is neither CMYK nor gray"};
  static inline const GText kRepair{201590, "Convert alternate color spaces to CMYK"};
};

const GpetRegistration<GpetSpotColorAlternate> kRegisterSpotColorAlternate;

}  // namespace
