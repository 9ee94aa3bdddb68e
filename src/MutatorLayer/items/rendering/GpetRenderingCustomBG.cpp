/*
 * Names the check and the fix for black generation and passes on the purpose that
 * GpetObjectKindItem calls them with, so the choice of objects is made in the base class.
 */
#include "MutatorLayer/itemcore/GpetObjectKindItem.h"
#include "PDFObjectActions/checks/rendering/GOVCheckBlackGeneration.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveBG.h"

namespace {

// Reports and removes custom black generation.
class GpetRenderingCustomBG final : public GpetItem<93, GpetObjectKindItem> {
 public:
  GpetRenderingCustomBG()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1013, .oldItem = 16006},
                 Facts{16016, 16007, 16017, 16204, kHeading, kRepair}) {}

 private:
  void CreateCheck(GpetList& list, GOVPurpose purpose) const override { list.Check<GOVCheckBlackGeneration>(purpose); }
  void CreateFix(GpetList& list, GOVPurpose purpose) const override { list.Fix<GOVChangeRemoveBG>(purpose); }

  static inline const GText kName{204685, "Custom black generation"};
  static inline const GText kDescription{203783, "It changes the separation in a way that is not seen on screen."};
  static inline const GText kHeading{201616, "Custom black generation is used for"};
  // The %1 is the place of an argument and must survive any new wording; the heading has none.
  static inline const GText kRepair{201658, "Remove custom black generation: %1"};
};

const GpetRegistration<GpetRenderingCustomBG> kRegisterRenderingCustomBG;

}  // namespace
