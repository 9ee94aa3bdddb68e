/*
 * Reports images with alternates and, if asked, reduces them to one version. The flag
 * onlyForPrinting_ narrows both the check and the selection for the fix, so what is changed is
 * what was reported. The choice kept_ matters only to the fix: it decides which version stays and
 * which words describe it.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/images/GOVCheckImages.h"
#include "PDFObjectActions/fixes/images/GOVChangeAlternates.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"

namespace {

// Reports images that have alternates, and can keep one and remove the others.
class GpetImagesAlternateImages final : public GpetItem<109> {
 public:
  GpetImagesAlternateImages()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1022,
                  .oldItem = 25008}) {}

 private:
  // The words of the setting and both lists given to Pick are in this order; a new value has to be
  // added at the same place in each.
  enum Kept : std::int32_t { kForPrinting, kHighestResolution, kLowestResolution };

  GpetBool onlyForPrinting_{this, 26020, "OnlyDefaultForPrinting", false, 31016};
  GpetBool fix_{this, 26021, "Fix", false, 25206};
  GpetChoice<Kept> kept_{this, 26022, "Keep", "forPrinting highestResolution lowestResolution", kForPrinting, 25207};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckImageAlternates>(onlyForPrinting_);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using Fix = GOVChangeRemoveAlternates;
    if (!fix_) return;
    // Without this selection the fix would not be held to the images that the check reports.
    list.Select<GOVSelectImageAlternates>(onlyForPrinting_);
    // The last argument is what is used if the setting holds none of the three values: the largest
    // image is then kept.
    GpetFixInside<Fix>(list, kept_.Pick({Fix::kDefaultForPrinting, Fix::kLargest, Fix::kSmallest}, Fix::kLargest));
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kHasAlternates);
    lines.CheckIf(onlyForPrinting_, kOnlyForPrinting);
    // Unlike in CreateFixes no fallback is given here.
    if (fix_) lines.Fix(kRemove, kept_.Pick({kKeepForPrinting, kKeepHighest, kKeepLowest}));
  }

  // Settings of the fix are left out, so two items that report the same images match even if they
  // would keep different versions.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, onlyForPrinting_); }
  // True only if this item reports every image with alternates and the other just those with a
  // default for printing. If both flags are equal it is false, which is the case for Matches.
  bool IsMatchedBy(const GpetOther& other) const override { return !onlyForPrinting_ && onlyForPrinting_.Of(other); }

  static inline const GText kName{204717, "Image has alternates"};
  static inline const GText kDescription{203594,
                                         "A device may print another version of the image than the one on screen."};
  static inline const GText kHasAlternates{202018, "Image has alternates"};
  static inline const GText kOnlyForPrinting{202021, "Only if one of them is the default for printing"};
  static inline const GText kRemove{202048, "Remove alternates and keep"};
  static inline const GText kKeepForPrinting{202049, "the image that is the default for printing"};
  static inline const GText kKeepHighest{202050, "the image of the highest resolution"};
  static inline const GText kKeepLowest{202051, "the image of the lowest resolution"};
};

const GpetRegistration<GpetImagesAlternateImages> kRegisterImagesAlternateImages;

}  // namespace
