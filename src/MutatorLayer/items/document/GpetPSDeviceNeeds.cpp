/*
 * Appends one check for documents that need PostScript 3, and the line that describes it. Neither
 * method depends on a setting, so the two can't drift apart when a profile is edited.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"

namespace {

// Reports what only a PostScript 3 device can print.
class GpetPSDeviceNeeds final : public GpetItem<17> {
 public:
  GpetPSDeviceNeeds()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3018}) {}

 private:
  // The check decides alone what counts as such a need; no list of features is passed to it from
  // here.
  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckDocNeedsPostScript3>(); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204613, "PostScript 3 is needed"};
  static inline const GText kDescription{203427, "Older output devices can't print the document."};
  static inline const GText kLine{200260, "Document needs a device with PostScript 3"};
};

const GpetRegistration<GpetPSDeviceNeeds> kRegisterPSDeviceNeeds;

}  // namespace
