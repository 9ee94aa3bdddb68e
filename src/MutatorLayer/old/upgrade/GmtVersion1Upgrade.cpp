/*
 * Turns the settings of a version 1 profile into keys of version 2.0 in the same profile. The
 * constructor of Version1Upgrade does the reading: independent settings go through a table of
 * rows, settings that hang together through functions of their own, and both collect the new keys
 * in one map and old keys without a counterpart in a second. Only then does WriteTo clear the
 * profile, write the new keys and turn the second map, along with the form fields, into embedded
 * action lists. Nothing may read the old profile once WriteTo has begun.
 */
#include <algorithm>
#include <functional>
#include <map>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/old/GmtOldKeys.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/old/GmtStandardsSets.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

// Both versions use the same numbers for different settings: all old keys are read before the first new one is written.

namespace {

constexpr std::int32_t kLogsFixes = 2001;
constexpr double kNoSize = 0;

// The values of a switch in version 1. What is not listed is off.
enum OldSwitch : std::int32_t { kSwitchedOff = 1, kWarns = 2, kFails = 3, kFixesAndReports = 4, kFixes = 5 };

using Value = std::function<std::optional<GString>(const GmProfile&)>;

Value Constant(const char* text) {
  return [=](const GmProfile&) { return GString(text); };
}
Value Copy(std::int32_t key) {
  return [=](const GmProfile& old) { return old.GetOldKeyString(key); };
}
Value Whole(std::int32_t key) {
  return [=](const GmProfile& old) { return GString::GStringFromLong(GmtGetOldKeyLong(old, key)); };
}
GString FromReal(double number) { return GString::GStringFromDouble(number, 6); }
Value Real(std::int32_t key) {
  return [=](const GmProfile& old) { return FromReal(GmtGetOldKeyDouble(old, key)); };
}
// Brings the limit into the range 9 to 2400: 5 becomes 9 and 3000 becomes 2400.
Value Resolution(std::int32_t key) {
  constexpr std::int32_t kLowest = 9, kHighest = 2400;
  return [=](const GmProfile& old) {
    return GString::GStringFromLong(std::clamp(GmtGetOldKeyLong(old, key), kLowest, kHighest));
  };
}
// Nothing for a code that is not listed, unless there is a text for all others.
Value Choice(std::int32_t key, std::map<std::int32_t, const char*> texts, const char* otherwise = nullptr) {
  // The lambda owns a copy of the map. With the texts for 11004, code 2 gives 1, while code 3
  // gives nothing and makes ConvertRow leave out the whole row; with kIsOne and 0 for the others,
  // code 2 gives 0.
  return [=](const GmProfile& old) -> std::optional<GString> {
    const auto found = texts.find(GmtGetOldKeyLong(old, key));
    const char* const text = found == texts.end() ? otherwise : found->second;
    return text ? std::optional(GString(text)) : std::nullopt;
  };
}

enum Rule {
  kCheckSwitch,      // warns or fails
  kAlwaysFixSwitch,  // there is only a fix
  kFixUnlessOff,     // the same, but an absent key is on
  kLevel,            // warns, fails or fixes
  kSwitchPair,       // one setting for text and line art and one for images, which became one check for both
  kPairOfLevels,     // the same, with a key that says for which
};

// One old setting, or a pair, and what it becomes. The group and the items are just switched on,
// severities and fixes depend on the level, and parameters get computed texts. There must be at
// least one old key, since the first and the last are read; with a single one they are the same.
struct Row {
  Rule rule;
  std::vector<std::int32_t> oldKeys;
  std::int32_t group;
  std::vector<std::int32_t> items;
  std::vector<std::int32_t> severities;
  std::vector<std::pair<std::int32_t, Value>> parameters = {};
  std::vector<std::int32_t> fixes = {};
};

const std::vector<Row>& GetRows() {
  static const std::map<std::int32_t, const char*> kIsOne = {{1, "1"}},
                                                   kIntents = {{1, "0"}, {2, "1"}, {3, "2"}, {4, "3"}};
  // An example from the first row: 11000 at 3 and 11001 at 2 give 1 for 1000, 3000 and 3100, then
  // 0 for 3001, 5 for 3002 and 1 for 3003. An empty value, as in the rows of kPairOfLevels, marks
  // a key that ConvertRow fills itself.
  static const std::vector<Row> kRows = {
      {kCheckSwitch,
       {11000},
       1000,
       {3000},
       {3100},
       {{3001, Constant("0")}, {3002, Constant("5")}, {3003, Choice(11001, {{2, "1"}, {1, "0"}, {3, "2"}})}}},
      {kCheckSwitch, {11002}, 1000, {3007}, {3101}},
      {kCheckSwitch, {11003}, 1000, {3008}, {3102}, {{3009, Choice(11004, {{1, "0"}, {2, "1"}})}}},
      {kCheckSwitch, {11005}, 1000, {3010}, {3103}},
      {kCheckSwitch, {11006}, 1000, {3011}, {3104}},
      {kCheckSwitch, {11007}, 1001, {4012}, {4104}, {{4013, Constant("0")}, {4014, Constant("Acrobat PDFWriter")}}},
      {kCheckSwitch, {11008}, 1002, {5005}, {5101}, {{5006, Choice(11009, kIsOne, "0")}}},
      {kCheckSwitch, {11010}, 1002, {5013}, {5105}, {{5014, Choice(11011, kIsOne, "0")}}},
      {kCheckSwitch, {11012}, 1002, {5009}, {5103}, {{5010, Choice(11013, kIsOne, "0")}}},
      {kCheckSwitch, {11014}, 1002, {5015}, {5106}, {{5016, Choice(11015, kIsOne, "0")}}},

      {kLevel, {12000}, 1005, {8000}, {8100}, {}, {8200}},
      {kCheckSwitch,
       {12001},
       1005,
       {8003},
       {8101},
       {{8004, Constant("0")}, {8005, Choice(12002, {{2, "3"}, {1, "5"}}, "1")}, {8006, Copy(12003)}}},
      // With the keys of the first release, from which the upgrade of version 2 makes today's.
      {kLevel, {12010}, 1027, {30000}, {30100}, {}, {30200}},

      {kCheckSwitch, {13106}, 1015, {18002}, {18102}},
      {kCheckSwitch, {13107}, 1015, {18000}, {18100}},
      {kCheckSwitch, {13108}, 1015, {18003}, {18103}},
      {kCheckSwitch, {13109}, 1015, {18004}, {18104}},
      {kCheckSwitch, {13110}, 1017, {20000}, {20100}},
      {kCheckSwitch, {13111}, 1017, {20001}, {20101}},
      {kCheckSwitch, {13112}, 1017, {20002}, {20102}},

      {kCheckSwitch, {13500}, 1019, {22000}, {22100}, {{22001, Real(13501)}}},
      {kCheckSwitch, {13502}, 1019, {22002}, {22101}, {{22004, Whole(13503)}, {22003, Real(13504)}}},
      {kAlwaysFixSwitch, {13505}, 1019, {22005}, {22102}, {}, {22200}},
      {kAlwaysFixSwitch, {13506}, 1019, {22008}, {22103}, {}, {22201}},

      {kSwitchPair, {14004, 14005}, 1008, {11000}, {11100}},
      {kSwitchPair, {14008, 14009}, 1008, {11009}, {11106}},
      {kSwitchPair, {14012, 14013}, 1008, {11001, 11002, 11003}, {11101, 11102, 11103}},
      {kLevel,
       {14014},
       1013,
       {16008, 16009, 16011, 16012},
       {16104, 16105},
       {{16010, Choice(14015, kIntents)}, {16013, Choice(14015, kIntents)}},
       {16205, 16207}},
      {kCheckSwitch, {14502}, 1009, {12016}, {12104}},
      {kFixUnlessOff, {14503}, 1009, {12000}, {12100}, {}, {12200}},

      {kCheckSwitch, {15000}, 1022, {25000}, {25100}, {{25001, Resolution(15001)}}},
      {kCheckSwitch, {15002}, 1022, {25002}, {25102}, {{25003, Resolution(15003)}}},
      {kCheckSwitch, {15004}, 1022, {25004}, {25101}, {{25005, Resolution(15005)}}},
      {kCheckSwitch, {15006}, 1022, {25006}, {25103}, {{25007, Resolution(15007)}}},
      {kCheckSwitch, {15008}, 1021, {24000, 24003}, {24100, 24101}},
      {kCheckSwitch, {15009}, 1021, {24004}, {24102}},
      {kCheckSwitch, {15010}, 1021, {24005, 24006}, {24103}, {{24007, Whole(15011)}}},
      {kCheckSwitch, {16000}, 1020, {23005}, {23102}, {{23006, Whole(16001)}}},

      {kCheckSwitch, {17000}, 1008, {11004}, {11104}, {{11005, Whole(17001)}}},
      {kPairOfLevels, {17004, 17005}, 1013, {16000}, {16100}, {{16001, {}}}, {16200}},
      {kPairOfLevels, {17006, 17007}, 1013, {16002}, {16101}, {{16003, {}}}, {16202}},
      {kPairOfLevels, {17008, 17009}, 1013, {16006}, {16103}, {{16007, {}}}, {16204}},
      {kPairOfLevels, {17010, 17011}, 1013, {16004}, {16102}, {{16005, {}}}, {16203}},
      {kLevel,
       {18000},
       1025,
       {28000, 28001, 28002, 28003, 28007, 28008, 28009, 28010, 28011, 28012},
       {28100, 28101},
       {},
       {28200, 28202}},
  };
  return kRows;
}

class Version1Upgrade {
 public:
  explicit Version1Upgrade(const GmProfile& old) : old_(old) {
    old.GetLastChanged(lastChanged_);
    // The upgrade to release 6 of version 2 puts 1 for 38010 and 38011 only if all four of these
    // are set.
    PutAll({2002, 2003, 2004, 2005}, "1");
    ConvertPageSize();
    ConvertFontNames();
    ConvertEmbedding();
    ConvertCompleteEmbedding();
    ConvertSeparations();
    ConvertOPI();
    ConvertUnwantedIntent();
    // Comes after ConvertSeparations, which may put 12000 and 12100 too: if 14503 is not off, its
    // row overwrites 12100 with 1, and that value stands.
    for (const Row& row : GetRows()) ConvertRow(row);
    // The nearest checks of version 2 report much besides: other boxes than bleed, and other colors.
    for (const std::int32_t key : {12013, 14006, 14007, 14010, 14011}) {
      if (Long(key) > kSwitchedOff) KeepInRest(key);
    }
    if (Long(12013) > kSwitchedOff) KeepInRest(12014);
  }

  // Returns false if the action lists could not be embedded, though the new keys are already
  // written by then. Without kept keys and with 18000 off no list is made, and that counts as
  // success.
  bool WriteTo(GmProfile& profile) const {
    profile.ClearData();
    profile.SetVersion(2, 0);
    for (const auto& [key, text] : new_) profile.SetOldKeyString(key, text);
    return (rest_.empty() && annotations_ <= kSwitchedOff) || EmbedRest(profile);
  }

 private:
  std::int32_t Long(std::int32_t key) const { return GmtGetOldKeyLong(old_, key); }
  void Put(std::int32_t key, const GString& text) { new_.insert_or_assign(key, text); }
  void PutAll(const std::vector<std::int32_t>& keys, const char* text) {
    for (const std::int32_t key : keys) Put(key, GString(text));
  }
  void PutFlag(std::int32_t key, bool on) { PutAll({key}, on ? "1" : "0"); }

  // Level 2 puts 0 for the severities, level 3 puts 1. Levels 4 and 5 put 1 for severities and
  // fixes alike, and 4 switches the log on as well. Below 4 the keys of the fixes are not written
  // at all.
  void PutLevel(std::int32_t level, const std::vector<std::int32_t>& severities,
                const std::vector<std::int32_t>& fixes) {
    PutAll(severities, level > kWarns ? "1" : "0");
    if (level > kFails) PutAll(fixes, "1");
    if (level == kFixesAndReports) PutFlag(kLogsFixes, true);
  }

  void ConvertRow(const Row& row) {
    const std::int32_t first = Long(row.oldKeys[0]), last = Long(row.oldKeys.back());
    const std::int32_t larger = std::max(first, last), smaller = std::min(first, last);
    // Only an explicit 1 stops a kFixUnlessOff row, while the others need a value above 1 in at
    // least one key.
    if (row.rule == kFixUnlessOff ? first == kSwitchedOff : larger <= kSwitchedOff) return;
    // An empty function is passed over, as calling it would throw.
    const auto isUnknown = [&](const auto& parameter) { return parameter.second && !parameter.second(old_); };
    if (std::ranges::any_of(row.parameters, isUnknown)) return;  // version 1 has nothing to do then
    // Two settings fit into one check only when they agree. Values 3 and 2 differ, and both go to
    // the rest. So do 3 and 1 in a kSwitchPair, but a kPairOfLevels takes them, because its
    // parameter can say that only the first is on.
    const bool needsBoth = row.rule == kSwitchPair || (row.rule == kPairOfLevels && smaller > kSwitchedOff);
    if (needsBoth && first != last) {
      for (const std::int32_t key : row.oldKeys) KeepInRest(key);
      if (first == kFixesAndReports || last == kFixesAndReports) PutFlag(kLogsFixes, true);
      return;
    }
    PutAll({row.group}, "1");
    PutAll(row.items, "1");
    switch (row.rule) {
      case kCheckSwitch:
      case kSwitchPair:
        PutAll(row.severities, larger == kFails ? "1" : "0");
        break;
      case kAlwaysFixSwitch:
      case kFixUnlessOff:
        PutAll(row.severities, "1");
        PutAll(row.fixes, "1");
        if (first == kWarns) PutFlag(kLogsFixes, true);
        break;
      case kPairOfLevels:
        // 0 when only the first key is on, 1 when only the last is, 2 for both.
        PutAll({row.parameters[0].first}, first <= kSwitchedOff ? "1" : last <= kSwitchedOff ? "0" : "2");
        PutLevel(larger, row.severities, row.fixes);
        // Leaves before the loop below, which would call the empty function of this row's
        // parameter.
        return;
      case kLevel:
        PutLevel(first, row.severities, row.fixes);
        break;
    }
    for (const auto& [key, value] : row.parameters) Put(key, *value(old_));
  }

  void KeepInRest(std::int32_t oldKey) { rest_.insert_or_assign(oldKey, old_.GetOldKeyString(oldKey)); }

  // As action lists that do what these settings did.
  bool EmbedRest(GmProfile& profile) const {
    constexpr std::int32_t kActionLists = 1034, kSpotConversion = 14503;  // which an absent key switches on
    const GmAcquiredProfile old;
    if (!old.IsValid()) return false;
    old.GetProfile()->SetVersion(1, 0);
    // The row for 14503 has dealt with this setting, and without an explicit 1 the lists would do
    // it a second time.
    old.GetProfile()->SetOldKeyString(kSpotConversion, GString::GStringFromLong(kSwitchedOff));
    for (const auto& [key, text] : rest_) old.GetProfile()->SetOldKeyString(key, text);
    GmtOldKeys keys(*old.GetProfile());
    GmtOldVisitors visitors;
    GOVTable table;
    GmtConvertVersion1(keys, visitors);
    if (annotations_ > kSwitchedOff) AppendFormFields(visitors.checks);
    visitors.MoveTo(table);
    profile.SetOldKeyString(kActionLists, GString("1"));
    return EmbedList(table, {GOVFamily::kCheck}, GmProfile::kOldChecks, profile) &&
           EmbedList(table, {GOVFamily::kChange, GOVFamily::kRemove}, GmProfile::kOldChanges, profile);
  }

  // They count as annotations there. What version 2 has for them goes by the form, which documents may have without
  // fields, and takes signatures along that no page shows.
  void AppendFormFields(GpetScopedVisitors& visitors) const {
    GOVisitorList own;
    GpetList list(own, {annotations_ == kWarns ? GrWarningLevel::kCaution : GrWarningLevel::kEnforce},
                  annotations_ == kFixesAndReports);
    // Has to precede the fix or check, as EmbedList pairs a visitor with the selectors before it.
    list.Select<GOVSelectAnnotation>(GOAnnotation::kWidget);
    if (annotations_ > kFails) {
      list.Fix<GOVDefaultRemove>();
    } else {
      list.Check<GOVCheckAnnotationType>(GOAnnotation::kWidget);
    }
    visitors.Append(GpetScope::kOwn, std::move(own));
  }

  // The visitors of these families, with what is selected for them.
  bool EmbedList(const GOVTable& table, std::initializer_list<GOVFamily> families, GmProfile::Section section,
                 GmProfile& profile) const {
    // Take selectors S1 and S2, a check C and a removal R in the order S1 C R S2 C. The checks
    // become S1 C S2 C, the changes S1 R: a selection survives a visitor of the other list, but
    // not the next selector after it.
    GTable<GOVisitorBase*> sequence, selection;  // the second until it is needed
    bool isComplete = false;
    for (const auto& visitor : table.GetVisitors()) {
      const GOVFamily own = visitor->GetVisitorFamily();
      if (own == GOVFamily::kSelect && isComplete) selection.Clear();
      isComplete = own != GOVFamily::kSelect;
      if (!isComplete) selection.Append(visitor.get());
      if (std::ranges::find(families, own) == families.end()) continue;
      for (GOVisitorBase* selector : selection) sequence.Append(selector);
      selection.Clear();
      sequence.Append(visitor.get());
    }
    if (sequence.IsEmpty()) return true;
    GmAcquiredActionList list;
    if (!list.IsValid()) return false;
    GmtWriteVisitorsToActionList(sequence, *list.GetActionList());
    list.GetActionList()->SetName(profile.GetName());
    list.GetActionList()->SetLastChanged(lastChanged_);
    // The file is saved first because the profile is given only its path.
    return list.GetFile().Save() && profile.InsertEmbeddedActionList(section, 0, list.GetWorkingCopyPath());
  }

  void PutPageSize(const char* box, const GSize& size, std::int32_t state) {
    PutAll({1004, 7003}, "1");
    PutAll({7000}, box);
    Put(7004, FromReal(size.width));
    Put(7005, FromReal(size.height));
    PutFlag(7202, state == kFails);
  }

  // All sizes are measured at one box.
  void ConvertPageSize() {
    // Three cases, in this order: a trim size wins and sends the media settings to the rest; a
    // usable new media box brings a fix; otherwise there are only checks. Key 7000 holds one box,
    // so trim and media sizes cannot both have a place.
    constexpr std::int32_t kSameSize = 12004, kMediaSize = 12005, kNewMediaBox = 12007, kMediaSettingsEnd = 12010,
                           kTrimSize = 12011;
    constexpr const char *kMediaBox = "0", *kTrimBox = "2";
    if (Long(kTrimSize) > kSwitchedOff) {
      PutPageSize(kTrimBox, GmtGetOldKeySize(old_, 12012), Long(kTrimSize));
      // The switch is the same on each round, so either all six keys from 12004 to 12009 are kept
      // or none. The end, 12010, belongs to a row of the table.
      for (std::int32_t key = kSameSize; Long(kSameSize) > kSwitchedOff && key < kMediaSettingsEnd; ++key) {
        KeepInRest(key);
      }
      if (Long(kSameSize) > kSwitchedOff && Long(kNewMediaBox) == kWarns) PutFlag(kLogsFixes, true);
      return;
    }
    const std::int32_t state = Long(kSameSize);
    if (state <= kSwitchedOff) return;
    const GSize newSize = GmtGetOldKeySize(old_, 12008);
    // Any value but 1 counts as on here, yet a size of 0 in either direction, say 500 by 0, falls
    // through to the checks.
    if (Long(kNewMediaBox) != kSwitchedOff && newSize.width > kNoSize && newSize.height > kNoSize) {
      PutPageSize(kMediaBox, newSize, state);
      PutFlag(7309, true);
      const Value anchor = Choice(12009, {{1, "4"}, {2, "2"}, {3, "3"}, {4, "0"}, {5, "1"}, {6, "5"}});
      // A code outside 1 to 6 leaves 7310 unwritten and the rest of the fix in place.
      if (const std::optional<GString> text = anchor(old_)) Put(7310, *text);
      if (Long(kNewMediaBox) == kWarns) PutFlag(kLogsFixes, true);
      return;
    }
    if (Long(kMediaSize) > kSwitchedOff) PutPageSize(kMediaBox, GmtGetOldKeySize(old_, 12006), Long(kMediaSize));
    PutAll({1004, 7001}, "1");
    PutAll({7000}, kMediaBox);
    PutFlag(7200, state == kFails);
  }

  void ConvertFontNames() {
    // Names and substitutes alternate from 200000 on. The second pair, at i = 2, takes 200002 to
    // 19003 and 200003 to 19203 and switches on 19002, 19101 and 19202. There is room for eight
    // such pairs.
    constexpr std::int32_t kSwitch = 13000, kFirstName = 200000, kPairs = 8;
    if (Long(kSwitch) == kSwitchedOff) return;
    for (std::int32_t i = 0; i < 2 * kPairs; i += 2) {
      const GString name = old_.GetOldKeyString(kFirstName + i), substitute = old_.GetOldKeyString(kFirstName + i + 1);
      // The first absent name ends the list, also for what lies beyond the eighth pair, while a
      // pair with an empty text is just skipped and leaves its numbers unused.
      if (!old_.HasOldKey(kFirstName + i)) return;
      if (name.IsEmpty() || substitute.IsEmpty()) continue;
      PutAll({1016, 19000 + i, 19100 + i / 2, 19200 + i}, "1");
      Put(19001 + i, name);
      Put(19201 + i, substitute);
      if (Long(kSwitch) == kWarns) PutFlag(kLogsFixes, true);
    }
    if (!old_.HasOldKey(kFirstName + 2 * kPairs)) return;
    KeepInRest(kSwitch);
    // The ninth pair and those after it move down by 16, so 200016 becomes 200000 and the
    // temporary profile has a list that begins at the first name again.
    for (std::int32_t key = kFirstName + 2 * kPairs; old_.HasOldKey(key); ++key) {
      rest_.insert_or_assign(key - 2 * kPairs, old_.GetOldKeyString(key));
    }
  }

  void ConvertEmbedding() {
    constexpr std::int32_t kNotEmulated = 13102;
    const std::int32_t all = Long(13100), notStandard = Long(13101), notEmulated = Long(kNotEmulated),
                       none = Long(13103);
    // The three switches share one check, and the first that is on gives its level. With 13100 at
    // 1, 13101 at 3 and 13102 at 2, the level is 3, 21002 becomes 1 and 13102 is kept for the
    // action lists.
    const std::int32_t wanted = all > kSwitchedOff ? all : notStandard > kSwitchedOff ? notStandard : notEmulated;
    if (wanted > kSwitchedOff) {
      PutAll({1018, 21001}, "1");
      PutLevel(wanted, {21101}, {21201});
      if (wanted > kFails) PutFlag(21202, false);
    }
    // With 13100 on there is no restriction to add, and 13103 is not looked at.
    if (all > kSwitchedOff) return;
    if (wanted > kSwitchedOff) PutFlag(21002, true);
    if (notEmulated > kSwitchedOff && notStandard > kSwitchedOff) {
      KeepInRest(kNotEmulated);
      if (notEmulated == kFixesAndReports) PutFlag(kLogsFixes, true);
    } else if (notEmulated > kSwitchedOff) {
      PutFlag(21003, true);
    }
    if (none <= kSwitchedOff) return;
    PutAll({1018, 21000}, "1");
    PutLevel(none, {21100}, {21200});
  }

  void ConvertCompleteEmbedding() {
    constexpr std::int32_t kWantsSubsets = 2;
    const std::int32_t level = Long(13104);
    if (level <= kSwitchedOff) return;
    PutAll({1018, 21006}, "1");
    // The fix embeds completely, whatever the check wants.
    PutFlag(21007, level > kFails || Long(13105) != kWantsSubsets);
    PutLevel(level, {21102}, {21203});
  }

  void ConvertSeparations() {
    const std::int32_t state = Long(14500), count = Long(14501);
    if (state <= kSwitchedOff) return;
    PutAll({1009}, "1");
    // A count of 0 uses the check that the row for 14503 has too, any other count a check that is
    // given the number.
    if (count == 0) {
      PutAll({12000}, "1");
      PutFlag(12100, state == kFails);
      return;
    }
    PutAll({12007, 12010, 12011}, "1");
    PutAll({12008}, "3");
    Put(12009, GString::GStringFromLong(count));
    PutFlag(12103, state == kFails);
  }

  // Without one of the four intents, objects are to have none.
  void ConvertUnwantedIntent() {
    // The counterpart of the row for 14014, whose Choice gives nothing outside 1 to 4: exactly one
    // of the two applies when the level is above 1.
    const std::int32_t level = Long(14014), intent = Long(14015);
    if (level <= kSwitchedOff || (intent >= 1 && intent <= 4)) return;
    PutAll({1013, 16014}, "1");
    PutLevel(level, {16106}, {16209});
  }

  void ConvertOPI() {
    // A kind outside 1 to 4 switches on the group 1024 without a check in it. Kinds 2, 3 and 4
    // become 0, 2 and 1 in 27002, so the order changes.
    const std::int32_t state = Long(15012), kind = Long(15013);
    if (state <= kSwitchedOff) return;
    PutAll({1024}, "1");
    if (kind == 1) {
      PutAll({27000}, "1");
      PutFlag(27100, state == kFails);
    } else if (kind >= 2 && kind <= 4) {
      PutAll({27001}, "1");
      PutAll({27002}, kind == 2 ? "0" : kind == 3 ? "2" : "1");
      PutFlag(27101, state == kFails);
    }
  }

  const GmProfile& old_;
  // Is initialised through old_, which must therefore stay declared before it.
  const std::int32_t annotations_ = Long(18000);  // the level, also when the old keys are gone
  GDateTime lastChanged_ = GDateTime::Now();
  std::map<std::int32_t, GString> new_, rest_;  // the second are old keys for which version 2 has no place
};

}  // namespace

bool GmtUpgradeVersion1Keys(GmProfile& profile) {
  // Other versions stay untouched. On success the profile is at 2.0, from where GmtUpgradeOldKeys
  // can take it to the last release.
  if (profile.GetMajorVersion() != 1) return false;
  return Version1Upgrade(profile).WriteTo(profile);
}
