/*
 * Adds a check without settings for flipped images, by way of a shared image step that does the
 * whole work.
 */
#include "MutatorLayer/itemcore/GpetImageSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports flipped images.
class GpetImagesFlipped final : public GpetItem<116> {
 public:
  GpetImagesFlipped()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kImages,
                  .oldSection = 1021,
                  .oldItem = 24004}) {}

 private:
  // How a flip is recognised is decided in the shared step, so a change there reaches its other
  // users too.
  void CreateChecks(const GmProfile&, GpetList& list) const override { GpetCheckFlippedImages(list); }

  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204725, "Image is flipped"};
  static inline const GText kDescription{203612, "The image is shown as in a mirror; writing in it can't be read."};
  static inline const GText kLine{202121, "Image is flipped"};
};

// Nothing reads this constant; it is here for what its constructor does when the program starts.
const GpetRegistration<GpetImagesFlipped> kRegisterImagesFlipped;

}  // namespace
