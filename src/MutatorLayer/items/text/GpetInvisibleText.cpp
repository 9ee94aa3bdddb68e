/*
 * Supplies the check and the fix for invisible text, while GpetCheckAndFixItem, the base, gets the
 * numbers and texts for the switches through the constructor. The two methods here just fill the
 * list.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/geometry/GOVCheckInvisible.h"
#include "PDFObjectActions/removals/GOVRemoveInvisible.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"

namespace {

// Reports and removes text that is neither filled nor stroked.
class GpetInvisibleText final : public GpetItem<110, GpetCheckAndFixItem> {
 public:
  GpetInvisibleText()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kText,
                  .oldSection = 1019,
                  .oldItem = 22009},
                 Switch{22007, 22202, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckInvisible>(); }
  void CreateFix(GpetList& list) const override {
    // The constructor gives a text scope for the checks but none for the fixes, so the fix has to
    // select text itself, and before the removal step is added.
    list.Select<GOVSelectType>(GOVKinds::kText);
    list.Fix<GOVRemoveInvisible>();
  }

  static inline const GText kName{204718, "Invisible text"};
  static inline const GText kDescription{203669,
                                         "It can be searched, but is not printed; scanned pages often have it."};
  static inline const GText kProblem{202426, "Text is invisible"};
  static inline const GText kRepair{202454, "Remove invisible text"};
};

const GpetRegistration<GpetInvisibleText> kRegisterInvisibleText;

}  // namespace
