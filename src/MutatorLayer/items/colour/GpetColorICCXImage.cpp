/*
 * Sets up an item for images that lack an ICC profile and leaves rule, fix and description to
 * GpetOutputTagItem.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetOutputTagItem.h"

namespace {

class GpetColorICCXImage final : public GpetItem<74, GpetOutputTagItem> {
 public:
  // The keys come in pairs, new tag and old key, for the rule and for the fix. They differ from
  // those for text and line art, so the two are set separately.
  GpetColorICCXImage()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1010, .oldItem = 13002},
                 /*forImages=*/true, Keys{.rule = 11088, .oldRule = 13003, .fix = 11090, .oldFix = 13201}, kImages,
                 kTag) {}

 private:
  static inline const GText kName{204671, "Images are not tagged"};
  static inline const GText kDescription{203801, "Without an ICC profile nobody knows how the images should look."};
  static inline const GText kImages{201713, "Images"};
  static inline const GText kTag{201731, "Tag images with the output profiles"};
};

const GpetRegistration<GpetColorICCXImage> kRegisterColorICCXImage;

}  // namespace
