/*
 * Describes transparent objects that overprint to GpetTransparentObjectsItem, the base that does
 * the work. The class overrides nothing: all that sets it apart goes through Facts, namely the
 * numbers of its settings, the kind of objects, the name "SetKnockout" and the two texts. A change
 * in behaviour for this item alone would need an override or another fact.
 */
#include "MutatorLayer/itemcore/GpetTransparentObjectsItem.h"

namespace {

// Reports transparent objects that overprint.
class GpetTransparencyWithOverprint final : public GpetItem<83, GpetTransparentObjectsItem> {
 public:
  GpetTransparencyWithOverprint()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1014, .oldItem = 17002},
                 Facts{17003, 17203, 17004, 17204, "SetKnockout", GpetTransparentObjects::kWithOverprint, kProblem,
                       kKnockout}) {}

 private:
  static inline const GText kName{204679, "Transparency with overprint"};
  static inline const GText kDescription{203832,
                                         "Flattening may lose the overprint, and change what is printed. The fix makes "
                                         "objects opaque, which can hide what lies beneath."};
  static inline const GText kProblem{201914, "Transparent object overprints"};
  static inline const GText kKnockout{201936, "Set the object to knockout"};
};

const GpetRegistration<GpetTransparencyWithOverprint> kRegisterTransparencyWithOverprint;

}  // namespace
