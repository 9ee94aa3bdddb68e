/*
 * Checks for black that is not made of black ink alone and can replace it by plain black. Both
 * steps are shared functions; this item adds the switch and the texts. The check is added whether
 * or not the fix is on.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports blacks that are mixed from several inks or from RGB, and can make them plain black.
class GpetColorImpureBlack final : public GpetItem<52> {
 public:
  GpetColorImpureBlack()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1008, .oldItem = 11011}) {}

 private:
  GpetBool fix_{this, 11008, "Fix", false, 11205};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The colour type is the one thing that separates this check from that for grey, which calls
    // the same function.
    GpetCheckImpure(list, GOVSelectColorType::kImpureBlack);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Black has a fix function of its own, so no colour type is passed, unlike in the check.
    if (fix_) GpetFixImpureBlack(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    lines.FixIf(fix_, kPurify);
  }

  static inline const GText kName{204652, "Impure black"};
  static inline const GText kDescription{203578,
                                         "Black of several inks gets colored edges when the plates are not aligned."};
  static inline const GText kIsUsed{201461, "Black is mixed from several inks or from RGB"};
  static inline const GText kPurify{201447, "Replace it by plain black"};
};

const GpetRegistration<GpetColorImpureBlack> kRegisterColorImpureBlack;

}  // namespace
