/*
 * Leaves both steps to the shared functions GpetCheckAnyIntent and GpetRemoveIntents, and adds the
 * numbers and texts by which GpetCheckAndFixItem offers them as one item.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"

namespace {

// Reports objects with a rendering intent, and can take it from them.
class GpetRenderingIntent final : public GpetItem<kGpetRenderingIntent, GpetCheckAndFixItem> {
 public:
  // The item number and the number of the fix are named constants that are declared elsewhere, not
  // literals as in the neighbouring items, so a change of either belongs at its declaration.
  GpetRenderingIntent()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1013,
                  .oldItem = 16014},
                 Switch{kGpetRenderingIntentFix, 16209, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { GpetCheckAnyIntent(list); }
  void CreateFix(GpetList& list) const override { GpetRemoveIntents(list); }

  static inline const GText kName{204689, "Rendering intent"};
  static inline const GText kDescription{203786, "The intent has a say in how the colors of the object are converted."};
  static inline const GText kProblem{201624, "Object has a rendering intent"};
  static inline const GText kRepair{201664, "Remove rendering intents"};
};

const GpetRegistration<GpetRenderingIntent> kRegisterRenderingIntent;

}  // namespace
