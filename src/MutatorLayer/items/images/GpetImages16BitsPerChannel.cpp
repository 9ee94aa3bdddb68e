/*
 * Adds a check for images with exactly the depth given in CreateChecks; there are no settings and
 * no fix, so two items of this class can't differ in what they report.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/images/GOVCheckImages.h"

namespace {

// Reports images with 16 bits for each component.
class GpetImages16BitsPerChannel final : public GpetItem<113> {
 public:
  GpetImages16BitsPerChannel()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1022,
                  .oldItem = 33000}) {}

 private:
  // The depth is fixed here and also written into the name and the description, so another value
  // would need new texts as well.
  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckBitsPerChannel>(16); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kUses16Bits); }

  static inline const GText kName{204722, "Image uses 16 bits per channel"};
  static inline const GText kDescription{203595, "Older devices can't read images with 16 bits per channel."};
  static inline const GText kUses16Bits{202020, "Image uses 16 bits per channel"};
};

const GpetRegistration<GpetImages16BitsPerChannel> kRegisterImages16BitsPerChannel;

}  // namespace
