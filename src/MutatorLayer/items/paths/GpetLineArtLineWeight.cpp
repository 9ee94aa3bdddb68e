/*
 * Works in two modes, for lines in general or for those on a minimum number of plates, and
 * onPlates_ switches between them in the checks, the fixes, the text and the comparisons. The old
 * settings had one entry for each mode, and ImportOldKeys takes over one entry per call and sets
 * onPlates_ to suit it. The value of plates_ counts only while onPlates_ is on.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/GpetLimitTexts.h"
#include "PDFObjectActions/checks/paths/GOVCheckLineWidth.h"
#include "PDFObjectActions/fixes/paths/GOVChangeLineWidth.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectNumOfColorPlates.h"
#include "PDFObjectActions/selectors/paths/GOVSelectLineWidth.h"

namespace {

// Reports lines that are thinner than a limit: all, or those that several plates print; and can make them thicker.
class GpetLineArtLineWeight final : public GpetItem<100> {
 public:
  GpetLineArtLineWeight() : GpetItem({.name = kName, .description = kDescription}) {}

 private:
  GpetDouble weight_{this, 23000, "Weight", 0.14};
  GpetBool onPlates_{this, 23001, "OnlyOnPlates", false};
  GpetLong plates_{this, 23002, "Plates", 0};
  GpetBool editorFlag_{this, 23009, "EditorFlag", true};
  GpetBool fix_{this, 23006, "Fix", false};

  void SelectPlates(GpetList& list) const {
    list.Select<GOVSelectNumOfColorPlates>(GComparatorBase::GreaterOrEqual, plates_);
  }

  // The check gets the weight in both modes. The selection before it is made by plates in one mode
  // and by weight in the other.
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (onPlates_) {
      SelectPlates(list);
    } else {
      list.Select<GOVSelectLineWidth>(GComparatorBase::Less, weight_);
    }
    list.Check<GOVCheckLineWidth>(weight_);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    if (onPlates_) SelectPlates(list);
    list.Select<GOVSelectLineWidth>(GComparatorBase::Less, weight_);
    // Joins the two selections, so that a line must meet both. With weight 0.14 and 2 plates, a
    // line of 0.1 on 3 plates is changed, but one of 0.1 on a single plate is not. In the general
    // mode there is one selection and nothing to join.
    if (onPlates_) list.And();
    GpetFixInside<GOVChangeLineWidth>(list, weight_);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // The first entry has no key for plates and stands for the general mode. If both entries are
    // set, the second is left in the old profile, as || stops after the first success.
    return ImportVariant(old, {23000, 23001, 23200, kNoOldKey}) || ImportVariant(old, {23002, 23003, 23201, 23004})
               ? kOneOfSeveral
               : RemoveRest(old);
  }
  struct OldVariant {
    std::int32_t item, weight, fix, plates;
  };
  bool ImportVariant(GmProfile& old, const OldVariant& keys) {
    constexpr std::int32_t kOldLineArtSection = 1020;
    if (!GmtIsOldKeySet(old, kOldLineArtSection) || !GmtIsOldKeySet(old, keys.item)) return false;
    ImportOldState(old, keys.item);
    weight_.Import(old, keys.weight);
    fix_.Import(old, keys.fix);
    // The mode follows from the entry itself: having a key for plates turns onPlates_ on. The next
    // line reads the new value, so it must come after this one.
    onPlates_.Set(keys.plates != kNoOldKey);
    if (onPlates_) plates_.Import(old, keys.plates);
    old.RemoveOldKey(keys.item);
    return true;
  }
  // Runs when neither entry was imported, and drops the keys of both, including weights, fixes and
  // plates.
  static Imported RemoveRest(GmProfile& old) {
    GmtRemoveOldKeys(old, {23000, 23002, 23001, 23003, 23004, 23200, 23201});
    return kNothing;
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetLimitText;
    lines.Check(kIsLess, weight_.ToText());
    if (onPlates_) lines.Check(kOfPoints, kOnAtLeast, plates_.ToText(), kPlates);
    if (fix_) lines.Fix(GLngMessage(kChange).AddArgDouble(weight_));
  }

  // Two items in the general mode match even if their plates_ differ, as the number has no effect
  // there.
  bool Matches(const GpetOther& other) const override {
    return SameParameters(other, weight_, onPlates_) && (!onPlates_ || plates_.IsSameIn(other));
  }
  // True if all that the other item looks for is covered here. A weight of 0.2 on 2 plates is
  // matched by 0.1 on 3 plates, but not by 0.1 in the general mode, which also takes in lines on
  // fewer plates.
  bool IsMatchedBy(const GpetOther& other) const override {
    return weight_ >= weight_.Of(other) && (!onPlates_ || (onPlates_.Of(other) && plates_ <= plates_.Of(other)));
  }

  static inline const GText kName{204712, "Line weight"};
  static inline const GText kDescription{203681, "Thin lines may break or vanish in print."};
  static inline const GText kIsLess{202510, "Line weight is less than"};
  static inline const GText kOfPoints{202565, "points"};
  static inline const GText kChange{202564, "Change the line weight to %1"};
};

const GpetRegistration<GpetLineArtLineWeight> kRegisterLineArtLineWeight;

}  // namespace
