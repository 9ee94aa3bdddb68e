/*
 * Counts the separations of a document, or of one page box, and compares the number with a limit
 * from the profile. The switches and the list of spot names become a set of exceptions, which goes
 * to the check together with the limit and the condition. The list of names is one text in memory
 * but is spread over 28 tags when stored, and is joined again when read or imported. The
 * comparisons at the end decide whether two items report the same, or whether this one reports all
 * that the other does; they have to weigh the exceptions too, as these change the count.
 */
#include <algorithm>
#include <numeric>
#include <vector>

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/colour/GpetColorTexts.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/checks/spots/GOVCheckNumSeparations.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {

// Names of spot colours between commas. Older editors had 28 short texts for them, which end at the first empty one; it
// is stored as they are, and takes them all.
class SpotNames final : public GpetString {
 public:
  explicit SpotNames(GpetProfileItem* item) : GpetValue(item, 11025, "Names", {}, 12013) {}
  // Gives the 27 old keys from 12018 to 12044, which Import reads after the first one. The item
  // has to name them to its base class, as the parameter itself is declared with key 12013 only.
  static std::vector<std::int32_t> GetMoreOldKeys() {
    std::vector<std::int32_t> keys(kMoreTexts);
    std::iota(keys.begin(), keys.end(), kFirstMoreOldKey);
    return keys;
  }
  GTable<GBuffer> GetNamesOf(const GpetProfileItem& item) const {
    GTable<GBuffer> names;
    GpetAppendSpotNames(Of(item), names);
    return names;
  }

  // Fills one text after the other and cuts only between names. With 240 characters in a text, a
  // name of 13 still fits, as 240 + 13 + 2 is 255, while one of 14 starts the next text. A name
  // that is too long by itself is kept whole in a text of its own. Once there are 28 texts, the
  // last one takes the remaining names, whatever its length.
  void Write(GSettingsStore& store) const override {
    constexpr std::int32_t kLongest = 255;
    std::vector<std::string> texts(1);
    for (const GBuffer& name : GetNamesOf(item_)) {
      const bool fits = std::ssize(texts.back()) + name.GetLength() + 2 <= kLongest;
      if (!texts.back().empty() && !fits && texts.size() <= kMoreTexts) texts.emplace_back();
      texts.back() += (texts.back().empty() ? "" : ", ") + name.ToStdString();
    }
    // The unused texts are written as empty ones, so that a later Read stops there and does not
    // pick up names from an earlier, longer list.
    texts.resize(kMoreTexts + 1);
    for (std::size_t i = 0; i < texts.size(); ++i)
      GOVWriteField(store, i == 0 ? GetTag() : kFirstMoreTag + static_cast<std::int32_t>(i) - 1,
                    GString::FromUTF8(texts[i]));
  }
  void Read(const GSettingsStore& store) override {
    Join(GetTag(), kFirstMoreTag, [&](std::int32_t tag) {
      GString text;
      // A missing tag leaves the text empty, which ends the join just as a stored empty text does.
      if (store.Contains(tag)) GOVReadField(store, tag, text);
      return text;
    });
  }
  void Import(const GmProfile& old, std::int32_t key) override {
    Join(key, kFirstMoreOldKey, [&](std::int32_t each) { return old.GetOldKeyString(each); });
  }

 private:
  static constexpr std::int32_t kMoreTexts = 27, kFirstMoreTag = 11028, kFirstMoreOldKey = 12018;

  // Joins the text of `first` with up to 27 more, numbered from `next`. "A, B", "C" and an empty
  // text give "A, B, C". If the first text is empty, the value becomes empty, whatever the others
  // hold.
  template <class GetText>
  void Join(std::int32_t first, std::int32_t next, GetText getText) {
    const std::int32_t end = next + kMoreTexts;
    GString all, text = getText(first);
    // Only the copy is trimmed: a text of blanks ends the list, but the others are joined as they
    // are.
    for (GString trimmed = text; trimmed.TrimRight(), !trimmed.IsEmpty(); trimmed = text) {
      all = all.IsEmpty() ? text : all + GString(", ") + text;
      // The test comes after the text was added, so that the 28th is still taken, and before
      // `next` would run past the last tag.
      if (next == end) break;
      text = getText(next++);
    }
    Set(all);
  }
};

// Reports documents by the number of plates that they need.
class GpetColorNoOfSeparations final : public GpetItem<57> {
 public:
  GpetColorNoOfSeparations()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .oldSection = 1009,
                  .oldItem = 12007,
                  .moreOldKeys = SpotNames::GetMoreOldKeys()}) {}

 private:
  GpetChoice<GpetComparison> condition_{this, 11020, "Condition", kGpetComparisonWords, GpetComparison::kMore, 12008};
  GpetLong number_{this, 11021, "Number", 0, 12009};
  GpetBool ignoreProcess_{this, 11022, "IgnoreProcessColors", false, 12010};
  GpetBool ignoreAll_{this, 11023, "IgnoreAll", false, 12011};
  GpetBool ignoreNames_{this, 11024, "IgnoreNames", false, 12012};
  SpotNames names_{this};
  GpetBool onlyInBox_{this, 11026, "OnlyInsideBox", false, 12014};
  GpetPageBox box_{this, 11027, "PageBox", GpetBox::kMedia, 12015};
  // Unlike the other switches for exceptions this one starts as on, so plates without ink do not
  // count unless the profile says so.
  GpetBool ignoreEmpty_{this, 11056, "IgnoreEmptyPlates", true, 38015};
  GpetBool editorFlag_{this, 11093, "EditorFlag1", true};  // kept for editors; nothing here acts on it

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    using C = GOVCheckNumSeparations;  // it is told what is wanted, not what is reported
    // The selection has to be in the list before the check that works on it.
    if (onlyInBox_) {
      GpetSelectPartlyInside(list, box_.GetType(), /*withAnnotations=*/false, /*withClips=*/false);
    } else {
      list.All();
    }
    C::Exceptions exceptions;
    exceptions.process = ignoreProcess_;
    exceptions.withoutInk = ignoreEmpty_;
    exceptions.all = ignoreAll_;
    // Names that are filled in but switched off must not reach the check; the table then stays
    // empty.
    if (ignoreNames_) exceptions.names = names_.GetNamesOf(*this);
    // The condition is turned into its opposite: to report more than 4 plates, the check is told
    // that at most 4 are wanted.
    list.Check<C>(condition_.Pick({C::kAtLeast, C::kMore, C::kNotEqual, C::kEqual, C::kAtMost, C::kLess}, C::kEqual),
                  *number_, exceptions);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kNumberIs, GpetComparisonMessageText(condition_), number_.ToText());
    lines.CheckIf(ignoreProcess_, kIgnoreProcess);
    lines.CheckIf(ignoreAll_, kIgnoreAll);
    if (ignoreNames_) lines.Check(kIgnoreNames, *names_);
    lines.CheckIf(ignoreEmpty_, kIgnoreEmpty);
    if (onlyInBox_) lines.Check(kGpetInsideBoxLine, GpetKindMessageText(box_.GetType()));
  }

  // How the plates that one item leaves out compare with those of the other.
  struct Exempt {
    bool ownHasAll, theirsHasAll;  // of the other's
  };
  Exempt CompareNames(const GpetProfileItem& other) const {
    const auto own = ignoreNames_ ? names_.GetNamesOf(*this) : GTable<GBuffer>();
    const auto theirs = ignoreNames_.Of(other) ? names_.GetNamesOf(other) : GTable<GBuffer>();
    // Looks only at whether a name occurs, so order and repeated names make no difference. An
    // empty `b` is always contained.
    const auto hasAll = [](const GTable<GBuffer>& a, const GTable<GBuffer>& b) {
      return std::ranges::all_of(b, [&](const GBuffer& name) { return std::ranges::count(a, name) > 0; });
    };
    return {hasAll(own, theirs), hasAll(theirs, own)};
  }

  bool IsSameCount(const GpetProfileItem& other) const {
    return SameParameters(other, ignoreProcess_, ignoreAll_, ignoreEmpty_, onlyInBox_) &&
           (!onlyInBox_ || box_.IsSameIn(other));
  }
  bool Matches(const GpetOther& other) const override {
    const Exempt exempt = CompareNames(other);
    return IsSameCount(other) && exempt.ownHasAll && exempt.theirsHasAll &&
           GpetConditionsEqual(number_, number_.Of(other), condition_, condition_.Of(other));
  }
  // Leaving out more plates gives lower numbers: that reports more where few are too few, and less where many are too
  // many.
  bool IsMatchedBy(const GpetOther& other) const override {
    using enum GpetComparison;
    if (!IsSameCount(other) || !GpetConditionCovers(number_, number_.Of(other), condition_, condition_.Of(other))) {
      return false;
    }
    const Exempt exempt = CompareNames(other);
    const auto both = [&](GpetComparison a, GpetComparison b) {
      return (condition_ == a || condition_ == b) && (condition_.Of(other) == a || condition_.Of(other) == b);
    };
    if (both(kLess, kAtMost)) return exempt.ownHasAll;
    // With "more than 4" and six plates, an item that leaves out Gold counts 5 and reports, while
    // one that leaves out Gold and Silver counts 4 and does not. So the other item has to leave
    // out at least what this one does.
    if (both(kMore, kAtLeast)) return exempt.theirsHasAll;
    // For equal, not equal and mixed conditions a lower count may go either way, so the names must
    // be the same.
    return exempt.ownHasAll && exempt.theirsHasAll;
  }

  static inline const GText kName{204719, "Number of separations"};
  static inline const GText kDescription{203763, "Each separation needs a plate and an ink."};
  static inline const GText kNumberIs{201514, "Number of separations is"};
  static inline const GText kIgnoreProcess{201516, "Ignore process colors"};
  static inline const GText kIgnoreAll{201517, "Ignore the color All"};
  static inline const GText kIgnoreNames{201518, "Ignore the spot colors"};
  static inline const GText kIgnoreEmpty{201519, "Ignore plates without ink"};
};

const GpetRegistration<GpetColorNoOfSeparations> kRegisterColorNoOfSeparations;

}  // namespace
