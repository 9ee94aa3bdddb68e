/*
 * Appends a check for content that can't be understood, and one line that describes it. There are
 * no parameters and no fix, so a profile can only use the item as it is or leave it out.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"

namespace {

// Reports parts of contents that mean nothing.
class GpetUnknownObjects final : public GpetItem<5> {
 public:
  GpetUnknownObjects()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1028,
                  .oldItem = 31014}) {}

 private:
  // The check comes from the same header as those for PostScript, but takes no part in what they
  // report.
  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckUnknown>(); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204615, "Unknown objects"};
  static inline const GText kDescription{203887, "No program can tell how such parts of a page are to look."};
  static inline const GText kLine{202850, "Page contains unknown objects"};
};

const GpetRegistration<GpetUnknownObjects> kRegisterUnknownObjects;

}  // namespace
