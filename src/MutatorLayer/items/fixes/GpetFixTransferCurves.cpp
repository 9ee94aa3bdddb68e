/*
 * Removes transfer functions in one step, or in two if they are to be applied first. Applying has
 * to come before removal, which would leave nothing to apply. The variant of the standard decides
 * whether default transfers may stay, and import folds two old keys into the one choice.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveTR.h"

namespace {

// Removes transfer functions, worked into the colours before or not.
class GpetFixTransferCurves final : public GpetFixItem<kGpetFixTransferCurves> {
 public:
  GpetFixTransferCurves() : GpetItem({.name = kName}) {}

 private:
  enum Method : std::int32_t { kRemove, kApply };

  GpetChoice<Method> method_{this, 30031, "Method", "remove apply", kApply};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    const bool allowsDefault = IsPDFX() ? IsPDFX4() : GetVariant() >= static_cast<std::int32_t>(GpetPDFAVariant::k2a);
    list.All();
    AppendScopeSelectorsVariants4And5(list);
    if (method_ == kApply) GpetApplyTransferCurves(list, kGOVForAll);
    // A method outside the enum adds no step at all.
    if (method_ == kApply || method_ == kRemove) {
      list.Fix<GOVChangeRemoveTR>(allowsDefault ? kGOVForNonDefaultTransfers : kGOVForAllTransfers);
    }
  }

  Imported ImportOldKeys(GmProfile& old) override {
    const std::int32_t applies = IsPDFX() ? 37240 : 40253, removes = IsPDFX() ? 37239 : 40252;
    // Read before ImportOldFix, which may take the keys out of the old profile.
    const Method method = GmtIsOldKeySet(old, applies) ? kApply : kRemove;  // both: they go once they are applied
    const Imported result = ImportOldFix(old, {applies, removes});
    // With neither key set, method is kRemove merely because applies is missing. Leaving method_
    // alone in that case keeps its default, kApply.
    if (result != kNothing) method_.Set(method);
    return result;
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetRepairText;
    lines.Fix(kHeading);
    // Pick has no fallback here, so an unknown method gives an empty text and no line.
    if (const GText word = method_.Pick({kTransfersRemoved, kTransfersApplied})) lines.Fix(word);
  }

  static inline const GText kName{204693, "Transfer functions"};
  static inline const GText kHeading{204302, "Transfer functions"};
};

const GpetRegistration<GpetFixTransferCurves> kRegisterFixTransferCurves;

}  // namespace
