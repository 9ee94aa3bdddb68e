/*
 * Supplies GpetPageGridItem with the facts for the height of a page: kRows comes first, then
 * numbers and texts, and as no method is overridden, the logic is that of the base class.
 */
#include "MutatorLayer/itemcore/GpetPageGridItem.h"

namespace {

// Reports pages that are no whole number of rows high.
class GpetPageSizeFitToRows final : public GpetItem<40, GpetPageGridItem> {
 public:
  // The facts are matched by position, so two swapped numbers would still compile. Old section
  // 1004 is shared with the columns item; old item 7009 tells the two apart.
  GpetPageSizeFitToRows()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1004,
                  .oldItem = 7009},
                 Facts{kRows, 6016, 7010, 6017, 7011, 6035, 6031, 7312, kHeading, kCell, kRepair}) {}

 private:
  static inline const GText kName{204645, "Page size does not fit rows"};
  static inline const GText kDescription{203704, "An advertisement has to fill whole rows."};
  static inline const GText kHeading{200739, "Page height is no whole number of rows"};
  static inline const GText kCell{200740, "Row height is"};
  static inline const GText kRepair{200741, "Fit the page height to whole rows"};
};

const GpetRegistration<GpetPageSizeFitToRows> kRegisterPageSizeFitToRows;

}  // namespace
