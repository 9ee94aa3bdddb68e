/*
 * Gives the shared permission item its permission, keys and texts for accessibility and overrides
 * none of its methods. How the check is made and described is thus settled in the base class, and
 * a change there can reach the item for copying as well.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows programs to read them aloud, or does not.
class GpetContentAccessibility final : public GpetItem<22, GpetPermissionItem> {
 public:
  GpetContentAccessibility()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kAccessibility, 3051, kAllowed, 5011, 5012, kHeading, true}) {}

 private:
  static inline const GText kName{204624, "Document security: accessibility"};
  static inline const GText kDescription{203471, "Whether programs may read the text to people who can't see it."};
  static inline const GText kHeading{200445, "Accessibility of the content"};
};

const GpetRegistration<GpetContentAccessibility> kRegisterContentAccessibility;

}  // namespace
