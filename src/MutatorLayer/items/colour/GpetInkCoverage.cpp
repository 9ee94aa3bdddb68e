/*
 * Builds one of two checks from the same limit: the rendered page is measured, or the colours of
 * single objects. The choice also decides how the other fields are used, since the box goes into
 * the page check as an argument but becomes a selection ahead of the object check. Comparison with
 * other items follows the same split, so a new kind of measure needs a look at the checks, the
 * import, the description and both comparisons.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckCMYKInkCoverage.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckInkCoverage.h"

namespace {

// Reports too much ink, as it adds up on the rendered page or in the colours of single objects.
class GpetInkCoverage final : public GpetItem<49> {
 public:
  GpetInkCoverage()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .oldSection = 1008,
                  .oldItem = 11004,
                  .moreOldKeys = {kOldIsOnPage, kOldPageArea, kOldObjectArea}}) {}

 private:
  enum Measured : std::int32_t { kPage, kObjects };

  GpetBool editorFlag_{this, 11010, "EditorFlag1", true};  // kept for editors; nothing here acts on it
  GpetLong limit_{this, 11000, "Percent", 340, 11005};
  GpetChoice<Measured> measured_{this, 11014, "Measure", "page objects", kPage};
  // Images are only looked at with an area. That of pages always counts.
  GpetBool withArea_{this, 11012, "WithArea", false, 36000};
  GpetDouble area_{this, 11013, "WindowSide", 0};  // of a square, in points
  GpetBool onlyInBox_{this, 11001, "OnlyInsideBox", false, 11006};
  GpetPageBox box_{this, 11002, "PageBox", GpetBox::kMedia, 11007};

  // Shared by GetCheckScope and CreateChecks, so that the item claims a scope of its own just when
  // it puts a selection before its check.
  bool SelectsBox() const { return onlyInBox_ && measured_ == kObjects; }
  // Falls back to the media box when the restriction is off, so a box still stored in box_ has no
  // effect.
  GOPage::PageBoxType GetBoxType() const { return onlyInBox_ ? box_.GetType() : GOPage::kMediaBox; }

  GpetScope GetCheckScope() const override { return SelectsBox() ? GpetScope::kOwn : GpetScope::kAll; }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (measured_ == kPage) {
      list.Check<GOVCheckInkCoverage>(*limit_, GComparatorBase::Greater, *area_, GetBoxType())
          .SetFailureMode(list.GetLogging().mode);
    } else if (measured_ == kObjects) {
      if (SelectsBox()) GpetSelectPartlyInside(list, GetBoxType(), /*withAnnotations=*/false, /*withClips=*/false);
      // A side stored while withArea_ is off is passed as 0, so a leftover 15, say, does not reach
      // the check.
      list.Check<GOVCheckCMYKInkCoverage>(*limit_, GOVCheckCMYKInkCoverage::Selector::kGreater, withArea_,
                                          withArea_ ? *area_ : 0);
    }
  }

  void ImportMoreOldKeys(GmProfile& old) override {
    // Has to come before the area is read, as that picks its key by measured_: 1 gives the page
    // and key 40102, any other number the objects and key 36001.
    measured_.Set(GmtGetOldKeyLong(old, kOldIsOnPage) == 1 ? kPage : kObjects);
    area_.Import(old, measured_ == kPage ? kOldPageArea : kOldObjectArea);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kCoverage, GLngMessage(kIsMore).AddArgString(limit_.ToText()).AddArgMessage(GLngMessage(kPercent)));
    lines.Check(kMeasured, measured_ == kObjects ? kByObject : kOnPage);
    if (withArea_) lines.Check(kArea, kWithSides, area_.ToText());
    if (onlyInBox_) lines.Check(kInside, GpetKindMessageText(GetBoxType()));
  }

  // Boxes count only when in use: two unrestricted items are not told apart by the boxes they
  // store.
  bool IsSameBox(const GpetProfileItem& other) const { return !onlyInBox_ || box_.IsSameIn(other); }
  bool Matches(const GpetOther& other) const override {
    if (!SameParameters(other, limit_, measured_, onlyInBox_) || !IsSameBox(other)) return false;
    if (measured_ != kObjects) return area_.IsSameIn(other);
    return withArea_.IsSameIn(other) && (!withArea_ || area_.IsSameIn(other));
  }
  // The larger an area is, the less it is filled.
  bool IsMatchedBy(const GpetOther& other) const override {
    // A lower or equal limit here covers the other item: 300 covers 340, since whatever exceeds
    // 340 exceeds 300 too.
    if (!measured_.IsSameIn(other) || limit_ > limit_.Of(other)) return false;
    // A restriction here must be there too, with the same box. Without one here, the other item
    // may have any.
    if (onlyInBox_ && !(onlyInBox_.Of(other) && box_.IsSameIn(other))) return false;
    if (measured_ == kPage) return area_ <= area_.Of(other);
    if (measured_ != kObjects) return false;
    // Without an area this item leaves out images, so it can't cover an item that has one.
    return withArea_ ? !withArea_.Of(other) || area_ <= area_.Of(other) : !withArea_.Of(other);
  }

  static constexpr std::int32_t kOldIsOnPage = 40101, kOldPageArea = 40102, kOldObjectArea = 36001;
  static inline const GText kName{204648, "Ink coverage"};
  static inline const GText kDescription{203579, "Too much ink does not dry in time and smears."};
  static inline const GText kCoverage{201415, "Ink coverage"};
  static inline const GText kIsMore{200025, "is more than %1 %2"};
  static inline const GText kPercent{201417, "percent"};
  static inline const GText kMeasured{201474, "measured"};
  static inline const GText kByObject{201477, "in the colors of each object"};
  static inline const GText kOnPage{201478, "on the rendered page"};
  static inline const GText kArea{201468, "over areas"};
  static inline const GText kWithSides{201480, "with sides in points of"};
  static inline const GText kInside{201470, "inside the"};
};

const GpetRegistration<GpetInkCoverage> kRegisterInkCoverage;

}  // namespace
