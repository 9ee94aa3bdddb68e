/*
 * Sets up an item for text and line art that lack an ICC profile and leaves rule, fix and
 * description to GpetOutputTagItem.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetOutputTagItem.h"

namespace {

class GpetColorICCXText final : public GpetItem<73, GpetOutputTagItem> {
 public:
  // The flag forImages is what separates this item from the one for images. Flag, keys and texts
  // have to be changed together, or the messages would name the wrong objects.
  GpetColorICCXText()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1010, .oldItem = 13000},
                 /*forImages=*/false, Keys{.rule = 11087, .oldRule = 13001, .fix = 11089, .oldFix = 13200},
                 kTextAndLineArt, kTag) {}

 private:
  static inline const GText kName{204670, "Text and line art are not tagged"};
  static inline const GText kDescription{203800,
                                         "Without an ICC profile nobody knows how text and line art should look."};
  static inline const GText kTextAndLineArt{201710, "Text and line art"};
  static inline const GText kTag{201730, "Tag text and line art with the output profiles"};
};

const GpetRegistration<GpetColorICCXText> kRegisterColorICCXText;

}  // namespace
