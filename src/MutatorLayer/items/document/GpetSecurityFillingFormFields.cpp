/*
 * Hands the permission to fill in forms to GpetPermissionItem, which does the work for it. What
 * sets this item apart from its siblings is its facts and its three texts, nothing else.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows filling in form fields, or does not.
class GpetSecurityFillingFormFields final : public GpetItem<25, GpetPermissionItem> {
 public:
  // The numbers and the permission are given by position, so their order has to follow that of
  // Facts.
  GpetSecurityFillingFormFields()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kFillForms, 3054, kAllowed, 5017, 5018, kHeading}) {}

 private:
  static inline const GText kName{204632, "Document security: filling in form fields"};
  static inline const GText kDescription{203470, "Whether readers may fill in form fields and sign."};
  static inline const GText kHeading{200440, "Filling in form fields"};
};

const GpetRegistration<GpetSecurityFillingFormFields> kRegisterSecurityFillingFormFields;

}  // namespace
