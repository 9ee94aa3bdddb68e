/*
 * Checks text and line art for an attached ICC profile and can remove it. It mirrors the item for
 * images: the same shared steps with forImages false. The two items have separate switches, so one
 * group can lose its profiles while the other keeps them.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/colour/GpetColorTexts.h"

namespace {

// Reports text and line art with an ICC profile, and can take it off.
class GpetColorICCTaggedText final : public GpetItem<135> {
 public:
  GpetColorICCTaggedText()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1010, .oldItem = 13004}) {}

 private:
  GpetBool fix_{this, 11091, "Fix", false, 13202};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // Both flags are false: the step looks at what is not an image, and reports a profile that is
    // there.
    GpetCheckTags(list, /*forImages=*/false, /*mustHaveOne=*/false);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Needs the same flag as the check, so that images keep their profiles.
    if (fix_) GpetRemoveTags(list, /*forImages=*/false);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kAreTagged);
    lines.FixIf(fix_, kGpetRemoveTagsLine);
  }

  static inline const GText kName{204747, "Text and line art are tagged"};
  static inline const GText kDescription{203802, "The profile may change colors of text that are ready for the press."};
  static inline const GText kAreTagged{201716, "Text and line art are tagged with an ICC profile"};
};

const GpetRegistration<GpetColorICCTaggedText> kRegisterColorICCTaggedText;

}  // namespace
