/*
 * Adds one step for all pages that does away with their scaling factors in the way method_ names.
 * The variant of the standard decides whether large pages may keep theirs.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/fixes/pages/GOVRemoveScalingFactor.h"

namespace {

// Builds the scaling factors of pages into them, or takes them away.
class GpetFixPageScaling final : public GpetFixItem<kGpetFixPageScaling> {
 public:
  GpetFixPageScaling() : GpetItem({.name = kName}) {}

 private:
  enum Method : std::int32_t { kApply, kRemove };

  GpetChoice<Method> method_{this, 30024, "Method", "apply remove", kApply};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // PDF/X-4 and the PDF/A variants from k2a on allow the factor. The comparison relies on the
    // variants that forbid it being numbered below k2a.
    const bool allowsFactor = IsPDFX() ? IsPDFX4() : GetVariant() >= static_cast<std::int32_t>(GpetPDFAVariant::k2a);
    list.All();
    // Anything but kApply removes the factor without working it into the page.
    auto& fix = list.Fix<GOVRemoveScalingFactor>(/*apply=*/method_ == kApply);
    if (allowsFactor) fix.KeepOnLargePages();
  }
  Imported ImportOldKeys(GmProfile& old) override {
    return IsPDFX() ? ImportOldFix(old, {37231}, {{&method_, 37232}}) : ImportOldFix(old, {40250}, {{&method_, 40251}});
  }
  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetRepairText;
    lines.Fix(method_ == kApply ? kApplyScaling : kRemoveScaling, kPageScaling);
  }

  static inline const GText kName{204694, "Scaling factor of pages"};
};

const GpetRegistration<GpetFixPageScaling> kRegisterFixPageScaling;

}  // namespace
