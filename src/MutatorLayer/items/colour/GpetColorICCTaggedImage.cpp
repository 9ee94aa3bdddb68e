/*
 * Checks images for an attached ICC profile and can remove it. The work lies in shared steps,
 * which the item for text and line art calls with the opposite flag. The description has a line
 * for the fix just when the fix would be added.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/colour/GpetColorTexts.h"

namespace {

// Reports images with an ICC profile, and can take it off.
class GpetColorICCTaggedImage final : public GpetItem<136> {
 public:
  GpetColorICCTaggedImage()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1010, .oldItem = 13005}) {}

 private:
  GpetBool fix_{this, 11092, "Fix", false, 13203};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // With mustHaveOne false, having a profile is the finding; true would ask for the reverse.
    GpetCheckTags(list, /*forImages=*/true, /*mustHaveOne=*/false);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // The flag must agree with that of the check, or the fix would change objects that were not
    // reported.
    if (fix_) GpetRemoveTags(list, /*forImages=*/true);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kAreTagged);
    lines.FixIf(fix_, kGpetRemoveTagsLine);
  }

  static inline const GText kName{204749, "Images are tagged"};
  static inline const GText kDescription{203803,
                                         "The profile may change colors of images that are ready for the press."};
  static inline const GText kAreTagged{201717, "Images are tagged with an ICC profile"};
};

const GpetRegistration<GpetColorICCTaggedImage> kRegisterColorICCTaggedImage;

}  // namespace
