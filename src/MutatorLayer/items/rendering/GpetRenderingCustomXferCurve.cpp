/*
 * Extends GpetObjectKindItem, which deals with the choice of objects, by a method: the functions
 * are removed or applied. CreateFixes lets the base class go ahead for a known method, and
 * CreateFix then picks the step. Two old keys, one per method, are turned into fix_ and method_ on
 * import.
 */
#include "MutatorLayer/itemcore/GpetObjectKindItem.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/checks/rendering/GOVCheckTransfer.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveTR.h"

namespace {

// Reports custom transfer functions, and can remove them or work them into the colours.
class GpetRenderingCustomXferCurve final : public GpetItem<75, GpetObjectKindItem> {
 public:
  GpetRenderingCustomXferCurve()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .oldSection = 1013,
                  .oldItem = 16000,
                  .moreOldKeys = {kOldRemove, kOldApply}},
                 Facts{16000, 16001, 16002, kNoOldKey, kHeading, kRepair}) {}

 private:
  enum Method : std::int32_t { kRemove, kApply };
  static constexpr std::int32_t kOldRemove = 16200, kOldApply = 16201;

  GpetChoice<Method> method_{this, 16003, "FixMethod", "remove apply", kRemove};

  void CreateCheck(GpetList& list, GOVPurpose purpose) const override { list.Check<GOVCheckTransfer>(purpose); }
  // CreateFix treats whatever is not kRemove as kApply. This test keeps a value outside the two
  // from being applied by that route: it adds no fix at all.
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    if (method_ == kRemove || method_ == kApply) GpetObjectKindItem::CreateFixes(profile, list);
  }
  void CreateFix(GpetList& list, GOVPurpose purpose) const override {
    if (method_ == kRemove) {
      list.Fix<GOVChangeRemoveTR>(purpose);
    } else {
      GpetApplyTransferCurves(list, purpose);
    }
  }

  void ImportMoreOldKeys(GmProfile& old) override {
    const bool remove = GmtIsOldKeySet(old, kOldRemove), apply = GmtIsOldKeySet(old, kOldApply);
    // The fix is on if exactly one of the two old keys is set. Apply alone gives kApply, remove
    // alone gives kRemove; both or neither turn the fix off and leave kRemove as the method.
    fix_.Set(remove != apply);
    method_.Set(apply && !remove ? kApply : kRemove);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kHeading, GpetScopeMessageText(objects_));
    if (!fix_) return;
    GLngMessage repair = GLngMessage(kRepair).AddArgMessage(GpetScopeMessageText(objects_));
    // The texts stand in the order of the enum, removed before applied. If Pick yields an empty
    // text, the repair line goes without this addition.
    if (const GText method = method_.Pick({GpetRepairText::kTransfersRemoved, GpetRepairText::kTransfersApplied}))
      repair.Append(GLngMessage(method));
    lines.Fix(repair);
  }

  static inline const GText kName{204672, "Custom transfer function"};
  static inline const GText kDescription{203780, "It makes the print lighter or darker than what is seen on screen."};
  static inline const GText kHeading{201610, "Custom transfer function is used for"};
  static inline const GText kRepair{201676, "Custom transfer functions of %1"};
};

const GpetRegistration<GpetRenderingCustomXferCurve> kRegisterRenderingCustomXferCurve;

}  // namespace
