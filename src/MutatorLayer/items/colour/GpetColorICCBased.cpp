/*
 * Extends the inherited check for ICC-based colours by one for default colour spaces. That second
 * check depends on the rest of the profile: if it holds an item for default colour spaces, the
 * check is left to that item. The conversion is inherited unchanged.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"

namespace {

// Reports ICC-based colours and can convert them to CMYK. Default colour spaces belong to them, unless the profile has
// an item for those.
class GpetColorICCBased final : public GpetItem<kGpetColorICCBased, GpetColorConversionItem> {
 public:
  GpetColorICCBased()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1008, .oldItem = 11003},
                 Colors{.type = GOVSelectColorType::kICCBased, .alsoInGroups = true}, kIsUsed,
                 Fix{.tag = 11006, .oldKey = 11203, .family = GOVColorRemapData::kICCBased}) {}

 private:
  void CreateChecks(const GmProfile& profile, GpetList& list) const override {
    // The inherited check needs a selection, and this item does not declare the scope kAll that
    // would replace it.
    list.All();
    GpetColorConversionItem::CreateChecks(profile, list);
    // Without this return, a profile with both items would check the default colours twice.
    if (GpetLoadFirstItem(kGpetColorICCDefaultColorSpaces, profile)) return;
    GpetSelectICCBased(list);
    list.Check<GOVCheckDefaultColors>();
  }

  static inline const GText kName{204664, "ICC-based color is used"};
  static inline const GText kDescription{203573, "A device may ignore the profiles and print such colors as it likes."};
  static inline const GText kIsUsed{201413, "ICC-based color is used"};
};

const GpetRegistration<GpetColorICCBased> kRegisterColorICCBased;

}  // namespace
