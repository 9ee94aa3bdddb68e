/*
 * Lists a check for named destinations that are not used and the change that deletes them. Both
 * work without arguments, so the item's own part is its texts, its numbers and the two overrides
 * that fill the lists.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/document/GOVCheckNameTree.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveUnusedDests.h"

namespace {

// Reports and removes named destinations to which nothing leads.
class GpetOtherObjectsUnusedDestinations final : public GpetItem<130, GpetCheckAndFixItem> {
 public:
  GpetOtherObjectsUnusedDestinations()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 29004},
                 Switch{29004, 29204, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckUnusedDests>(); }
  void CreateFix(GpetList& list) const override { list.Fix<GOVChangeRemoveUnusedDests>(); }

  static inline const GText kName{204736, "Unused destinations"};
  static inline const GText kDescription{203849, "Places to which nothing leads only make the file larger."};
  static inline const GText kProblem{202715, "Document contains unused named destinations"};
  static inline const GText kRepair{202746, "Remove unused named destinations"};
};

// Must stand below the class. Static texts are initialised in the order in which they appear in a
// file, so they are ready by the time this object is constructed.
const GpetRegistration<GpetOtherObjectsUnusedDestinations> kRegisterOtherObjectsUnusedDestinations;

}  // namespace
