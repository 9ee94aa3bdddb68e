/*
 * Adds the check for sheared images through the shared step GpetCheckSkewedImages and describes it
 * in one line. With no parameters to read and no fix to add, the item does the same in every
 * profile, and its scope is limited to images by the constructor.
 */
#include "MutatorLayer/itemcore/GpetImageSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports sheared images.
class GpetImagesSkewed final : public GpetItem<118> {
 public:
  GpetImagesSkewed()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kImages,
                  .oldSection = 1021,
                  .oldItem = 24003}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override { GpetCheckSkewedImages(list); }

  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204727, "Image is sheared"};
  static inline const GText kDescription{203611, "The image is slanted, which is rarely meant."};
  static inline const GText kLine{202120, "Image is sheared"};
};

const GpetRegistration<GpetImagesSkewed> kRegisterImagesSkewed;

}  // namespace
