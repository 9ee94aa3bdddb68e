/*
 * Adds a check for transparency of any object and, if the fix is on, the steps that remove it. The
 * check runs with or without the fix, and the description follows the same switch.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/checks/transparency/GOVCheckTransparency.h"

namespace {

// Reports and removes transparency.
class GpetTransparency final : public GpetItem<kGpetTransparency> {
 public:
  GpetTransparency()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1014,
                  .oldItem = 17000}) {}

 private:
  // Its number is a shared constant because GpetTransparencyBlendingCS looks up this switch in the
  // profile and leaves out its own fix when this one is on. Another number here must reach that
  // test too.
  GpetBool fix_{this, kGpetTransparencyFix, "Fix", false, 17200};

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckTransparency>(); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetRemoveTransparency(list);
  }
  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    lines.FixIf(fix_, GpetRepairText::kRemoveTransparency);
  }

  static inline const GText kName{204706, "Transparency"};
  static inline const GText kDescription{
      203830,
      "Flattening before print may change colors. The fix makes objects opaque, which can hide what lies beneath."};
  static inline const GText kIsUsed{201910, "Transparency is used"};
};

const GpetRegistration<GpetTransparency> kRegisterTransparency;

}  // namespace
