/*
 * Ties the permission for high-quality printing to GpetPermissionItem, and leaves checks and
 * description to that base. Only the facts and texts are given here, and the registration object
 * makes the item known.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows printing in high resolution, or does not.
class GpetHighResolutionPrinting final : public GpetItem<20, GpetPermissionItem> {
 public:
  // This item is set up with kNotAllowed, as the one for plain printing is, while the items for
  // editing have kAllowed.
  GpetHighResolutionPrinting()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kPrintHighQuality, 3049, kNotAllowed, 5007, 5008, kHeading, true}) {}

 private:
  static inline const GText kName{204621, "Document security: high-resolution printing"};
  static inline const GText kDescription{203466, "Without this permission a document prints as a coarse picture."};
  static inline const GText kHeading{200423, "High-resolution printing"};
};

const GpetRegistration<GpetHighResolutionPrinting> kRegisterHighResolutionPrinting;

}  // namespace
