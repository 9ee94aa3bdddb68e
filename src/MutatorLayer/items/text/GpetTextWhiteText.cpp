#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"

namespace {

// Reports white text that overprints, and so vanishes; and can let it knock out.
class GpetTextWhiteText final : public GpetItem<105> {
 public:
  GpetTextWhiteText() : GpetItem({.name = kName, .description = kDescription, .oldSection = 1019, .oldItem = 22008}) {}

 private:
  GpetBool fix_{this, 22006, "Fix", false, 22201};

  static void SelectWhite(GpetList& list, GOVSide side) {
    list.Select<GOVSelectType>(GOVKinds::kText);
    GpetSelectTone(list, GpetTone::kWhite, side);
    list.And();
  }

  void CreateChecks(const GmProfile& profile, GpetList& list) const override {
    if (fix_ && GpetGeneralFixesEnabled(profile)) return;
    for (const GOVSide side : {kGOVStroke, kGOVFill}) {
      SelectWhite(list, side);
      GpetCheckOverprint(list, GOVCheckOverprint::kMustKnockOut, side, GOVElementBits::kTexts, kFound);
    }
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using C = GOVChangeOverprint;
    if (!fix_) return;
    SelectWhite(list, kGOVFill);
    list.Fix<C>(C::kKnockout, C::kLeave, C::kWhiteText);
    SelectWhite(list, kGOVStroke);
    list.Fix<C>(C::kLeave, C::kKnockout, C::kWhiteText);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kLine);
    lines.FixIf(fix_, kRepair);
  }

  static inline const GText kName{204710, "White text overprints"};
  static inline const GText kDescription{203668, "White text that overprints vanishes in print."};
  static inline const GText kLine{202425, "White text does not knock out"};
  static inline const GText kRepair{202453, "Set white text to knockout"};
  static inline const GText kFound{4310500, "White text does not knock out"};
};

const GpetRegistration<GpetTextWhiteText> kRegisterTextWhiteText;

}  // namespace
