/*
 * Checks for grey that is not made of black ink alone and can replace it by plain grey. It is
 * built like the item for black, with its own switch, so a profile may repair one and just report
 * the other.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports greys that are mixed from several inks or from RGB, and can make them plain grey.
class GpetColorImpureGray final : public GpetItem<51> {
 public:
  GpetColorImpureGray()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1008, .oldItem = 11010}) {}

 private:
  GpetBool fix_{this, 11007, "Fix", false, 11204};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // Has to name grey here: with the type for black, the check and the fix below would speak of
    // different colours.
    GpetCheckImpure(list, GOVSelectColorType::kImpureGray);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetFixImpureGray(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    lines.FixIf(fix_, kPurify);
  }

  static inline const GText kName{204651, "Impure gray"};
  static inline const GText kDescription{203577, "Gray of several inks gets a tinge when the press is not in balance."};
  static inline const GText kIsUsed{201460, "Gray is mixed from several inks or from RGB"};
  static inline const GText kPurify{201446, "Replace it by plain gray"};
};

const GpetRegistration<GpetColorImpureGray> kRegisterColorImpureGray;

}  // namespace
