/*
 * Judges how the first of two old profiles stands to the second: the same, stricter, or not
 * covering it. The factories turn key numbers into conditions that can be kept and called for any
 * pair; the functions for single items have the same signature, so both kinds fit into one table
 * or into All. Values are read from both profiles at once, turned into an answer by SameOrNot,
 * RelateSets or GmtRelate, and joined by GmtWorse, where the larger enumerator wins. The order of
 * the pair matters: swapping it can turn stricter into not covering.
 */
#include "MutatorLayer/old/compare/GmtOldProfilePair.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/support/colour/GOVRequiredColors.h"

namespace {

using enum GmtRelation;
using Pair = GmtOldProfilePair;

// Both values of a key.
template <class T>
struct Both {
  T first, second;
  bool AreEqual() const { return first == second; }
  bool Are(T a, T b) const { return first == a && second == b; }
};
Both<std::int32_t> Longs(const Pair& pair, std::int32_t key) {
  return {GmtGetOldKeyLong(pair.first, key), GmtGetOldKeyLong(pair.second, key)};
}
Both<double> Reals(const Pair& pair, std::int32_t key) {
  return {GmtGetOldKeyDouble(pair.first, key), GmtGetOldKeyDouble(pair.second, key)};
}
Both<bool> Switches(const Pair& pair, std::int32_t key) {
  return {GmtIsOldKeySet(pair.first, key), GmtIsOldKeySet(pair.second, key)};
}
bool HaveEqualTexts(const Pair& pair, std::int32_t key) {
  return pair.first.GetOldKeyString(key) == pair.second.GetOldKeyString(key);
}
bool HaveEqualICCProfiles(const Pair& pair, std::int32_t key) {
  return GmtIdentifyOldKeyICCProfile(pair.first, key) == GmtIdentifyOldKeyICCProfile(pair.second, key);
}

GmtRelation SameOrNot(bool same) { return same ? kSame : kNotCovering; }
// Equality is asked first, so callers may pass a covers that also holds for equal values, such as
// >= or a subset test.
GmtRelation RelateSets(bool equal, bool covers) { return equal ? kSame : covers ? kStricter : kNotCovering; }

// A comparison and the number that it compares with.
GmtRelation RelateRanges(const Pair& pair, std::int32_t value, std::int32_t comparison) {
  const auto values = Longs(pair, value), comparisons = Longs(pair, comparison);
  const auto a = static_cast<GpetComparison>(comparisons.first), b = static_cast<GpetComparison>(comparisons.second);
  return RelateSets(GpetConditionsEqual(values.first, values.second, a, b),
                    GpetConditionCovers(values.first, values.second, a, b));
}

using Margins = std::array<double, 4>;
// The four sides lie at key to key + 3. With isOn false nothing is read and all margins stay 0,
// which TypeZone uses for a profile without margins.
Margins ReadMargins(const GmProfile& profile, std::int32_t key, bool isOn = true) {
  Margins margins{};
  for (std::int32_t side = 0; isOn && side < 4; ++side) margins[side] = GmtGetOldKeyDouble(profile, key + side);
  return margins;
}
// Every side has to be at least as large: {3, 2, 2, 2} is stricter than {2, 2, 2, 2}, but {3, 1,
// 2, 2} does not cover it.
GmtRelation RelateMargins(const Margins& first, const Margins& second) {
  return RelateSets(first == second, std::ranges::equal(first, second, std::greater_equal()));
}
GmtRelation RelateMargins(const Pair& pair, std::int32_t key) {
  return RelateMargins(ReadMargins(pair.first, key), ReadMargins(pair.second, key));
}

struct RemapEntry {
  std::array<double, 4> values;
  bool hasName;
  GString name;

  // Each value may differ by up to 0.000001, so 0.5 and 0.5000005 are equal, while the name must
  // match exactly. IsPartOf finds entries by this operator.
  bool operator==(const RemapEntry& other) const {
    constexpr double kTolerance = 1e-6;
    const auto isNear = [](double a, double b) { return std::fabs(a - b) <= kTolerance; };
    return std::ranges::equal(values, other.values, isNear) && hasName == other.hasName && name == other.name;
  }
};
// Five slots of seven keys start at 14002, 14009, 14016, 14023 and 14030: the switch of the slot,
// four values, the switch for a name and the name. Slots that are off are left out, so the result
// may be empty. A name is read only with its switch on; a text left behind cannot make two entries
// differ.
std::vector<RemapEntry> ReadRemapEntries(const GmProfile& profile) {
  constexpr std::int32_t kFirst = 14002, kStep = 7, kCount = 5, kValues = 1, kHasName = 5, kName = 6;
  std::vector<RemapEntry> entries;
  for (std::int32_t key = kFirst; key < kFirst + kCount * kStep; key += kStep) {
    if (!GmtIsOldKeySet(profile, key)) continue;
    const bool hasName = GmtIsOldKeySet(profile, key + kHasName);
    entries.push_back(
        {ReadMargins(profile, key + kValues), hasName, hasName ? profile.GetOldKeyString(key + kName) : GString()});
  }
  return entries;
}

// Order and duplicates do not matter, and an empty part belongs to any whole. Two lists are equal
// as sets when this holds both ways.
template <class T>
bool IsPartOf(const std::vector<T>& part, const std::vector<T>& whole) {
  return std::ranges::all_of(part, [&](const T& each) { return std::ranges::find(whole, each) != whole.end(); });
}

// The first name is at 12013 and the others run on from 12018, since keys between them have other
// uses: Separations reads 12014 and 12015. The list ends at the first empty name, so names after a
// gap are not read.
std::vector<GBuffer> ReadSeparationNames(const GmProfile& profile) {
  constexpr std::int32_t kFirst = 12013, kSecond = 12018;
  std::vector<GBuffer> names;
  for (std::int32_t key = kFirst;; key = key == kFirst ? kSecond : key + 1) {
    const GBuffer name = profile.GetOldKeyBytes(key);
    if (name.IsEmpty()) return names;
    names.push_back(name);
  }
}

// Whether names that do not count make more documents fail, or fewer.
GmtRelation RelateNames(const Pair& pair, const Both<std::int32_t>& comparisons) {
  // Leaving names out lowers the count: 5 separations with 2 of them ignored count as 3, which
  // makes "less than 4" true and "more than 4" false. So with an upper limit ignoring more names
  // is stricter, and with a lower limit ignoring fewer is.
  enum Comparison : std::int32_t { kLess, kAtMost, kEqual, kNotEqual, kMore, kAtLeast };
  constexpr std::int32_t kHasNames = 12012;
  const auto areBoth = [&](std::int32_t a, std::int32_t b) {
    return (comparisons.first == a || comparisons.first == b) && (comparisons.second == a || comparisons.second == b);
  };
  const auto hasNames = Switches(pair, kHasNames);
  if (hasNames.Are(false, false)) return kSame;
  const bool isUpperLimit = areBoth(kLess, kAtMost), isLowerLimit = areBoth(kMore, kAtLeast);
  // A mix such as kLess and kAtMost still has one direction. Two equal comparisons of kEqual or
  // kNotEqual have none, but go on because their names may be the same.
  if (!isUpperLimit && !isLowerLimit && !areBoth(kEqual, kEqual) && !areBoth(kNotEqual, kNotEqual)) return kNotCovering;
  // Only one profile ignores names. For an upper limit that one is stricter, for a lower limit the
  // other; for kEqual and kNotEqual both flags are false, which gives kNotCovering.
  if (!hasNames.AreEqual()) {
    return (hasNames.first ? isUpperLimit : isLowerLimit) ? kStricter : kNotCovering;
  }
  const std::vector<GBuffer> first = ReadSeparationNames(pair.first), second = ReadSeparationNames(pair.second);
  const bool hasAll = IsPartOf(second, first), hasNoMore = IsPartOf(first, second);
  return RelateSets(hasAll && hasNoMore, (isUpperLimit && hasAll) || (isLowerLimit && hasNoMore));
}

}  // namespace

GmtRelation GmtRelate(bool first, bool second) { return first == second ? kSame : first ? kStricter : kNotCovering; }

namespace GmtOldConditions {

GmtOldCondition All(std::initializer_list<GmtOldCondition> conditions) {
  // The list is copied into a vector because the array behind an initializer_list does not outlive
  // the call, while the condition does. Without conditions the answer is kSame.
  return [all = std::vector(conditions)](const Pair& pair) {
    GmtRelation worst = kSame;
    for (const GmtOldCondition& condition : all) worst = GmtWorse(worst, condition(pair));
    return worst;
  };
}

GmtOldCondition Equal(std::int32_t key) {
  return [=](const Pair& pair) { return SameOrNot(Reals(pair, key).AreEqual()); };
}

GmtOldCondition EqualText(std::int32_t key) {
  return [=](const Pair& pair) { return SameOrNot(HaveEqualTexts(pair, key)); };
}

GmtOldCondition HigherIsStricter(std::int32_t key) {
  return [=](const Pair& pair) {
    const auto values = Reals(pair, key);
    return RelateSets(values.AreEqual(), values.first >= values.second);
  };
}

GmtOldCondition LowerIsStricter(std::int32_t key) {
  return [=](const Pair& pair) {
    const auto values = Reals(pair, key);
    return RelateSets(values.AreEqual(), values.first <= values.second);
  };
}

// Each switch is judged alone and the worst answer stays. With {on, off} against {off, on} the
// first key gives kStricter and the second kNotCovering, so the result is kNotCovering.
GmtOldCondition Demands(std::initializer_list<std::int32_t> keys) {
  return [all = std::vector(keys)](const Pair& pair) {
    GmtRelation worst = kSame;
    for (const std::int32_t key : all) {
      const auto on = Switches(pair, key);
      worst = GmtWorse(worst, GmtRelate(on.first, on.second));
    }
    return worst;
  };
}

GmtOldCondition Relaxes(std::initializer_list<std::int32_t> keys) {
  // What Demands calls stricter is looser here, so the profiles change places. This takes a new
  // pair, as reference members cannot be bound again.
  return [demands = Demands(keys)](const Pair& pair) {
    const Pair swapped{pair.second, pair.first};
    return demands(swapped);
  };
}

// The value counts only while both switches are on; a number left under a switch that is off has
// no effect.
GmtOldCondition DemandsBy(std::int32_t key, std::int32_t value) {
  return [=](const Pair& pair) {
    const auto on = Switches(pair, key);
    return on.Are(true, true) ? SameOrNot(Longs(pair, value).AreEqual()) : GmtRelate(on.first, on.second);
  };
}

// The switches go to GmtRelate in reverse, since the profile without the exception is the stricter
// one. Unlike in DemandsBy, the values are compared as texts.
GmtOldCondition RelaxesBy(std::int32_t key, std::int32_t value) {
  return [=](const Pair& pair) {
    const auto on = Switches(pair, key);
    return on.Are(true, true) ? SameOrNot(HaveEqualTexts(pair, value)) : GmtRelate(on.second, on.first);
  };
}

GmtOldCondition InfoText(std::int32_t rule, std::int32_t text) {
  return [=](const Pair& pair) {
    const auto forbids = Switches(pair, rule);
    const auto ruleOf = [](bool isForbidden) {
      return isForbidden ? GpetTextRule::kDoesNotContain : GpetTextRule::kContains;
    };
    const GString first = pair.first.GetOldKeyString(text), second = pair.second.GetOldKeyString(text);
    const GpetTextRule a = ruleOf(forbids.first), b = ruleOf(forbids.second);
    return RelateSets(GpetTextConditionsEqual(first, second, a, b), GpetTextConditionCovers(first, second, a, b));
  };
}

// The value 2 stands for both kinds: 2 against 0 is stricter, while 0 against 1 or 2 does not
// cover.
GmtOldCondition ObjectKinds(std::int32_t key) {
  constexpr std::int32_t kAllKinds = 2;
  return [=](const Pair& pair) {
    const auto kinds = Longs(pair, key);
    return RelateSets(kinds.AreEqual(), kinds.first == kAllKinds);
  };
}

// Demanding A already rules out a different B, so a first profile that demands A is stricter than
// a second that forbids B. If the texts are equal, one demands what the other forbids. Two
// different demands, or two different bans, do not cover each other.
GmtOldCondition DemandedOrForbidden(std::int32_t isDemanded, std::int32_t value) {
  return [=](const Pair& pair) {
    const auto demanded = Switches(pair, isDemanded);
    const bool isEqual = HaveEqualTexts(pair, value);
    return RelateSets(demanded.AreEqual() && isEqual, demanded.Are(true, false) && !isEqual);
  };
}

GmtOldCondition ICCProfiles(std::int32_t key) {
  constexpr std::int32_t kOfColorManagement = 1;
  return [=](const Pair& pair) {
    const auto values = Longs(pair, key);
    const bool first = values.first == kOfColorManagement, second = values.second == kOfColorManagement;
    // Where there is no profile for a kind of color, it needs no tag.
    if (first != second) return kNotCovering;
    // Neither uses the colour management here, so its profiles do not matter. Values other than 1
    // count as the same even if they differ, such as 0 and 2.
    if (!first) return kSame;
    bool same = true;
    for (std::int32_t i = 0; i < GpetColorTags::kProfileCount; ++i) {
      same &= HaveEqualICCProfiles(pair, GpetColorTags::kFirstProfile + i);
    }
    return SameOrNot(same);
  };
}

// One or two conditions of each profile are joined into a set of versions, so that different
// wordings of the same set are equal. The first is stricter when its set contains that of the
// second, as "below 5" contains "below 4".
GmtRelation PDFVersions(const Pair& pair) {
  constexpr std::int32_t kComparison = 3002, kVersion = 3003, kHasSecond = 3004;
  constexpr std::int32_t kSecondComparison = 3005, kSecondVersion = 3006;
  const auto read = [](const GmProfile& profile) {
    GRangeSet versions;
    const auto add = [&](std::int32_t comparison, std::int32_t version) {
      versions.AddSet(GpetMakeConditionSet(GmtGetOldKeyLong(profile, version),
                                           static_cast<GpetComparison>(GmtGetOldKeyLong(profile, comparison))));
    };
    add(kComparison, kVersion);
    if (GmtIsOldKeySet(profile, kHasSecond)) add(kSecondComparison, kSecondVersion);
    return versions;
  };
  constexpr std::int32_t kNotContained = 2;
  const GRangeSet first = read(pair.first), second = read(pair.second);
  return RelateSets(first == second, second.CompareTo(first) != kNotContained);
}

GmtRelation Security(const Pair& pair) {
  constexpr std::int32_t kAnyRestriction = 5004, kEncryption = 5001;
  const GmtRelation general = Demands({kEncryption, kAnyRestriction})(pair);
  // That one reports whatever the others do.
  if (Switches(pair, kAnyRestriction).first) return general;
  return GmtWorse(general, Demands({5002, 5003, 34000, 34001})(pair));
}

GmtRelation PageBoxLayout(const Pair& pair) {
  constexpr std::int32_t kHasDistances = 6001, kSmallest = 6002, kLargest = 6003, kDistanceBoxes = 6004;
  const auto has = Longs(pair, kHasDistances);
  // The setting has to agree. At 0 in both profiles the distances are not in use, and what their
  // keys hold is ignored.
  if (!has.AreEqual() || has.first == 0) return SameOrNot(has.AreEqual());
  return All({Equal(kDistanceBoxes), HigherIsStricter(kSmallest), HigherIsStricter(kLargest)})(pair);
}

GmtRelation NumberOfPages(const Pair& pair) {
  enum Rule : std::int32_t { kCompares, kEvenOrOdd, kMultiple };
  constexpr std::int32_t kRule = 8004, kComparison = 8005, kCount = 8006, kParity = 8007, kFactor = 8008, kOdd = 0;
  const auto rules = Longs(pair, kRule), parities = Longs(pair, kParity), factors = Longs(pair, kFactor);
  if (rules.Are(kCompares, kCompares)) return RelateRanges(pair, kCount, kComparison);
  if (rules.Are(kEvenOrOdd, kEvenOrOdd)) return SameOrNot(parities.AreEqual());
  if (rules.Are(kMultiple, kMultiple)) {
    // A multiple of 6 is also one of 3, so factor 6 is stricter than 3, while 3 does not cover 6.
    // The test for > 0 has to come first, as % by 0 is undefined.
    return RelateSets(factors.AreEqual(), factors.second > 0 && factors.first % factors.second == 0);
  }
  // Objecting to odd numbers of pages is the same as demanding a multiple of 2, so these two rules
  // can match although their kinds differ.
  if (rules.Are(kMultiple, kEvenOrOdd)) return SameOrNot(parities.second == kOdd && factors.first == 2);
  if (rules.Are(kEvenOrOdd, kMultiple)) return SameOrNot(parities.first == kOdd && factors.second == 2);
  return SameOrNot(rules.AreEqual());
}

GmtRelation TypeZone(const Pair& pair) {
  constexpr std::int32_t kBox = 8012, kHasMargins = 8013, kMargins = 8014, kInsideOnly = 8018, kIgnoresSome = 8019;
  const GmtRelation general = All({Equal(kBox), Relaxes({kIgnoresSome})})(pair);
  const auto has = Switches(pair, kHasMargins);
  if (has.Are(true, true) && !Switches(pair, kInsideOnly).AreEqual()) return kNotCovering;
  // Missing margins are read as 0. Margins of 5 against none are stricter, none against 5 does not
  // cover, and margins of 0 equal none.
  return GmtWorse(general, RelateMargins(ReadMargins(pair.first, kMargins, has.first),
                                         ReadMargins(pair.second, kMargins, has.second)));
}

GmtRelation CloseToPageEdge(const Pair& pair) {
  constexpr std::int32_t kBox = 38020, kDistances = 38021, kMode = 38026, kOtherDistances = 38027;
  for (const std::int32_t key : {38025, 38031, 38034}) {
    if (!Switches(pair, key).AreEqual()) return kNotCovering;
  }
  constexpr std::int32_t kToBleedBox = 1;  // the other distances then tell by how much an object may fall short of it
  // In this mode smaller distances are stricter, but RelateMargins takes larger ones as stricter,
  // so the pair is swapped for it. The mode of the first is enough: if the modes differ,
  // Equal(kMode) makes the result kNotCovering anyway.
  const Pair others = Longs(pair, kMode).first == kToBleedBox ? Pair{pair.second, pair.first} : pair;
  return GmtWorse(All({Equal(kBox), Equal(kMode)})(pair),
                  GmtWorse(RelateMargins(pair, kDistances), RelateMargins(others, kOtherDistances)));
}

GmtRelation InkCoverage(const Pair& pair) {
  enum Measure : std::int32_t { kObjects, kPages };
  constexpr std::int32_t kLimit = 11005, kIgnoresSmall = 11006, kSmall = 11007, kMeasure = 40101;
  constexpr std::int32_t kPageWindow = 40102, kHasObjectWindow = 36000, kObjectWindow = 36001;
  const GmtRelation general = All({LowerIsStricter(kLimit), RelaxesBy(kIgnoresSmall, kSmall)})(pair);
  const auto measures = Longs(pair, kMeasure);
  if (measures.Are(kPages, kPages)) return GmtWorse(general, LowerIsStricter(kPageWindow)(pair));
  // Limits for objects and for pages cannot be compared, even if their numbers are equal.
  if (!measures.Are(kObjects, kObjects)) return kNotCovering;
  const auto has = Switches(pair, kHasObjectWindow);
  const bool haveBoth = has.Are(true, true);
  // A window in the first alone is stricter, in the second alone it is not covered. With both on,
  // the smaller window is the stricter one.
  return GmtWorse(general, haveBoth ? LowerIsStricter(kObjectWindow)(pair) : GmtRelate(has.first, has.second));
}

GmtRelation Separations(const Pair& pair) {
  constexpr std::int32_t kComparison = 12008, kCount = 12009, kHasKind = 12014, kKind = 12015;
  for (const std::int32_t key : {12010, 12011, 38015, kHasKind}) {
    if (!Switches(pair, key).AreEqual()) return kNotCovering;
  }
  if (Switches(pair, kHasKind).first && !Longs(pair, kKind).AreEqual()) return kNotCovering;
  // RelateNames needs the comparison, too, because its direction decides whether ignoring more
  // names is stricter. It does not look at the counts, which RelateRanges judges.
  return GmtWorse(RelateRanges(pair, kCount, kComparison), RelateNames(pair, Longs(pair, kComparison)));
}

GmtRelation ColorRemap(const Pair& pair) {
  constexpr std::int32_t kSet = 14001, kHasTarget = 14037, kTarget = 14038;
  const auto hasTarget = Switches(pair, kHasTarget);
  if (!Switches(pair, kSet).AreEqual()) return kNotCovering;
  const auto targets = Longs(pair, kTarget);
  const std::vector<RemapEntry> first = ReadRemapEntries(pair.first), second = ReadRemapEntries(pair.second);
  // Gradients are judged by it, too, also where images are left out.
  const auto getTarget = [](bool hasTarget, std::int32_t target, bool hasColors) {
    return hasTarget ? target : GOVRequiredColors::GetGradientsWithoutImages(target, hasColors);
  };
  if (!GpetChooseSame(first, getTarget(hasTarget.first, targets.first, !first.empty()), second,
                      getTarget(hasTarget.second, targets.second, !second.empty()))) {
    return kNotCovering;
  }
  // What is listed is allowed; without a list other rules hold.
  if (first.empty() != second.empty()) return kNotCovering;
  // The shorter list allows less: {A} against {A, B} is stricter, {A, B} against {A} does not
  // cover.
  return GmtWorse(GmtRelate(hasTarget.first, hasTarget.second),
                  RelateSets(IsPartOf(first, second) && IsPartOf(second, first), IsPartOf(first, second)));
}

GmtRelation CompositeFonts(const Pair& pair) { return ObjectKinds(34008)(pair); }

GmtRelation RotatedImages(const Pair& pair) {
  constexpr std::int32_t kHasLimit = 24001, kLimit = 24002, kHighestLimit = 45;  // others allow as much as this one
  const auto on = Switches(pair, kHasLimit);
  const auto limits = Longs(pair, kLimit);
  // The limit is an allowance, so the profile without one is stricter and the switches go in
  // reversed.
  if (!on.Are(true, true)) return GmtRelate(on.second, on.first);
  // Limits above 45 are cut to it, so 60 and 90 compare as equal.
  const std::int32_t first = std::min(limits.first, kHighestLimit), second = std::min(limits.second, kHighestLimit);
  return RelateSets(first == second, first > second);
}

GmtRelation ScaledImages(const Pair& pair) {
  constexpr std::int32_t kHasLimit = 24006, kLimit = 24007;
  const auto on = Switches(pair, kHasLimit);
  const auto limits = Longs(pair, kLimit);
  // A limit of 0 or less counts as none. A profile without a limit is the stricter one, hence the
  // reversed order in GmtRelate; with two limits the lower one is stricter.
  const bool first = on.first && limits.first > 0, second = on.second && limits.second > 0;
  return first && second ? LowerIsStricter(kLimit)(pair) : GmtRelate(second, first);
}

GmtRelation OPIVersions(const Pair& pair) {
  constexpr std::int32_t kVersion = 27002, kBothAllowed = 2;
  const auto versions = Longs(pair, kVersion);
  // A second profile that allows both versions is covered by a first that allows only one of them.
  return RelateSets(versions.AreEqual(), versions.second == kBothAllowed);
}

GmtRelation OutputIntent(const Pair& pair) {
  constexpr std::int32_t kStandard = 39003, kProfile = 31201, kAny = 1;
  struct Part {
    std::int32_t isOn, rule;
    std::vector<std::int32_t> texts;
  };
  static const Part kParts[] = {{31006, 31007, {kProfile}}, {31008, 31009, {35004, 35005, 35006}}};
  GmtRelation worst = Equal(kStandard)(pair);
  for (const Part& part : kParts) {
    const auto on = Switches(pair, part.isOn);
    worst = GmtWorse(worst, GmtRelate(on.first, on.second));
    // The rule and the texts matter only where both profiles check this part; GmtRelate has judged
    // the other cases.
    if (!on.Are(true, true)) continue;
    const auto rules = Longs(pair, part.rule);
    const auto isSame = [&](std::int32_t key) {
      return key == kProfile ? HaveEqualICCProfiles(pair, key) : HaveEqualTexts(pair, key);
    };
    // With kAny in the first the texts are not compared. If the second has another rule, the rules
    // differ and the answer is still kNotCovering.
    const bool sameTexts = rules.first == kAny || std::ranges::all_of(part.texts, isSame);
    worst = GmtWorse(worst, SameOrNot(rules.AreEqual() && sameTexts));
  }
  return worst;
}

}  // namespace GmtOldConditions
