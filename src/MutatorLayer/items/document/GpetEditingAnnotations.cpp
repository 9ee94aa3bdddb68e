/*
 * Ties the annotate permission to GpetPermissionItem by passing it a set of facts, and adds no
 * behaviour of its own. The class is local to this namespace, so the registration object is its
 * only link to the program.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows editing annotations, or does not.
class GpetEditingAnnotations final : public GpetItem<24, GpetPermissionItem> {
 public:
  // Facts is filled by position: kHeading has to stay sixth and the closing true seventh.
  GpetEditingAnnotations()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kAnnotate, 3053, kAllowed, 5015, 5016, kHeading, true}) {}

 private:
  static inline const GText kName{204629, "Document security: editing annotations"};
  static inline const GText kDescription{203469, "Whether readers may add comments and change them."};
  static inline const GText kHeading{200435, "Editing annotations"};
};

const GpetRegistration<GpetEditingAnnotations> kRegisterEditingAnnotations;

}  // namespace
