/*
 * Supplies a combined check and fix for PostScript in contents, with the texts for both.
 * GpetCheckAndFixItem takes the two numbers and lines in Switch, and the class fills in one hook
 * for the check and one for the repair. Both append to the list they are given.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"

namespace {

// Reports and removes PostScript in contents.
class GpetEmbedPSFragments final : public GpetItem<1, GpetCheckAndFixItem> {
 public:
  GpetEmbedPSFragments()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1028,
                  .oldItem = 31000},
                 Switch{30000, 30200, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckPS>(); }
  // The removal is a shared helper and not a single fix class, so a change to what is removed
  // belongs there.
  void CreateFix(GpetList& list) const override { GpetRemovePostScript(list); }

  static inline const GText kName{204620, "Embedded PostScript"};
  static inline const GText kDescription{203880, "Only PostScript devices carry it out, so print and screen differ."};
  static inline const GText kProblem{202810, "Document contains embedded PostScript"};
  static inline const GText kRepair{202840, "Remove embedded PostScript"};
};

const GpetRegistration<GpetEmbedPSFragments> kRegisterEmbedPSFragments;

}  // namespace
