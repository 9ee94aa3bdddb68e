/*
 * Adds the check for white text that overprints, and the step that makes it knock out if the fix
 * is switched on. The steps come from the functions of GpetTextSteps.h, and the one switch steers
 * both the fix and its line in the description.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetTextSteps.h"

namespace {

// Reports white text that overprints, and so vanishes; and can let it knock out.
class GpetTextWhiteText final : public GpetItem<105> {
 public:
  GpetTextWhiteText() : GpetItem({.name = kName, .description = kDescription, .oldSection = 1019, .oldItem = 22008}) {}

 private:
  GpetBool fix_{this, 22006, "Fix", false, 22201};

  // Does not depend on fix_, so the problem is reported even when it will also be repaired.
  void CreateChecks(const GmProfile&, GpetList& list) const override { GpetCheckWhiteText(list); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetKnockOutWhiteText(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kLine);
    lines.FixIf(fix_, kRepair);
  }

  static inline const GText kName{204710, "White text overprints"};
  static inline const GText kDescription{203668, "White text that overprints vanishes in print."};
  static inline const GText kLine{202425, "White text does not knock out"};
  static inline const GText kRepair{202453, "Set white text to knockout"};
};

const GpetRegistration<GpetTextWhiteText> kRegisterTextWhiteText;

}  // namespace
