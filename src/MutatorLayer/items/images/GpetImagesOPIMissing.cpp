/*
 * Adds a single check, GOVCheckCallbackOPI, and one line that describes it. The item declares no
 * parameters and adds no fix, so a missing file can be reported here but not supplied.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"

namespace {

// Reports images and forms whose OPI information names a file that is missing.
class GpetImagesOPIMissing final : public GpetItem<115> {
 public:
  GpetImagesOPIMissing()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1024,
                  .oldItem = 27003}) {}

 private:
  // No selection is put before the check; the only scope named is the kAll given to the
  // constructor.
  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckCallbackOPI>(); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kIsMissing); }

  static inline const GText kName{204724, "OPI image is missing"};
  static inline const GText kDescription{203657, "Without its file of high resolution the preview is printed."};
  static inline const GText kIsMissing{202314, "OPI path of the high resolution image is missing"};
};

const GpetRegistration<GpetImagesOPIMissing> kRegisterImagesOPIMissing;

}  // namespace
