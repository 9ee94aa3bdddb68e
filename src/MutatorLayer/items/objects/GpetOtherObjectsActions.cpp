/*
 * Supplies GpetCheckAndFixItem with a check for actions and a step that removes them. The two
 * overrides only append their step and test no setting, so whether the fix is wanted is left to
 * the base class.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/document/GOVCheckActions.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveActions.h"

namespace {

// Reports and removes actions.
class GpetOtherObjectsActions final : public GpetItem<125, GpetCheckAndFixItem> {
 public:
  GpetOtherObjectsActions()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 31017},
                 Switch{29007, 31210, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckActions>(); }
  void CreateFix(GpetList& list) const override {
    // Passes the full set of types. With fewer of them, the document could still contain actions
    // after the fix, and the check would report it again.
    list.Fix<GOVChangeRemoveActions>(GOVChangeRemoveActions::GetAllTypes());
  }

  static inline const GText kName{204731, "Actions"};
  static inline const GText kDescription{203852,
                                         "Actions can open other files and addresses, or change what is shown."};
  static inline const GText kProblem{202718, "Document contains actions"};
  static inline const GText kRepair{202749, "Remove actions"};
};

const GpetRegistration<GpetOtherObjectsActions> kRegisterOtherObjectsActions;

}  // namespace
