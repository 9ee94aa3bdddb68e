/*
 * Turns one comparison of image resolution into a check and, if wanted, a resampling step.
 * HasCondition guards both, SelectScope narrows the list for both, and GetCondition gives both the
 * same limits, so the fix works on what the check reports. Old profiles are converted by repeated
 * calls of ImportOldKeys, each of which fills one item and uses up or marks the old keys it has
 * read. Matches and IsMatchedBy compare two items by the parameters that their comparison uses.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "MutatorLayer/itemcore/GpetImageSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/images/GOVCheckImageResolution.h"
#include "PDFObjectActions/selectors/images/GOVSelectByImageResolution.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"

namespace {

using GpetResolution = GOVResolutionCondition;

// Reports images by the resolution at which they are placed, and can resample them. A profile may have several.
class GpetImagesResolution final : public GpetItem<137> {
 public:
  GpetImagesResolution() : GpetItem({.name = kName, .description = kDescription}) {}

 private:
  // The order of the values in these enums is also that of the words in the GpetChoice parameters
  // and of the lists given to Pick. A new value needs the same place in each of them, and
  // HasCondition tests the first and last comparison by name.
  enum Kind : std::int32_t { kColorAndGray, kOneBit };
  enum Comparison : std::int32_t { kMore, kLess, kBetween, kAtLeast, kAtMost };
  enum Scope : std::int32_t { kEveryImage, kOnlyAlone, kNotAlone };
  enum Method : std::int32_t { kSubsampling, kAverage, kBicubic, kBilinear, kBSpline };
  static constexpr std::int32_t kUsualPPI = 300, kUsualOneBitPPI = 2400;

  // Kept for editors; nothing here acts on them.
  GpetBool editorFlags_[2] = {{this, 26027, "EditorFlag1", true}, {this, 26036, "EditorFlag2"}};
  GpetChoice<Kind> kind_{this, 26028, "Images", "colorAndGray oneBit", kColorAndGray};
  GpetChoice<Comparison> comparison_{this, 26029, "Condition", "more less between atLeast atMost", kMore};
  GpetLong limit_{this, 26030, "Resolution", 450};
  GpetLong from_{this, 26031, "From", 150};
  GpetLong to_{this, 26032, "To", 450};
  GpetBool fix_{this, 26033, "Fix"};
  GpetLong newPPI_{this, 26034, "NewResolution", kUsualPPI};
  GpetChoice<Method> method_{this, 26035, "Method", "subsampling average bicubic bilinear bspline", kBicubic};
  GpetBool ignoreSmall_{this, 26037, "IgnoreSmallImages", false, kNoOldKey, 2};
  GpetLong smallSize_{this, 26038, "SmallerThan", 64, kNoOldKey, 2, 64};
  // Images that are all that their page shows.
  GpetChoice<Scope> scope_{this, 26039, "SingleImagePages", "included only excluded", kEveryImage, kNoOldKey, 2};

  // The two last comparisons are as new as the last three parameters.
  void WriteParameters(GSettingsStore& store) const override {
    // The usual writing comes first for every comparison. With kAtLeast or kAtMost each parameter
    // is then written as well, together with the version tag, so that a store with one of these
    // newer comparisons is marked by its version.
    GpetProfileItem::WriteParameters(store);
    if (comparison_ != kAtLeast && comparison_ != kAtMost) return;
    for (const GpetParam* param : GetParams()) param->Write(store);
    store.SetLong(kVersionTag, GetSettingsVersion());
  }

  // A stored choice may lie outside its enum. Such an item then adds neither check nor fix,
  // instead of handing on a condition without meaning.
  bool HasCondition() const {
    return (kind_ == kColorAndGray || kind_ == kOneBit) && comparison_ >= kMore && comparison_ <= kAtMost;
  }
  GpetResolution GetCondition() const {
    using R = GpetResolution;
    // Only kBetween takes its lower bound from from_. With the default numbers it gives 150 and
    // 450, while kMore gives the limit 450. The upper bound is filled in from to_ for the other
    // comparisons as well.
    return {kind_ == kOneBit ? R::kOneBit : R::kColorOrGray,
            comparison_.Pick({R::kMore, R::kLess, R::kBetween, R::kAtLeast, R::kAtMost}),
            comparison_ == kBetween ? from_ : limit_, to_};
  }

  // Where the check looks, and so the fix.
  void SelectScope(GpetList& list) const {
    // Starts from everything and only ever narrows: first small images go, then those on the wrong
    // sort of page. With the default settings neither happens and the list keeps all.
    list.All();
    if (ignoreSmall_) list.AndNot<GOVSelectByImageSize>(*smallSize_);
    if (scope_ == kOnlyAlone) list.And<GOVSelectSingleImagePageImage>();
    if (scope_ == kNotAlone) list.AndNot<GOVSelectSingleImagePageImage>();
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (!HasCondition()) return;
    SelectScope(list);
    const GpetResolution condition = GetCondition();
    list.Check<GOVCheckImageResolution>(condition.kind, condition.relation, condition.limit, condition.upperLimit);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // A new resolution of zero or less cannot be resampled to, so no step is added, although the
    // check still is.
    if (!fix_ || !HasCondition() || newPPI_ <= 0) return;
    SelectScope(list);
    const GpetResolution condition = GetCondition();
    list.And<GOVSelectByImageResolution>(condition);
    // The entries follow the order of Comparison. With a limit of 450, kMore gives 450 and
    // kAtLeast gives 449; kBetween from 150 gives 149; kLess and kAtMost give 0. A limit of 0 with
    // kAtLeast would give -1, which std::max raises to 0.
    const std::int32_t threshold = comparison_.Pick({condition.limit, 0, condition.limit - 1, condition.limit - 1, 0});
    GpetResampling{method_, newPPI_, std::max(threshold, 0)}.AppendFix(list, /*areReported=*/true);
  }

  // Old profiles have a lower and an upper limit for each kind of images. Each may have a second one, which makes a
  // range besides; that is read when the section is asked again.
  struct OldSection {
    Kind kind;
    std::int32_t isOn, limit, hasRange, otherLimit;
    std::int32_t fix = kNoOldKey, newPPI = kNoOldKey, method = kNoOldKey, fixesNoRange = kNoOldKey;
    // Only sections for an upper limit name a key for the fix, so its presence tells the two sorts
    // apart. In kSections these are the second and the fourth.
    bool IsUpper() const { return fix != kNoOldKey; }
  };

  Imported ImportOldKeys(GmProfile& old) override {
    constexpr OldSection kSections[] = {
        {kColorAndGray, 25000, 25001, 38070, 38071},
        {kColorAndGray, 25002, 25003, 38072, 38073, 25200, 25201, 40001, 38074},
        {kOneBit, 25004, 25005, 38075, 38076},
        {kOneBit, 25006, 25007, 38077, 38078, 25203, 25204, 40000, 38079},
    };
    constexpr std::int32_t kOldImages = 1022;
    // Takes the first section still set and returns, so one call fills one item. Suppose 25000 is
    // set and 38070 as well: the first call imports the single limit, and ImportLimits marks 25000
    // with -1 and returns false, so the keys stay. The next call finds the mark, imports the range
    // and removes the keys. Without that removal the same section would be found again and again.
    for (const OldSection& section : kSections) {
      if (!GmtIsOldKeySet(old, kOldImages) || !GmtIsOldKeySet(old, section.isOn)) continue;
      if (ImportLimits(old, section)) {
        GmtRemoveOldKeys(old, {section.isOn, section.limit, section.hasRange, section.otherLimit, section.fix,
                               section.newPPI, section.method, section.fixesNoRange});
      }
      return kOneOfSeveral;
    }
    return kNothing;
  }

  // False when the section has a range besides.
  bool ImportLimits(GmProfile& old, const OldSection& section) {
    const bool fixes = GmtIsOldKeySet(old, section.fix), fixesNoRange = GmtIsOldKeySet(old, section.fixesNoRange);
    kind_.Set(section.kind);
    // Lower limits have no old key for a new resolution or a method, so they keep what is set
    // here: 300 or 2400 ppi by kind, and bicubic.
    newPPI_.Set(section.kind == kOneBit ? kUsualOneBitPPI : kUsualPPI);
    method_.Set(kBicubic);
    if (section.IsUpper()) {
      newPPI_.Import(old, section.newPPI);
      method_.Import(old, section.method);
    }
    // A value below 1, such as the -1 set further down, means that only the range is left to
    // import. The state can then no longer be read from this key and is set to a warning.
    if (GmtGetOldKeyLong(old, section.isOn) < 1) {
      comparison_.Set(kBetween);
      SetState(GpetState::kWarning);
      // The range lies beyond the single limit, so the two keys change places. For the section of
      // 25002, from_ comes from 38073 and to_ from 25003; for that of 25000, from_ comes from
      // 25001 and to_ from 38071.
      from_.Import(old, section.IsUpper() ? section.otherLimit : section.limit);
      to_.Import(old, section.IsUpper() ? section.limit : section.otherLimit);
      fix_.Set(fixes && !fixesNoRange);
      return true;
    }
    const bool hasRange = GmtIsOldKeySet(old, section.hasRange);
    comparison_.Set(section.IsUpper() ? kMore : kLess);
    ImportOldState(old, section.isOn);
    limit_.Import(old, section.limit);
    fix_.Set(fixes);
    // Must follow ImportOldState, which reads the same key: the mark overwrites the state stored
    // there.
    if (hasRange) old.SetOldKeyString(section.isOn, GString("-1"));
    return !hasRange;
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kResolutionOf, scope_.Pick({kEveryWord, kOnlyAloneWord, kNotAloneWord}),
                kind_.Pick({kColorAndGrayWord, kOneBitWord}));
    if (comparison_ == kBetween) {
      lines.Check(kBetweenWord, from_.ToText(), kAnd, to_.ToText());
    } else if (const GText word = comparison_.Pick({kMoreWord, kLessWord, {}, kAtLeastWord, kAtMostWord}); word) {
      lines.Check(word, limit_.ToText());
    }
    lines.Check(kPPI);
    if (ignoreSmall_) lines.Check(kIgnoreSmall, smallSize_.ToText(), kPixels);
    if (!fix_) return;
    lines.Fix(kResample, newPPI_.ToText(), kPPI, kBy,
              method_.Pick({kSubsamplingWord, kAverageWord, kBicubicWord, kBilinearWord, kBSplineWord}));
  }

  // Only parameters in use count. Two items with kMore and 450 match even if their from_ or to_
  // differ, and differing small sizes matter only where small images are ignored.
  bool Matches(const GpetOther& other) const override {
    return SameParameters(other, kind_, scope_, comparison_, ignoreSmall_) &&
           (comparison_ == kBetween ? SameParameters(other, from_, to_) : SameParameters(other, limit_)) &&
           (!ignoreSmall_ || smallSize_.IsSameIn(other));
  }

  // True if this condition takes in all that the other one does. More than 300 takes in more than
  // 450, less than 300 takes in less than 150, and 100 to 500 takes in 150 to 450. This item may
  // also ignore no more small images than the other: a size of 64 here passes against 100 there,
  // but not the reverse. Kind and comparison must be equal, so kMore and kAtLeast are not compared
  // with each other.
  bool IsMatchedBy(const GpetOther& other) const override {
    if (!SameParameters(other, kind_, comparison_)) return false;
    if (!scope_.IsSameIn(other) && scope_ != kEveryImage) return false;
    if (ignoreSmall_ && (!ignoreSmall_.Of(other) || smallSize_ > smallSize_.Of(other))) return false;
    if (comparison_ == kBetween) return from_ <= from_.Of(other) && to_ >= to_.Of(other);
    return comparison_ == kMore || comparison_ == kAtLeast ? limit_ <= limit_.Of(other) : limit_ >= limit_.Of(other);
  }

  static inline const GText kName{204745, "Image resolution"};
  static inline const GText kDescription{203599,
                                         "Images of low resolution print blurred; those of a needlessly high one make "
                                         "the file large. Enlarging adds pixels, not detail."};
  static inline const GText kResolutionOf{202059, "Resolution of"};
  static inline const GText kEveryWord{202080, "all"};
  static inline const GText kOnlyAloneWord{202081, "only single-page"};
  static inline const GText kNotAloneWord{202082, "all but single-page"};
  static inline const GText kColorAndGrayWord{202060, "color and grayscale images is"};
  static inline const GText kOneBitWord{202061, "1-bit images is"};
  static inline const GText kMoreWord{202062, "more than"};
  static inline const GText kLessWord{202063, "less than"};
  static inline const GText kBetweenWord{202064, "between"};
  static inline const GText kAnd{202065, "and"};
  static inline const GText kAtLeastWord{202076, "at least"};
  static inline const GText kAtMostWord{202077, "at most"};
  static inline const GText kPPI{202008, "ppi"};
  static inline const GText kIgnoreSmall{202075, "Ignore images whose width or height is less than"};
  static inline const GText kPixels{202078, "pixels"};
  static inline const GText kResample{202040, "Resample to"};
  static inline const GText kBy{202066, "by"};
  static inline const GText kSubsamplingWord{202043, "subsampling"};
  static inline const GText kAverageWord{202067, "average downsampling"};
  static inline const GText kBicubicWord{202068, "bicubic downsampling"};
  static inline const GText kBilinearWord{202069, "bilinear downsampling"};
  static inline const GText kBSplineWord{202070, "B-spline downsampling"};
};

const GpetRegistration<GpetImagesResolution> kRegisterImagesResolution;

}  // namespace
