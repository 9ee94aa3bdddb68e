/*
 * Treats the stroke and the fill of a path separately, since one may be white and the other not.
 * SelectWhite prepares the selection for one side, and the check or fix that follows is limited to
 * that same side.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"

namespace {

// Reports white line art that overprints, and so vanishes; and can let it knock out.
class GpetLineArtWhiteKnockout final : public GpetItem<142> {
 public:
  GpetLineArtWhiteKnockout() : GpetItem({.name = kName, .description = kDescription}) {}

 private:
  GpetBool fix_{this, 23010, "Fix", false};

  static void SelectWhite(GpetList& list, GOVSide side) {
    // Two selections are made, by type and by tone, and And joins them, so that an object must be
    // a path and be white on the given side.
    list.Select<GOVSelectType>(GOVKinds::kPath);
    GpetSelectTone(list, GpetTone::kWhite, side);
    list.And();
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    for (const GOVSide side : {kGOVStroke, kGOVFill}) {
      SelectWhite(list, side);
      GpetCheckOverprint(list, GOVCheckOverprint::kMustKnockOut, side, GOVElementBits::kPaths, kFound);
    }
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using C = GOVChangeOverprint;
    if (!fix_) return;
    // One pass for each side, with kLeave for the other. A path with a white fill and a black
    // stroke gets knockout for its fill, while the overprint of its stroke stays as it was.
    SelectWhite(list, kGOVFill);
    list.InContext(kChanged, [&] { GpetFixInside<C>(list, C::kKnockout, C::kLeave); });
    SelectWhite(list, kGOVStroke);
    list.InContext(kChanged, [&] { GpetFixInside<C>(list, C::kLeave, C::kKnockout); });
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kLine);
    lines.FixIf(fix_, kRepair);
  }

  static inline const GText kName{204750, "White line art overprints"};
  static inline const GText kDescription{203686, "White line art that overprints vanishes in print."};
  static inline const GText kLine{202575, "White line art does not knock out"};
  static inline const GText kRepair{202576, "Set white line art to knockout"};
  static inline const GText kFound{4310502, "White line art does not knock out"};
  static inline const GText kChanged{4310503, "Changed white line art to knockout"};
};

const GpetRegistration<GpetLineArtWhiteKnockout> kRegisterLineArtWhiteKnockout;

}  // namespace
