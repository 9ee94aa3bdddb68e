/*
 * Decides whether two profiles of version 1 demand the same, as a plain yes or no without a
 * direction. A static table tells for each switch how its states are compared, which texts count
 * while it is on and which other switch it needs. GmtAreVersion1ProfilesEqual goes through the
 * table first and then through the font substitutions and embeddings, which follow rules of their
 * own. That order matters: the later steps ask only the first profile for their main switch,
 * because the table has already compared it with that of the second.
 */
#include <algorithm>
#include <vector>

#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "MutatorLayer/old/compare/GmtOldProfileComparer.h"
#include "MutatorLayer/profiles/GmProfile.h"

namespace {

enum OldState : std::int32_t { kOff = 1, kWarns = 2, kFails = 3, kFixes = 4 };

// Any number but 2 and 3 counts as off, and so does kFixes. Where a fix matters, the raw number
// has to be read instead, as kEqualActions does.
OldState GetState(const GmProfile& profile, std::int32_t key) {
  const std::int32_t value = GmtGetOldKeyLong(profile, key);
  return value == kWarns || value == kFails ? static_cast<OldState>(value) : kOff;
}

enum Comparison {
  kEqualStates,
  kBothOnOrOff,   // of fixes, where the state says what is reported
  kEqualActions,  // with or without the fix
};

// A switch, and the texts that go with it while it is on.
struct ComparedSwitch {
  Comparison comparison;
  std::int32_t key;
  std::vector<std::int32_t> texts = {};
  std::int32_t parent = kNoOldKey;  // the switch that this one needs
};

// A row without texts is compared by its switch alone. The embedding switches 13101 to 13103 are
// left to AreEmbeddingsEqual, as they count while 13100 is off, whereas a parent has to be on.
const std::vector<ComparedSwitch>& GetComparedSwitches() {
  static const std::vector<ComparedSwitch> kSwitches = {
      {kEqualStates, 11000, {11001}},
      {kEqualStates, 11002},
      {kEqualStates, 11003, {11004}},
      {kEqualStates, 11005},
      {kEqualStates, 11006},
      {kEqualStates, 11007},
      {kEqualStates, 11008, {11009}},
      {kEqualStates, 11010, {11011}},
      {kEqualStates, 11012, {11013}},
      {kEqualStates, 11014, {11015}},
      {kEqualActions, 12000},
      {kEqualStates, 12001, {12002, 12003}},
      {kEqualStates, 12004},
      {kEqualStates, 12005, {12006}, 12004},
      {kBothOnOrOff, 12007, {12008, 12009}, 12004},
      {kEqualStates, 12011, {12012}},
      {kEqualStates, 12013, {12014}},
      {kEqualActions, 12010},
      {kBothOnOrOff, 13000},
      {kEqualActions, 13100},
      {kEqualActions, 13104},
      {kEqualStates, 13105, {}, 13104},
      {kEqualStates, 13106},
      {kEqualStates, 13107},
      {kEqualStates, 13108},
      {kEqualStates, 13109},
      {kEqualStates, 13110},
      {kEqualStates, 13111},
      {kEqualStates, 13112},
      {kEqualStates, 13500, {13501}},
      {kEqualStates, 13502, {13503, 13504}},
      {kBothOnOrOff, 13505},
      {kBothOnOrOff, 13506},
      {kEqualStates, 14004},
      {kEqualStates, 14005},
      {kEqualStates, 14006},
      {kEqualStates, 14007},
      {kEqualStates, 14008},
      {kEqualStates, 14009},
      {kEqualStates, 14010},
      {kEqualStates, 14011},
      {kEqualStates, 14012},
      {kEqualStates, 14013},
      {kEqualActions, 14014, {14015}},
      {kEqualStates, 14500, {14501}},
      {kEqualStates, 14502},
      {kBothOnOrOff, 14503},
      {kEqualStates, 15000, {15001}},
      {kEqualStates, 15002, {15003}},
      {kEqualStates, 15004, {15005}},
      {kEqualStates, 15006, {15007}},
      {kEqualStates, 15008},
      {kEqualStates, 15009},
      {kEqualStates, 15010, {15011}},
      {kEqualStates, 15012, {15013}},
      {kEqualStates, 16000, {16001}},
      {kEqualStates, 17000, {17001}},
      {kEqualActions, 17004},
      {kEqualActions, 17005},
      {kEqualActions, 17006},
      {kEqualActions, 17007},
      {kEqualActions, 17008},
      {kEqualActions, 17009},
      {kEqualActions, 17010},
      {kEqualActions, 17011},
      {kEqualActions, 18000},
  };
  return kSwitches;
}

bool AreSwitchesEqual(const GmProfile& a, const GmProfile& b, const ComparedSwitch& compared) {
  const std::int32_t first = GmtGetOldKeyLong(a, compared.key), second = GmtGetOldKeyLong(b, compared.key);
  bool isOn = GetState(a, compared.key) != kOff;
  switch (compared.comparison) {
    case kEqualStates:
      if (GetState(a, compared.key) != GetState(b, compared.key)) return false;
      break;
    case kBothOnOrOff:
      if (isOn != (GetState(b, compared.key) != kOff)) return false;
      break;
    case kEqualActions:
      // Raw numbers are compared here: 2 and 4 count as equal, being a warning without and with
      // the fix, while 3 and 4 differ.
      if (first != second && (std::min(first, second) != kWarns || std::max(first, second) != kFixes)) return false;
      // GetState calls kFixes off, so isOn is set again from the raw number. Otherwise the texts
      // of a switch that fixes would be skipped.
      isOn = first > kOff;
      break;
  }
  const auto isSame = [&](std::int32_t key) { return a.GetOldKeyString(key) == b.GetOldKeyString(key); };
  // Texts left under a switch that is off do not make profiles differ.
  return !isOn || std::ranges::all_of(compared.texts, isSame);
}

bool AreSubstitutionsEqual(const GmProfile& a, const GmProfile& b) {
  constexpr std::int32_t kSwitch = 13000, kFirstName = 200000;
  if (GetState(a, kSwitch) == kOff) return true;
  // A name lies at an even key and its substitute at the next one: 200000 and 200001, then 200002
  // and 200003. Pairs are compared place by place, so the same pairs in another order are not
  // equal.
  for (std::int32_t key = kFirstName;; key += 2) {
    const GString name = a.GetOldKeyString(key), substitute = a.GetOldKeyString(key + 1);
    if (name.IsEmpty() || substitute.IsEmpty()) return true;
    if (name != b.GetOldKeyString(key) || substitute != b.GetOldKeyString(key + 1)) return false;
  }
}

// They count only where not all fonts have to be embedded.
bool AreEmbeddingsEqual(const GmProfile& a, const GmProfile& b) {
  constexpr std::int32_t kAllFonts = 13100;
  if (GetState(a, kAllFonts) != kOff) return true;
  return std::ranges::all_of(std::initializer_list<std::int32_t>{13101, 13102, 13103}, [&](std::int32_t key) {
    return AreSwitchesEqual(a, b, {kEqualActions, key});
  });
}

}  // namespace

bool GmtAreVersion1ProfilesEqual(const GmProfile& first, const GmProfile& second) {
  const auto isEqual = [&](const ComparedSwitch& compared) {
    // A row is skipped while its parent is off in the first profile. The parents are rows
    // themselves, so their own difference is judged there.
    const bool counts = compared.parent == kNoOldKey || GetState(first, compared.parent) != kOff;
    return !counts || AreSwitchesEqual(first, second, compared);
  };
  return std::ranges::all_of(GetComparedSwitches(), isEqual) && AreSubstitutionsEqual(first, second) &&
         AreEmbeddingsEqual(first, second);
}
