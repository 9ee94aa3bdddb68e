#include <algorithm>
#include <array>
#include <vector>

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/colour/GpetColorTexts.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/checks/spots/GOVCheckNumSeparations.h"

namespace {

// Reports documents by the number of plates that they need.
class GpetColorNoOfSeparations final : public GpetItem<57> {
 public:
  GpetColorNoOfSeparations()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1009, .oldItem = 12007}) {}

 private:
  // One text was not long enough for all names. The texts end at the first empty one.
  struct MoreNames {
    static constexpr std::int32_t kCount = 27, kFirstTag = 11028, kFirstOldKey = 12018;
    explicit MoreNames(GpetProfileItem* item) {
      for (std::int32_t i = 0; i < kCount; ++i) {
        keys[i] = "MoreNames" + std::to_string(i + 1);
        texts.push_back(
            std::make_unique<GpetString>(item, kFirstTag + i, keys[i].c_str(), GString(), kFirstOldKey + i));
      }
    }
    std::array<std::string, kCount> keys;
    std::vector<std::unique_ptr<GpetString>> texts;
  };

  GpetChoice<GpetComparison> condition_{this, 11020, "Condition", kGpetComparisonWords, GpetComparison::kMore, 12008};
  GpetLong number_{this, 11021, "Number", 0, 12009};
  GpetBool ignoreProcess_{this, 11022, "IgnoreProcessColors", false, 12010};
  GpetBool ignoreAll_{this, 11023, "IgnoreAll", false, 12011};
  GpetBool ignoreNames_{this, 11024, "IgnoreNames", false, 12012};
  GpetString names_{this, 11025, "Names", {}, 12013};
  MoreNames moreNames_{this};
  GpetBool onlyInBox_{this, 11026, "OnlyInsideBox", false, 12014};
  GpetPageBox box_{this, 11027, "PageBox", GpetBox::kMedia, 12015};
  GpetBool ignoreEmpty_{this, 11056, "IgnoreEmptyPlates", true, 38015};
  GpetBool editorFlag_{this, 11093, "EditorFlag1", true};  // kept for editors; nothing here acts on it

  std::vector<GString> GetTexts(const GpetProfileItem& item) const {
    std::vector<GString> texts;
    GString text = names_.Of(item);
    text.TrimRight();
    if (text.IsEmpty()) return texts;
    texts.push_back(names_.Of(item));
    for (const auto& more : moreNames_.texts) {
      if (more->Of(item).IsEmpty()) break;
      texts.push_back(more->Of(item));
    }
    return texts;
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    using C = GOVCheckNumSeparations;  // it is told what is wanted, not what is reported
    if (onlyInBox_) {
      GpetSelectPartlyInside(list, box_.GetType(), /*withAnnotations=*/false, /*withClips=*/false);
    } else {
      list.All();
    }
    C::Exceptions exceptions;
    exceptions.process = ignoreProcess_;
    exceptions.withoutInk = ignoreEmpty_;
    exceptions.all = ignoreAll_;
    if (ignoreNames_) {
      for (const GString& text : GetTexts(*this)) GpetAppendSpotNames(text, exceptions.names);
    }
    list.Check<C>(condition_.Pick({C::kAtLeast, C::kMore, C::kNotEqual, C::kEqual, C::kAtMost, C::kLess}, C::kEqual),
                  *number_, exceptions);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kNumberIs, GpetComparisonMessageText(condition_), number_.ToText());
    lines.CheckIf(ignoreProcess_, kIgnoreProcess);
    lines.CheckIf(ignoreAll_, kIgnoreAll);
    if (ignoreNames_) {
      std::string names;
      for (const GString& text : GetTexts(*this)) names += (names.empty() ? "" : ", ") + text.ToUTF8();
      lines.Check(kIgnoreNames, GString::FromUTF8(names));
    }
    lines.CheckIf(ignoreEmpty_, kIgnoreEmpty);
    if (onlyInBox_) lines.Check(kGpetInsideBoxLine, GpetKindMessageText(box_.GetType()));
  }

  // How the plates that one item leaves out compare with those of the other.
  struct Exempt {
    bool ownHasAll, theirsHasAll;  // of the other's
  };
  Exempt CompareNames(const GpetProfileItem& other) const {
    const auto own = ignoreNames_ ? GetTexts(*this) : std::vector<GString>();
    const auto theirs = ignoreNames_.Of(other) ? GetTexts(other) : std::vector<GString>();
    const auto hasAll = [](const std::vector<GString>& a, const std::vector<GString>& b) {
      return std::ranges::all_of(b, [&](const GString& text) { return std::ranges::count(a, text) > 0; });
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
    if (both(kMore, kAtLeast)) return exempt.theirsHasAll;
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
