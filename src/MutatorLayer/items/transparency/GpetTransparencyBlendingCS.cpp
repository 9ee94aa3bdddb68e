/*
 * Checks that pages with transparency name a blending color space, and can set the chosen one. The
 * fix depends on another item as well: it gives way when the profile removes transparency
 * altogether. Check, fix and description are built from the two settings here, with CMYK as the
 * default space.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"
#include "PDFObjectActions/checks/transparency/GOVCheckBlendingColorSpace.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"

namespace {

// Reports pages with transparency that do not say in which colour space to blend, and can set one.
class GpetTransparencyBlendingCS final : public GpetItem<84> {
 public:
  GpetTransparencyBlendingCS()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1014, .oldItem = 17003}) {}

 private:
  enum Space : std::int32_t { kGray, kRGB, kCMYK };

  GpetBool fix_{this, 17005, "Fix", false, 17205};
  // Not gray, in which a page shows none of its colours.
  GpetChoice<Space> space_{this, 17006, "FixSpace", "gray rgb cmyk", kCMYK, 17206};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // Narrows the check that follows to pages with transparency, so the order of these two lines
    // matters.
    list.Select<GOVSelectTransparentPages>();
    list.Check<GOVCheckBlendingColorSpace>();
  }
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    using C = GOVChangeBlendingColorSpace;
    // Once GpetTransparency removes all transparency, there is nothing left to blend, so no space
    // is set.
    if (!fix_ || GpetIsSwitchOn(profile, kGpetTransparency, kGpetTransparencyFix)) return;
    // Lists two values for three choices: gray and RGB are found by position, and CMYK, the third,
    // gets the fallback.
    GpetSetBlendingSpace(list, space_.Pick({C::kGray, C::kRGB}, C::kCMYK));
  }
  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsNotSet);
    lines.FixIf(fix_, kSet);
    // The word completes the line before it, as in "Set the blending color space to" and "RGB". It
    // is left out without the fix, or if there is no word for the value.
    if (const GText word = space_.Pick({kGrayWord, kRGBWord, kCMYKWord}); fix_ && word) lines.Fix(word);
  }

  static inline const GText kName{204688, "Blending color space"};
  static inline const GText kDescription{
      203833, "Without it, transparent objects may look different on each device. In gray, pages lose their colors."};
  static inline const GText kIsNotSet{201915, "Page with transparency has no blending color space"};
  static inline const GText kSet{201937, "Set the blending color space to"};
  static inline const GText kGrayWord{201938, "gray"};
  static inline const GText kRGBWord{201939, "RGB"};
  static inline const GText kCMYKWord{201940, "CMYK"};
};

const GpetRegistration<GpetTransparencyBlendingCS> kRegisterTransparencyBlendingCS;

}  // namespace
