/*
 * Adds one check for separated pages, over the scope of all objects, and one line that describes
 * it. There is no setting and no fix, so both methods do the same on each call.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/pages/GOVCheckSeparatedPage.h"

namespace {

// Reports pages that are one separation of a page.
class GpetPDFPreSeperatedPages final : public GpetItem<4> {
 public:
  GpetPDFPreSeperatedPages()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1028,
                  .oldItem = 31013}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckSeparatedPage>(); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204622, "Pre-separated pages"};
  static inline const GText kDescription{203886, "Each page holds one ink only, so it can't be proofed or trapped."};
  static inline const GText kLine{202821, "Pages are pre-separated"};
};

// Stands after the class, so that the static texts in it are initialised before the registration.
const GpetRegistration<GpetPDFPreSeperatedPages> kRegisterPDFPreSeperatedPages;

}  // namespace
