/*
 * Checks ICC-based objects for default colour spaces and can remove these spaces from the
 * document. The check is logged with the stricter state of this item and the one for ICC-based
 * colours, so adding this item to a profile does not soften a report. The fix has the scope kAll
 * and needs no selection.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"
#include "PDFObjectActions/fixes/colour/GOVChangeDefaultColors.h"

namespace {

// Reports objects in default colour spaces, and can remove these. It is as strict as the item for ICC-based colours in
// the same profile.
class GpetColorICCDefaultColorSpaces final : public GpetItem<kGpetColorICCDefaultColorSpaces> {
 public:
  GpetColorICCDefaultColorSpaces()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1010,
                  .oldItem = 35001}) {}

 private:
  GpetBool fix_{this, 11073, "Fix", false, 35003};

  // Walks the states from strict to mild and takes the first that either item has. If this item is
  // a warning and the other an error, the first round already returns the logging for kError.
  GpetLogging GetLogging(const GmProfile& profile) const {
    const auto iccBased = GpetLoadFirstItem(kGpetColorICCBased, profile);
    for (const GpetState state : {GpetState::kError, GpetState::kSignOff, GpetState::kWarning}) {
      // The profile may have no item for ICC-based colours, so the pointer is tested before its
      // state is read.
      if (state == GetState() || (iccBased && state == iccBased->GetState())) return GpetItemLoggingFromState(state);
    }
    // Reached when neither item has one of the three states; the default logging then applies.
    return {};
  }

  void CreateChecks(const GmProfile& profile, GpetList& list) const override {
    GpetSelectICCBased(list);
    list.With(GetLogging(profile)).Check<GOVCheckDefaultColors>();
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) list.Fix<GOVChangeDefaultColors>();
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kAreUsed);
    lines.FixIf(fix_, kRemove);
  }

  static inline const GText kName{204666, "Default color spaces are used"};
  static inline const GText kDescription{203804, "Device colors are then printed as if they were ICC-based."};
  static inline const GText kAreUsed{201718, "Default color spaces are used"};
  static inline const GText kRemove{201733, "Remove default color spaces"};
};

const GpetRegistration<GpetColorICCDefaultColorSpaces> kRegisterColorICCDefaultColorSpaces;

}  // namespace
