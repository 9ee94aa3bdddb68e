/*
 * Passes the print permission and its texts to GpetPermissionItem, and registers the resulting
 * item. It covers printing as such, while high resolution has a separate permission and item.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows printing, or does not.
class GpetSecurityPrinting final : public GpetItem<19, GpetPermissionItem> {
 public:
  // The closing true is stated because Facts has another default for members left out.
  GpetSecurityPrinting()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kPrint, 3048, kNotAllowed, 5005, 5006, kHeading, true}) {}

 private:
  static inline const GText kName{204634, "Document security: printing"};
  static inline const GText kDescription{203464, "A document that must not be printed is of no use to a print shop."};
  static inline const GText kHeading{200420, "Printing"};
};

const GpetRegistration<GpetSecurityPrinting> kRegisterSecurityPrinting;

}  // namespace
