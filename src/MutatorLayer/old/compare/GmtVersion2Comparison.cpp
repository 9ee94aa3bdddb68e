/*
 * Compares two profiles of version 2 and answers with the worst relation found between any of
 * their compared settings. A static table lists the items with their group and, where an item has
 * parameters, a condition for them; CompareItem first settles who has the item on, then the check
 * levels, then the condition. Settings that do not fit this scheme have functions of their own:
 * the page box, the colour management, the item for all annotations and the embedded lists.
 * GmtCompareVersion2Profiles joins all answers with GmtWorse and leaves the table as soon as
 * nothing worse can come.
 */
#include <algorithm>

#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "MutatorLayer/old/compare/GmtOldProfileComparer.h"
#include "MutatorLayer/old/compare/GmtOldProfilePair.h"
#include "MutatorLayer/profiles/GmProfile.h"

namespace {

using namespace GmtOldConditions;
using enum GmtRelation;

// A group has a switch, and each item in it another; a condition compares what goes with the item.
struct ComparedItem {
  // Without a condition only the switches and the check level of the item count. A condition may
  // rely on the item being on in both profiles, because CompareItem does not call it otherwise.
  std::int32_t group, item;
  GmtOldCondition condition = {};
};

// Built on the first call and then shared. The conditions hold key numbers but no profile, so the
// same rows serve for any pair. The order of the rows does not change the answer, only how early
// the loop over them can stop. The item 31018 is missing on purpose: CompareAllAnnotations handles
// it, since other items can stand in for it.
const std::vector<ComparedItem>& GetComparedItems() {
  static const std::vector<ComparedItem> kItems = {
      {1000, 3000, PDFVersions},
      {1000, 3007, Relaxes({35000})},
      {1000, 3008, Equal(3009)},
      {1000, 3010},
      {1000, 3011},
      {1000, 3012, Equal(3013)},
      {1000, 3014, Demands({3015, 3016, 3017})},
      {1000, 3018},
      {1001, 4000, InfoText(4001, 4002)},
      {1001, 4003, InfoText(4004, 4005)},
      {1001, 4006, InfoText(4007, 4008)},
      {1001, 4009, InfoText(4010, 4011)},
      {1001, 4012, InfoText(4013, 4014)},
      {1001, 4015, InfoText(4016, 4017)},
      {1001, 4018},
      {1002, 5000, Security},
      {1002, 5005, Equal(5006)},
      {1002, 5007, Equal(5008)},
      {1002, 5009, Equal(5010)},
      {1002, 5011, Equal(5012)},
      {1002, 5013, Equal(5014)},
      {1002, 5015, Equal(5016)},
      {1002, 5017, Equal(5018)},
      {1002, 5019, Equal(5020)},
      {1003, 6000, PageBoxLayout},
      {1003, 38050},
      {1004, 7001},
      {1004, 7002},
      {1004, 7003, All({Equal(7004), Equal(7005)})},
      {1004, 7006, All({Equal(7007), Equal(7008)})},
      {1004, 7009, All({Equal(7010), Equal(7011)})},
      {1005, 8000, DemandsBy(8001, 8002)},
      {1005, 8003, NumberOfPages},
      {1005, 8009, Equal(8010)},
      {1005, 8011, TypeZone},
      {1007, 10000},
      {1007, 10001},
      {1008, 11000, Demands({40103})},
      {1008, 11001},
      {1008, 11002},
      {1008, 11003},
      {1008, 11004, InkCoverage},
      {1008, 11008},
      {1008, 11009},
      {1008, 11010},
      {1008, 11011},
      {1009, 12000, RelaxesBy(12001, 12002)},
      {1009, 12003, RelaxesBy(12003, 12004)},
      {1009, 12005, EqualText(40100)},
      {1009, 12007, Separations},
      {1009, 12016},
      {1009, 12017},
      {1010, 13000, ICCProfiles(13001)},
      {1010, 13002, ICCProfiles(13003)},
      {1010, 13004},
      {1010, 13005},
      {1010, 35001},
      {1011, 14000, ColorRemap},
      {1012, 15000, EqualText(15001)},
      {1012, 15002, EqualText(15003)},
      {1012, 15004, EqualText(15005)},
      {1012, 15006, EqualText(15007)},
      {1013, 16000, ObjectKinds(16001)},
      {1013, 16002, ObjectKinds(16003)},
      {1013, 16004, ObjectKinds(16005)},
      {1013, 16006, ObjectKinds(16007)},
      {1013, 16008, DemandedOrForbidden(16009, 16010)},
      {1013, 16011, DemandedOrForbidden(16012, 16013)},
      {1013, 16014},
      {1013, 16015},
      {1014, 17000},
      {1014, 17001},
      {1014, 17002},
      {1014, 17003},
      {1015, 18000, Relaxes({34004, 34005})},
      {1015, 18001, Relaxes({34006, 34007})},
      {1015, 18002},
      {1015, 18003},
      {1015, 18004, ObjectKinds(34008)},
      {1015, 18005, All({Equal(18006), EqualText(18007)})},
      {1015, 18008},
      {1016, 19000, EqualText(19001)},
      {1016, 19002, EqualText(19003)},
      {1016, 19004, EqualText(19005)},
      {1016, 19006, EqualText(19007)},
      {1016, 19008, EqualText(19009)},
      {1016, 19010, EqualText(19011)},
      {1016, 19012, EqualText(19013)},
      {1016, 19014, EqualText(19015)},
      {1017, 20000},
      {1017, 20001},
      {1017, 20002},
      {1018, 34009},
      {1018, 21000},
      {1018, 21001, All({Relaxes({21002, 21003}), RelaxesBy(21004, 21005)})},
      {1018, 21006, Equal(21007)},
      {1018, 32000},
      {1019, 22000, HigherIsStricter(22001)},
      {1019, 22002, All({HigherIsStricter(22003), LowerIsStricter(22004)})},
      {1019, 22005, All({Relaxes({22006}), HigherIsStricter(22007)})},
      {1019, 22008},
      {1019, 22009},
      {1020, 23000, HigherIsStricter(23001)},
      {1020, 23002, All({HigherIsStricter(23003), LowerIsStricter(23004)})},
      {1020, 23005, LowerIsStricter(23006)},
      {1020, 23007, LowerIsStricter(23008)},
      {1020, 23009, HigherIsStricter(23010)},
      {1020, 23011},
      {1021, 24000, RotatedImages},
      {1021, 24003},
      {1021, 24004},
      {1021, 24005, ScaledImages},
      {1022, 25000, All({HigherIsStricter(25001), Demands({38070}), HigherIsStricter(38071)})},
      {1022, 25002, All({LowerIsStricter(25003), Demands({38072}), LowerIsStricter(38073)})},
      {1022, 25004, All({HigherIsStricter(25005), Demands({38075}), HigherIsStricter(38076)})},
      {1022, 25006, All({LowerIsStricter(25007), Demands({38077}), LowerIsStricter(38078)})},
      {1022, 25008, Relaxes({31016})},
      {1022, 33000},
      {1023, 26000, Demands({26001, 26002, 26003, 26004, 26005, 33001})},
      {1023, 26006, Demands({26007, 26008, 26009, 26010, 26011, 26012})},
      {1023, 26013, LowerIsStricter(26014)},
      {1024, 27000},
      {1024, 27001, OPIVersions},
      {1024, 27003},
      {1025, 28000, All({Demands({28001, 28002, 28003}), RelaxesBy(28004, 28005), RelaxesBy(28004, 28006)})},
      {1025, 28007, Demands({28008, 28009, 28010, 28011, 28012, 34010, 34011})},
      {1025, 28013, Equal(28014)},
      {1025, 28015},
      {1026, 29000},
      {1026, 29001},
      {1026, 29002},
      {1026, 29003},
      {1026, 29004},
      {1026, 29005},
      {1026, 31012},
      {1026, 31017},
      {1028, 37000, Equal(39000)},
      {1028, 31000},
      {1028, 31002, Equal(39001)},
      {1028, 31003, Equal(39002)},
      {1028, 31013},
      {1028, 31014},
      {1029, 31001, OutputIntent},
      {1029, 31011},
      {1030, 33002},
      {1031, 33003},
      {1032, 34002},
      {1033, 34003},
      {1033, 38020, CloseToPageEdge},
      {1035, 40200, Equal(40202)},
  };
  return kItems;
}

bool IsOn(const GmProfile& profile, std::int32_t group, std::int32_t item) {
  // An item whose switch is on still counts as off if its group is off or its level is kOff.
  return GmtIsOldKeySet(profile, group) && GmtIsOldKeySet(profile, item) &&
         GmtGetOldCheckLevel(profile, item) != GmtOldCheckLevel::kOff;
}

GmtRelation CompareItem(const GmtOldProfilePair& pair, const ComparedItem& compared) {
  const bool first = IsOn(pair.first, compared.group, compared.item);
  const bool second = IsOn(pair.second, compared.group, compared.item);
  // Where one profile lacks the item, its level and parameters mean nothing. On in the first alone
  // is stricter, on in the second alone is not covered, and off in both is the same.
  if (!first || !second) return GmtRelate(first, second);
  const GmtOldCheckLevel a = GmtGetOldCheckLevel(pair.first, compared.item);
  const GmtOldCheckLevel b = GmtGetOldCheckLevel(pair.second, compared.item);
  // The lower enumerator of the level is the stricter one.
  const GmtRelation levels = a == b ? kSame : a < b ? kStricter : kNotCovering;
  // A stricter level cannot make up for looser parameters: kStricter joined with kNotCovering
  // stays kNotCovering. The test for a condition is needed because calling an empty std::function
  // throws.
  return compared.condition ? GmtWorse(levels, compared.condition(pair)) : levels;
}

// All page sizes are measured at one box.
GmtRelation ComparePageBox(const GmtOldProfilePair& pair) {
  constexpr std::int32_t kGroup = 1004, kBox = 7000;
  // The box matters only if both profiles check page sizes. If one has the group off, the box is
  // no difference in itself, and the items of the group are judged by their own rows.
  const bool areBoth = GmtIsOldKeySet(pair.first, kGroup) && GmtIsOldKeySet(pair.second, kGroup);
  return areBoth ? Equal(kBox)(pair) : kSame;
}

// What the colour management comes to, for all objects and then for images.
std::vector<GString> GetColorManagement(const GmProfile& profile) {
  constexpr std::int32_t kImagesAsOthers = 9295, kForImages = 100, kPageIntent = 9414;
  constexpr std::int32_t kConvert = 9298, kTargetsAsSources = 9299;
  constexpr std::int32_t kFirstProfile = 9300, kEndOfProfiles = 9308, kFirstText = 9310, kSecondText = 9311;
  constexpr std::int32_t kSourceFlag = 9312, kTargetFlag = 9313;
  std::vector<GString> values;
  const auto addFlag = [&](std::int32_t key) { values.emplace_back(GmtIsOldKeySet(profile, key) ? "1" : "0"); };
  // The keys for images lie 100 above those for all objects. Where images are treated like the
  // others, the first set is read again instead, so such a profile equals one whose keys for
  // images repeat the same values. Both ways give a list of 27 values, which keeps the positions
  // comparable.
  for (const std::int32_t set : {0, GmtIsOldKeySet(profile, kImagesAsOthers) ? 0 : kForImages}) {
    addFlag(kConvert + set);
    const bool isShared = GmtIsOldKeySet(profile, kTargetsAsSources + set);
    for (std::int32_t key = kFirstProfile; key < kEndOfProfiles; ++key) {
      // Sources are at even keys and targets at odd ones. With shared profiles key - key % 2 turns
      // 9301 into 9300 and 9303 into 9302, so a target left behind in an unused key does not
      // count.
      values.push_back(GmtIdentifyOldKeyICCProfile(profile, set + (isShared ? key - key % 2 : key)));
    }
    for (const std::int32_t key : {kFirstText, kSecondText}) values.push_back(profile.GetOldKeyString(key + set));
    addFlag(kSourceFlag + set);
    // The flag of the target follows the same rule: with shared profiles that of the source is
    // used in its place.
    addFlag((isShared ? kSourceFlag : kTargetFlag) + set);
  }
  addFlag(kPageIntent);
  return values;
}

GmtRelation CompareColorManagement(const GmtOldProfilePair& pair) {
  const auto isOn = [](const GmProfile& profile) {
    constexpr std::int32_t kForObjects = 9298, kForImages = 9398, kImagesAsOthers = 9295;
    // The switch for images counts only where they are not treated like the other objects.
    return GmtIsOldKeySet(profile, kForObjects) ||
           (!GmtIsOldKeySet(profile, kImagesAsOthers) && GmtIsOldKeySet(profile, kForImages));
  };
  const bool first = isOn(pair.first), second = isOn(pair.second);
  // With colour management off in both, whatever its other keys hold is ignored.
  if (!first && !second) return kSame;
  // Checks judge what colors become: without profiles some need more ink, others less.
  if (!first || !second) return kNotCovering;
  return GetColorManagement(pair.first) == GetColorManagement(pair.second) ? kSame : kNotCovering;
}

// One item for every annotation and form field, which the items for their kinds can stand for.
GmtRelation CompareAllAnnotations(const GmtOldProfilePair& pair) {
  constexpr std::int32_t kGroup = 1028, kItem = 31018, kSeverity = 31105, kError = 1, kOnlyInsideBox = 28004;
  const auto areSet = [](const GmProfile& profile, std::initializer_list<std::int32_t> keys) {
    return std::ranges::all_of(keys, [&](std::int32_t key) { return GmtIsOldKeySet(profile, key); });
  };
  const auto isError = [](const GmProfile& profile) { return GmtGetOldKeyLong(profile, kSeverity) == kError; };
  // Whether the profile reports all that the item would, with that severity.
  const auto standsIn = [&](const GmProfile& profile, bool asErrors) {
    // These are the items 28000, 28007 and 29000 with their groups and with the switches for the
    // single kinds. One missing key is enough to leave a gap, and so is 28004, which limits what
    // is reported. For errors three more keys have to be set.
    return areSet(profile, {1025, 28000, 28001, 28002, 28003, 28007, 28008, 28009, 28010, 28011, 28012, 34010, 34011,
                            1026, 29000}) &&
           !GmtIsOldKeySet(profile, kOnlyInsideBox) && (!asErrors || areSet(profile, {28100, 28101, 29100}));
  };
  const bool first = IsOn(pair.first, kGroup, kItem), second = IsOn(pair.second, kGroup, kItem);
  const bool firstIsError = isError(pair.first), secondIsError = isError(pair.second);
  if (!first && !second) return kSame;
  if (first && second && firstIsError == secondIsError) return kSame;
  // Here the first asks for more: the second lacks the item or has it without errors. If the other
  // items of the second report the same with that severity, nothing is gained and the answer is
  // kSame.
  if (first && (!second || firstIsError)) return standsIn(pair.second, firstIsError) ? kSame : kStricter;
  // From here on the second has the item, and the first lacks it or has it only without errors.
  // The first then covers it only through its other items.
  if (!standsIn(pair.first, secondIsError)) return kNotCovering;
  // If the second does not ask for errors but the items of the first report them as such, the
  // first is stricter.
  return !secondIsError && standsIn(pair.first, true) ? kStricter : kSame;
}

// Takes the profiles themselves and not the pair, whose references are const, as the counting
// works on a GmProfile that is not const.
GmtRelation CompareEmbeddedLists(GmProfile& first, GmProfile& second) {
  constexpr std::int32_t kSwitch = 1034, kSection = GmProfile::kOldChecks;
  const auto count = [](GmProfile& profile) {
    // With the switch off, lists that are still stored count as none.
    return GmtIsOldKeySet(profile, kSwitch) ? profile.GetEmbeddedActionListCount(kSection) : 0;
  };
  const std::int32_t ofFirst = count(first), ofSecond = count(second);
  if (ofFirst < ofSecond) return kNotCovering;
  // Lists are compared by position. With 3 in the first and 2 in the second, the first two have to
  // match in order and the third makes the first stricter; the same lists in another order do not
  // cover.
  for (std::int32_t i = 0; i < ofSecond; ++i) {
    if (!GpetAreEmbeddedListsEqual(kSection, first, i, second, i)) return kNotCovering;
  }
  return ofFirst == ofSecond ? kSame : kStricter;
}

}  // namespace

GmtRelation GmtCompareVersion2Profiles(GmProfile& first, GmProfile& second) {
  constexpr std::int32_t kNoSignOff = 38100;
  const GmtOldProfilePair pair{first, second};
  GmtRelation worst = GmtWorse(ComparePageBox(pair), CompareColorManagement(pair));
  // A switch outside the groups, so it is compared directly: set in the first alone it is
  // stricter, in the second alone not covered.
  worst = GmtWorse(worst, Demands({kNoSignOff})(pair));
  for (const ComparedItem& compared : GetComparedItems()) {
    // Nothing is worse than kNotCovering, so the remaining rows cannot change the answer. Tested
    // before each row, this also catches a result from the comparisons above the loop. A mere
    // kStricter has to go on, as a later row may still fail to cover.
    if (worst == kNotCovering) return worst;
    worst = GmtWorse(worst, CompareItem(pair, compared));
  }
  return GmtWorse(GmtWorse(worst, CompareAllAnnotations(pair)), CompareEmbeddedLists(first, second));
}
