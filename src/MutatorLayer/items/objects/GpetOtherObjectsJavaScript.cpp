/*
 * Pairs a check for scripts with the change that takes them out. The constructor hands the texts
 * and numbers to the base class, and two small overrides put the check on one list and the change
 * on another when they are called.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveJavascript.h"

namespace {

// Reports and removes scripts.
class GpetOtherObjectsJavaScript final : public GpetItem<124, GpetCheckAndFixItem> {
 public:
  GpetOtherObjectsJavaScript()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 31012},
                 Switch{29006, 31207, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckJavascript>(); }
  void CreateFix(GpetList& list) const override { list.Fix<GOVChangeRemoveJavascript>(); }

  static inline const GText kName{204730, "JavaScript"};
  static inline const GText kDescription{203851, "Scripts may change the document when it is opened or printed."};
  static inline const GText kProblem{202717, "Document contains JavaScript"};
  static inline const GText kRepair{202748, "Remove JavaScript"};
};

// Nothing uses this object by name. It does its work by being constructed at program start, so it
// must stay although it looks idle.
const GpetRegistration<GpetOtherObjectsJavaScript> kRegisterOtherObjectsJavaScript;

}  // namespace
