/*
 * Adds a check for links that lead out of the document and, when the switch is on, a step that
 * removes them. The check has the scope kAll and so makes no selection of its own. The description
 * follows the same switch as the fix, so the two agree.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "PDFObjectActions/checks/annotations/GOVCheckExternalLink.h"

namespace {

// Reports links to other documents, programs and web pages, and can remove them.
class GpetAnnotationsHyperlink final : public GpetItem<139> {
 public:
  GpetAnnotationsHyperlink()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1025,
                  .oldItem = 28015}) {}

 private:
  GpetBool fix_{this, 3, "Fix", false, 28205};

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckExternalLink>(); }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Finding the links is left to the shared step; no selection is made here before it.
    if (fix_) GpetRemoveExternalLinks(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    lines.FixIf(fix_, kRemove);
  }

  static inline const GText kName{204748, "External hyperlinks"};
  static inline const GText kDescription{203843, "Links that lead out of the document may be dead one day."};
  static inline const GText kIsUsed{202632, "External hyperlink is used"};
  static inline const GText kRemove{202658, "Remove external hyperlinks"};
};

const GpetRegistration<GpetAnnotationsHyperlink> kRegisterAnnotationsHyperlink;

}  // namespace
