/*
 * Looks inside a chosen page box for the colour that prints on all plates, and on request replaces
 * it there. Both steps are shared helpers that get the box directly, so no selection is made here.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports objects in a page box that print on all plates, as registration marks do, and can make them black.
class GpetColorSpotColorAll final : public GpetItem<59> {
 public:
  GpetColorSpotColorAll()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1009, .oldItem = 12003}) {}

 private:
  GpetPageBox box_{this, 11019, "PageBox", GpetBox::kTrim, 12004};
  GpetBool fix_{this, 11058, "Fix", false, 12201};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    GpetCheckRegistrationColor(list, box_.GetType());
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Gets the same box as the check, so marks outside of it keep their colour.
    if (fix_) GpetRemoveRegistrationColor(list, box_.GetType());
  }

  void Describe(GpetItemDescription& lines) const override {
    // The text ends in "inside the", and the name of the box completes it.
    lines.Check(kIsUsed, GpetKindMessageText(box_.GetType()));
    lines.FixIf(fix_, kRemap);
  }

  // Only the box decides; whether an item also has the fix switched on makes no difference.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, box_); }

  static inline const GText kName{204658, "Spot color All is used"};
  static inline const GText kDescription{203761, "What prints on all plates is meant for marks beside the page."};
  static inline const GText kIsUsed{201520, "Spot color All is used inside the"};
  static inline const GText kRemap{201571, "Replace the spot color All by gray"};
};

const GpetRegistration<GpetColorSpotColorAll> kRegisterColorSpotColorAll;

}  // namespace
