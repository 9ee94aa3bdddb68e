/*
 * Pairs one check with one fix and leaves it to GpetCheckAndFixItem to call for them, so this
 * class holds nothing but numbers, texts and the two steps.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/pages/GOVCheckMediaBoxOrigin.h"
#include "PDFObjectActions/fixes/pages/GOVChangeMoveBoxToOrigin.h"

namespace {

// Reports pages whose media box does not start at 0, 0, and can move it there.
class GpetPositionMediaBox final : public GpetItem<35, GpetCheckAndFixItem> {
 public:
  GpetPositionMediaBox()
      : GpetItem(
            {.name = kName, .checks = GpetScope::kAll, .fixes = GpetScope::kAll, .oldSection = 1003, .oldItem = 38050},
            Switch{6071, 38052, kProblem, kRepair}) {}

 private:
  // Neither step takes the wanted corner as an argument. Here 0, 0 stands in the texts alone, so
  // another target would need a change in the check and fix classes as well.
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckMediaBoxOrigin>(); }
  void CreateFix(GpetList& list) const override { list.Fix<GOVChangeMoveBoxToOrigin>(); }

  static inline const GText kName{204639, "Position of the media box"};
  static inline const GText kProblem{203082, "The media box does not start at 0, 0"};
  static inline const GText kRepair{203083, "Move the media box to 0, 0"};
};

const GpetRegistration<GpetPositionMediaBox> kRegisterPositionMediaBox;

}  // namespace
