/*
 * Joins a check for halftone phases and their removal through GpetCheckAndFixItem, and supplies
 * the numbers and texts that go with them.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/rendering/GOVCheckHalftonePhase.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHTP.h"

namespace {

// Reports and removes halftone phases.
class GpetRenderingHalftonePhase final : public GpetItem<94, GpetCheckAndFixItem> {
 public:
  GpetRenderingHalftonePhase()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1013,
                  .oldItem = 16015},
                 Switch{16018, 16210, kProblem, kRepair}) {}

 private:
  // Unlike the items for custom halftones or black generation, these steps get no purpose, so
  // there is no choice of objects to pass on, and check and fix are created without arguments.
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckHalftonePhase>(); }
  void CreateFix(GpetList& list) const override { list.Fix<GOVChangeRemoveHTP>(); }

  static inline const GText kName{204684, "Halftone phase"};
  static inline const GText kDescription{203787, "It moves the screen of the halftones, which standards do not allow."};
  static inline const GText kProblem{201625, "Halftone phase is used"};
  static inline const GText kRepair{201665, "Remove halftone phases"};
};

const GpetRegistration<GpetRenderingHalftonePhase> kRegisterRenderingHalftonePhase;

}  // namespace
