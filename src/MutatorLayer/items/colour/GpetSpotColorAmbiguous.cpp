/*
 * Leaves the whole comparison of names and looks to a shared colour step and adds only the texts
 * and the old keys. The item has no settings, so its one check and its one line of description do
 * not depend on the profile, and it adds no fix.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports spot colours that have one name and several looks, or one look and several names.
class GpetSpotColorAmbiguous final : public GpetItem<61> {
 public:
  GpetSpotColorAmbiguous()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1009,
                  .oldItem = 12016}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override { GpetCheckAmbiguousSpotColors(list); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204660, "Ambiguous spot colors"};
  static inline const GText kDescription{203764, "One ink may end up on several plates, or two inks on one."};
  static inline const GText kLine{201513, "Names and alternate colors of spot colors do not agree"};
};

const GpetRegistration<GpetSpotColorAmbiguous> kRegisterSpotColorAmbiguous;

}  // namespace
