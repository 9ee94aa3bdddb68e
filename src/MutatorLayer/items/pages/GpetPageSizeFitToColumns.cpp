/*
 * Hands an item number, old keys, facts and texts to GpetPageGridItem, with kColumns as the first
 * fact, and overrides no method, so the checking and repairing of the width is left to that base
 * class.
 */
#include "MutatorLayer/itemcore/GpetPageGridItem.h"

namespace {

// Reports pages that are no whole number of columns wide.
class GpetPageSizeFitToColumns final : public GpetItem<39, GpetPageGridItem> {
 public:
  GpetPageSizeFitToColumns()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1004,
                  .oldItem = 7006},
                 Facts{kColumns, 6014, 7007, 6015, 7008, 6036, 6030, 7311, kHeading, kCell, kRepair}) {}

 private:
  static inline const GText kName{204646, "Page size does not fit columns"};
  static inline const GText kDescription{203703, "An advertisement has to fill whole columns."};
  static inline const GText kHeading{200735, "Page width is no whole number of columns"};
  static inline const GText kCell{200736, "Column width is"};
  static inline const GText kRepair{200738, "Fit the page width to whole columns"};
};

// Stands after the class, so that the static texts, which are initialised in the order in which
// they are written, exist before the registration is built.
const GpetRegistration<GpetPageSizeFitToColumns> kRegisterPageSizeFitToColumns;

}  // namespace
