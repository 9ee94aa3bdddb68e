/*
 * Supplies GpetPermissionItem with the facts for the edit permission and has no methods beyond the
 * constructor. The texts are defined before the registration object, so they are initialized ahead
 * of it.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows changing the content, or does not.
class GpetSecurityEditingContent final : public GpetItem<23, GpetPermissionItem> {
 public:
  // The permission here is kEdit; annotations and form fields have items with permissions of their
  // own.
  GpetSecurityEditingContent()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kEdit, 3052, kAllowed, 5013, 5014, kHeading}) {}

 private:
  static inline const GText kName{204633, "Document security: changing content"};
  static inline const GText kDescription{203467, "Whether the content may be corrected before print."};
  static inline const GText kHeading{200425, "Changing content"};
};

const GpetRegistration<GpetSecurityEditingContent> kRegisterSecurityEditingContent;

}  // namespace
