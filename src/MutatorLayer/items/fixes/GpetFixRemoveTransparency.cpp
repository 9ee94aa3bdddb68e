/*
 * Collects transparent objects, the users of these and the pages, and gives them all to one step
 * that makes them opaque. That step is then tuned by what else holds: whether the profile also has
 * the spot colour fix switched on, and whether the standard is PDF/X.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeRemoveTrans.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"

namespace {

// Makes transparent objects opaque.
class GpetFixRemoveTransparency final : public GpetFixItem<kGpetFixRemoveTransparency> {
 public:
  GpetFixRemoveTransparency() : GpetItem({.name = kName, .description = kDescription}) {}

 private:
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    list.Select<GOVSelectTransparency>();
    AppendScopeSelectorsVariants4And5(list);
    GpetAddUsers(list);
    // Pages join after the scope selectors, so that a chosen scope does not narrow them.
    list.Or<GOVSelectType>(GOVKinds::kPage);  // the groups of pages go too
    GOVChangeRemoveTrans& fix = list.Fix<GOVChangeRemoveTrans>();
    // This looks at another item of the profile, so the outcome here can change although no
    // setting of this item did.
    if (GpetIsSwitchOn(profile, kGpetColorSpotColor, kGpetSpotColorFix)) fix.ExpectNoSpotInks();
    if (IsPDFX()) fix.ExpectPDFX();
    list.Pop();
  }
  Imported ImportOldKeys(GmProfile& old) override { return ImportOldFix(old, {IsPDFX() ? 37246 : 40254}); }
  void Describe(GpetItemDescription& lines) const override { lines.Fix(GpetRepairText::kRemoveTransparency); }

  static inline const GText kName{204698, "Removal of transparency"};
  static inline const GText kDescription{203889, "Objects become opaque, which can hide what lies beneath."};
};

const GpetRegistration<GpetFixRemoveTransparency> kRegisterFixRemoveTransparency;

}  // namespace
