/*
 * Checks text against a smallest size, either for all text or just for text that at least a given
 * number of plates print. Older profiles kept these two cases under separate keys, which
 * ImportOldKeys folds into the one set of parameters here. The matching methods ignore the number
 * of plates while onPlates_ is off.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/GpetLimitTexts.h"
#include "PDFObjectActions/checks/text/GOVCheckTextPointSize.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectNumOfColorPlates.h"

namespace {

// Reports text that is smaller than a limit: all, or that which several plates print.
class GpetTextSize final : public GpetItem<104> {
 public:
  GpetTextSize() : GpetItem({.name = kName, .description = kDescription}) {}

 private:
  GpetDouble size_{this, 22000, "Size", 5};
  GpetBool onPlates_{this, 22001, "OnlyOnPlates", false};
  GpetLong plates_{this, 22002, "Plates", 2};
  GpetBool editorFlag_{this, 22008, "EditorFlag", true};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    using C = GOVCheckTextPointSize;
    if (onPlates_) {
      // The selection has to come before the check, which then gets the same number of plates.
      list.Select<GOVSelectNumOfColorPlates>(GComparatorBase::GreaterOrEqual, plates_);
      list.Check<C>(size_, C::kMinimumForPlates, plates_);
    } else {
      list.All();
      list.Check<C>(size_, C::kMinimum);
    }
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // The first variant that is set ends the call, and the keys of the other stay in the profile.
    // Only when neither is set are all five keys removed.
    if (ImportVariant(old, 22000, 22001, kNoOldKey) || ImportVariant(old, 22002, 22003, 22004)) return kOneOfSeveral;
    GmtRemoveOldKeys(old, {22000, 22001, 22002, 22003, 22004});
    return kNothing;
  }
  bool ImportVariant(GmProfile& old, std::int32_t item, std::int32_t size, std::int32_t plates) {
    constexpr std::int32_t kOldTextSection = 1019;
    // An old item counts only if its whole section was on as well.
    if (!GmtIsOldKeySet(old, kOldTextSection) || !GmtIsOldKeySet(old, item)) return false;
    ImportOldState(old, item);
    size_.Import(old, size);
    // The first variant passes kNoOldKey and so becomes the test of all text; the second passes
    // 22004 and becomes the test by plates.
    onPlates_.Set(plates != kNoOldKey);
    if (onPlates_) plates_.Import(old, plates);
    // Without this, another call would find the same variant again and never get to the next one.
    old.RemoveOldKey(item);
    return true;
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetLimitText;
    lines.Check(kIsSmaller, size_.ToText(), kPoints);
    if (onPlates_) lines.Check(kOnAtLeast, plates_.ToText(), kPlates);
  }

  bool Matches(const GpetOther& other) const override {
    return SameParameters(other, size_, onPlates_) && (!onPlates_ || plates_.IsSameIn(other));
  }
  // A larger size and fewer plates cover more text. A limit of 8 on at least 2 plates covers 5 on
  // at least 3, as 8 >= 5 and 2 <= 3, but not 5 without a condition on plates.
  bool IsMatchedBy(const GpetOther& other) const override {
    return size_ >= size_.Of(other) && (!onPlates_ || (onPlates_.Of(other) && plates_ <= plates_.Of(other)));
  }

  static inline const GText kName{204709, "Text size"};
  static inline const GText kDescription{203665, "Small text is hard to read, above all when several inks print it."};
  static inline const GText kIsSmaller{202410, "Text is smaller than"};
};

const GpetRegistration<GpetTextSize> kRegisterTextSize;

}  // namespace
