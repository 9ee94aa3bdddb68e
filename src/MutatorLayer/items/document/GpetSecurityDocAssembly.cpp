/*
 * Ties the assembly permission to GpetPermissionItem by its facts and texts, and leaves all
 * behaviour to that base. The registration object at the end makes the item known.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows adding, turning and removing pages, or does not.
class GpetSecurityDocAssembly final : public GpetItem<26, GpetPermissionItem> {
 public:
  // Facts ends with the heading here, so the member after it keeps its default value.
  GpetSecurityDocAssembly()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kAssemble, 3055, kAllowed, 5019, 5020, kHeading}) {}

 private:
  static inline const GText kName{204635, "Document security: document assembly"};
  static inline const GText kDescription{203472, "Whether pages may be inserted, turned and removed."};
  static inline const GText kHeading{200450, "Document assembly"};
};

const GpetRegistration<GpetSecurityDocAssembly> kRegisterSecurityDocAssembly;

}  // namespace
