/*
 * Answers whether conditions and settings of profiles mean the same, or whether one covers the
 * other. Number conditions become range sets and text conditions lists of entries, and both are
 * then compared by what they match, not by how they are written. The rest loads single items from
 * a profile to judge annotations and colour management. There a missing item is a normal case, for
 * which each function has its own answer.
 */
#include "MutatorLayer/itemcore/GpetConditions.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"

namespace {

// The answers of GRangeSet::CompareTo.
enum RangeRelation : std::int32_t { kEqualRanges = 1, kNotContained = 2 };

// Entries are trimmed, and blank ones are only noted in hasEmpty: "a, b," gives "a" and "b" with
// hasEmpty set. A text without any pieces counts as one blank entry.
struct TextEntries {
  explicit TextEntries(const GString& text) {
    GTable<GString> pieces;
    text.Split(GString(","), pieces, true);
    hasEmpty = pieces.IsEmpty();
    for (GString& piece : pieces) {
      piece.TrimLeft();
      piece.TrimRight();
      hasEmpty |= piece.IsEmpty();
      if (!piece.IsEmpty()) entries.Append(piece);
    }
  }
  // Whether every text that has an entry of the other list in it has one of these.
  bool FindsAllOf(const TextEntries& other) const {
    // With "ab" here and "abc,xab" there this is true, as both contain "ab"; the other way round
    // it is false. A blank entry in the other list needs one here.
    return (hasEmpty || !other.hasEmpty) &&
           std::ranges::all_of(other.entries, [&](auto& entry) { return GpetListContainsEntryOf(entries, entry); });
  }

  GTable<GString> entries;
  bool hasEmpty;
};

struct AnnotationItems {
  explicit AnnotationItems(const GmProfile& profile)
      : text(GpetLoadOnlyItem(kGpetAnnotationsTextType, profile)),
        others(GpetLoadOnlyItem(kGpetAnnotationsOtherType, profile)),
        fields(GpetLoadOnlyItem(kGpetOtherObjectsFormFields, profile)) {}
  // Any of the three pointers can be null, so this must be true before they are used.
  bool IsComplete() const { return text && others && fields; }
  std::unique_ptr<GpetProfileItem> text, others, fields;
};

// Both ends are included. It stops at the first switch that is off, and firstTag passes lastTag
// only if none was.
bool AreAllOn(const GpetProfileItem& item, std::int32_t firstTag, std::int32_t lastTag) {
  while (firstTag <= lastTag && item.Get<bool>(firstTag)) ++firstTag;
  return firstTag > lastTag;
}

// The ICC profiles that a profile uses; nothing when it leaves them to the library.
std::optional<std::vector<GString>> GetICCProfiles(bool forImages, const GmProfile& profile) {
  using namespace GpetColorTags;
  const auto item = GpetLoadOnlyItem(kGpetColorManagement, profile);
  if (!item) return std::nullopt;
  // Images go by the main set only if they are to follow it and it is enabled; otherwise their own
  // set decides.
  const std::int32_t set =
      forImages && !(item->Get<bool>(kImagesAsOthers) && item->Get<bool>(kEnabled)) ? kForImages : 0;
  if (!item->Get<bool>(kEnabled + set)) return std::nullopt;
  std::vector<GString> profiles;
  for (std::int32_t i = 0; i < kProfileCount; ++i)
    profiles.push_back(item->IdentifyICCProfile(kFirstProfile + set + i));
  return profiles;
}

}  // namespace

GRangeSet GpetMakeConditionSet(std::int32_t value, GpetComparison comparison) {
  using enum GpetComparison;
  GRangeSet set;
  // Computed in 64 bits, so that value - 1 and value + 1 can't overflow at the ends of the 32-bit
  // range. A range that is empty after clamping is left out: less than the smallest value gives an
  // empty set.
  const auto add = [&](std::int64_t first, std::int64_t last) {
    first = std::max<std::int64_t>(first, GRangeSet::kOpenStart);
    last = std::min<std::int64_t>(last, GRangeSet::kOpenEnd);
    if (first <= last) set.AddRange(static_cast<std::int32_t>(first), static_cast<std::int32_t>(last));
  };
  const auto is = [&](GpetComparison a, GpetComparison b, GpetComparison c) {
    return comparison == a || comparison == b || comparison == c;
  };
  // The set is put together from what lies below, at and above the value. For 5, kAtMost adds
  // everything to 4 and then 5, while kNotEqual adds everything to 4 and everything from 6.
  if (is(kLess, kAtMost, kNotEqual)) add(GRangeSet::kOpenStart, std::int64_t{value} - 1);
  if (is(kAtMost, kEqual, kAtLeast)) add(value, value);
  if (is(kMore, kAtLeast, kNotEqual)) add(std::int64_t{value} + 1, GRangeSet::kOpenEnd);
  return set;
}

bool GpetRangesCover(const GRangeSet& ranges, const GRangeSet& others) {
  // Equal sets count as covered, too.
  return others.CompareTo(ranges) != kNotContained;
}

bool GpetConditionsEqual(std::int32_t valueA, std::int32_t valueB, GpetComparison a, GpetComparison b) {
  return GpetMakeConditionSet(valueB, b).CompareTo(GpetMakeConditionSet(valueA, a)) == kEqualRanges;
}

bool GpetConditionCovers(std::int32_t valueA, std::int32_t valueB, GpetComparison a, GpetComparison b) {
  // Less than 10 covers less than 5, since the numbers to 4 all lie within those to 9.
  return GpetRangesCover(GpetMakeConditionSet(valueA, a), GpetMakeConditionSet(valueB, b));
}

bool GpetListContainsEntryOf(const GTable<GString>& list, const GString& text) {
  return std::ranges::any_of(list, [&](const GString& entry) { return text.Find(entry) >= 0; });
}

bool GpetTextConditionsEqual(const GString& own, const GString& other, GpetTextRule ownRule, GpetTextRule otherRule) {
  const TextEntries a(own), b(other);
  // Covering each other is enough: "ab" equals "ab,abc", because a text with "abc" also has "ab".
  return ownRule == otherRule && a.FindsAllOf(b) && b.FindsAllOf(a);
}

bool GpetTextConditionCovers(const GString& own, const GString& other, GpetTextRule ownRule, GpetTextRule otherRule) {
  using enum GpetTextRule;
  const TextEntries a(own), b(other);
  if (ownRule == kContains) return otherRule == kContains && a.FindsAllOf(b);
  if (ownRule != kDoesNotContain) return false;
  // For two exclusions the roles are swapped. Not containing "abc" covers not containing "ab", as
  // a text without "ab" can't have "abc".
  if (otherRule != kContains) return otherRule == kDoesNotContain && b.FindsAllOf(a);
  // An empty text lacks every entry, and a text that has one is not empty.
  if (b.entries.IsEmpty() && !a.hasEmpty) return !a.entries.IsEmpty();
  return a.entries.IsEmpty() && !b.hasEmpty && !b.entries.IsEmpty();
}

bool GpetHasAnnotationEquivalent(const GmProfile& profile) {
  constexpr std::int32_t kFirstTextKind = 28000, kLastTextKind = 28002, kOnlyInsideBox = 28003;
  constexpr std::int32_t kFirstOtherKind = 28006, kLastOtherKind = 28010, kWatermarks = 28012, kScreens = 28013;
  const AnnotationItems items(profile);
  // IsComplete() has to stand first, because the later terms use the items.
  return items.IsComplete() && profile.IsCategoryOn(kGmAnnotations) && profile.IsCategoryOn(kGmOtherObjects) &&
         AreAllOn(*items.text, kFirstTextKind, kLastTextKind) && !items.text->Get<bool>(kOnlyInsideBox) &&
         AreAllOn(*items.others, kFirstOtherKind, kLastOtherKind) && AreAllOn(*items.others, kWatermarks, kScreens);
}

bool GpetLegacyAnnotationState(const GmProfile& profile) {
  const AnnotationItems items(profile);
  const auto warns = [](const auto& item) { return item->GetState() == GpetState::kWarning; };
  // A missing item gives true before the states are read. Otherwise a single warning among the
  // three makes it false.
  return !items.IsComplete() || !(warns(items.text) || warns(items.others) || warns(items.fields));
}

std::int32_t GpetColorSwitches::Resolve(std::int32_t tag) const {
  using namespace GpetColorTags;
  const auto isProfile = [&](std::int32_t set) {
    return tag >= kFirstProfile + set && tag < kFirstProfile + set + kProfileCount;
  };
  if (imagesAsOthers) {
    // The main tag this gives still passes through the last step, so an image target can end at
    // the main source.
    if (isProfile(kForImages) || tag == kEnabled + kForImages || tag == kIntent + kForImages) tag -= kForImages;
  } else if (imageTargetsAsSources && isProfile(kForImages)) {
    tag -= tag % 2;
  }
  // Takes a target back to its source, which needs source tags to be even: an offset of 5 becomes
  // 4, and 4 stays.
  if (targetsAsSources && isProfile(0)) tag -= tag % 2;
  return tag;
}

GString GpetIdentifyICCProfile(const GString& name, const GCICCProfileRef& icc) {
  GBuffer digest;
  if (icc) HexEncodeBuffer(icc->GetMD5(), digest);
  // The digest tells apart profiles that share a name; without a profile it stays empty.
  return name + GString(" ") + GString(digest.CStr());
}

std::int32_t GpetResolveColorManagementParameter(const GmProfile& profile, std::int32_t tag) {
  const auto item = GpetLoadOnlyItem(kGpetColorManagement, profile);
  return item ? GpetColorSwitches::Of(*item).Resolve(tag) : tag;
}

GpetColorSwitches GpetColorSwitches::Of(const GpetProfileItem& item) {
  using namespace GpetColorTags;
  return {item.Get<bool>(kImagesAsOthers), item.Get<bool>(kTargetsAsSources),
          item.Get<bool>(kTargetsAsSources + kForImages)};
}

bool GpetCompareColorManagement(bool forImages, const GmProfile& a, const GmProfile& b) {
  // Two profiles that both leave the choice to the library count as equal, but one that does so
  // never equals one with a list.
  return GetICCProfiles(forImages, a) == GetICCProfiles(forImages, b);
}
