/*
 * Compares the page sizes by a reference box that comes from the profile and can give the pages
 * the size of the largest one, of the smallest one or a size that was entered. Check and fix ask
 * for the same box, so the repair changes what was measured. What happens to the content is a
 * separate choice, scaled or placed. The import takes old keys apart into these choices.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/items/pages/GpetPageContentTexts.h"
#include "PDFObjectActions/checks/pages/GOVCheckPagesSameSize.h"

namespace {

// Reports documents whose pages are not all of one size, and can bring them to one.
class GpetDifferentPageSize final : public GpetItem<36> {
 public:
  GpetDifferentPageSize()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1004,
                  .oldItem = 7001,
                  .moreOldKeys = {kOldKind, kOldExtreme, kOldPlacement}}) {}

 private:
  // The first two values equal the numbers in the old key for the extreme size, which is imported
  // as it stands. Putting another value before them would change the meaning of old profiles.
  enum Target : std::int32_t { kLargest, kSmallest, kGivenSize };
  enum Place : std::int32_t { kLowerLeft, kLowerRight, kUpperLeft, kUpperRight, kCenter };
  enum Content : std::int32_t { kScaled, kPlaced };

  GpetBool fix_{this, 6018, "Fix", false, 7300};
  GpetChoice<Target> target_{this, 6020, "Size", "largest smallest given", kLargest};
  GpetDouble width_{this, 6021, "Width", 0, 7303};
  GpetDouble height_{this, 6022, "Height", 0, 7304};
  GpetChoice<Place> place_{this, 6023, "Place", "lowerLeft lowerRight upperLeft upperRight center", kCenter};
  GpetChoice<Content> content_{this, 6024, "Content", "scaled placed", kPlaced};

  void CreateChecks(const GmProfile& profile, GpetList& list) const override {
    list.Check<GOVCheckPagesSameSize>(GpetGetReferencePageBox(profile));
  }

  // The item for the size of pages does the same for each page.
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    constexpr std::int32_t kPageSizeFix = 6018;
    using Fix = GOVChangePageBox;
    using T = GOVChangeTransformPage;
    // Width and height start at 0, so a given size counts as a target once both are above 0: 595
    // by 842 passes, 595 by 0 does not. The largest and smallest page need no numbers.
    const bool hasTarget =
        target_ == kLargest || target_ == kSmallest || (target_ == kGivenSize && width_ > 0 && height_ > 0);
    if (!fix_ || !hasTarget || GpetIsSwitchOn(profile, kGpetPageSize, kPageSizeFix)) return;
    // The place matters just for content that is not scaled, so a stored place has no effect while
    // scaling is chosen.
    const T::Operation transform =
        content_ == kScaled
            ? T::kShrinkToFit
            : place_.Pick({T::kToLowerLeft, T::kToLowerRight, T::kToUpperLeft, T::kToUpperRight, T::kCentre});
    const GOPage::PageBoxType box = GpetGetReferencePageBox(profile);
    list.All();
    if (target_ == kGivenSize) {
      GpetSetCommonPageSize(list, box, GSize{width_, height_}, transform);
    } else {
      GpetSetCommonPageSize(list, box, target_ == kLargest ? Fix::kToLargest : Fix::kToSmallest, transform);
    }
  }

  void ImportMoreOldKeys(GmProfile& old) override {
    enum OldKind : std::int32_t { kOldExtremeSize, kOldGivenSize };
    constexpr std::int32_t kOldScaled = 5;
    const auto get = [&](std::int32_t key) { return GmtGetOldKeyLong(old, key); };
    // Kind 0 with extreme 1 gives the smallest page. Kind 0 with extreme 7 leaves the target as it
    // was, since 7 is neither of the two known sizes.
    if (get(kOldKind) == kOldExtremeSize && (get(kOldExtreme) == kLargest || get(kOldExtreme) == kSmallest)) {
      target_.Import(old, kOldExtreme);
    }
    if (get(kOldKind) == kOldGivenSize) target_.Set(kGivenSize);
    const std::int32_t place = get(kOldPlacement);
    // One old number held both place and content. 4 gives the centre and placed content. 5 lies
    // past the last place, so the place becomes lower left and the content scaled. 9 gives lower
    // left and placed.
    place_.Set(place >= kLowerLeft && place <= kCenter ? static_cast<Place>(place) : kLowerLeft);
    content_.Set(place == kOldScaled ? kScaled : kPlaced);
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetPageContentText;
    lines.Check(kDiffer);
    if (!fix_) return;
    lines.Fix(kChange);
    if (const GText word = target_.Pick({kLargestWord, kSmallestWord, kGivenWord}); word) lines.Fix(word);
    if (target_ == kGivenSize) lines.Fix(width_.ToText(), kBy, height_.ToText());
    lines.Fix(kContent);
    if (content_ == kScaled) {
      lines.Fix(kScale);
    } else {
      lines.Fix(kPlace, GpetBoxMessageText(place_));
    }
  }

  static constexpr std::int32_t kOldKind = 7301, kOldExtreme = 7302, kOldPlacement = 7305;
  static inline const GText kName{204608, "Page sizes differ"};
  static inline const GText kDescription{203700, "Not all pages of the document are of the same size."};
  static inline const GText kDiffer{200703, "Page sizes differ"};
  static inline const GText kChange{200701, "Change all pages to"};
  static inline const GText kLargestWord{200697, "the size of the largest page"};
  static inline const GText kSmallestWord{200698, "the size of the smallest page"};
  static inline const GText kGivenWord{200699, "a size of"};
  static inline const GText kBy{200633, "by"};
};

const GpetRegistration<GpetDifferentPageSize> kRegisterDifferentPageSize;

}  // namespace
