/*
 * Brings the keys of a version 2 profile up to release 15 and, in a separate call, removes keys
 * that other settings overrule. GmtUpgradeOldKeys checks the version and runs Version2Upgrade,
 * which reads and writes the same profile. A table of added keys and the steps for harder cases
 * apply only where their release is later than the profile's. Key 2100 then records the release
 * reached, so these steps are not repeated, while the repairs at the end run every time.
 */
#include <algorithm>
#include <limits>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "MutatorLayer/itemcore/GpetOutputCondition.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCOutputConditions.h"

// Each release of version 2 added keys. These are brought to what the last one expects, with the values that mean what
// the profile meant before.

namespace {

constexpr std::int32_t kLastMinorVersion = 15, kUpgradedKey = 2100;

// A key that came with a release, and what it holds in older profiles: a constant, or the text of an older key.
struct AddedKey {
  std::int32_t release, key;
  const char* text;
  std::int32_t source = kNoOldKey;
};
constexpr const char* kCopied = nullptr;
constexpr char kFirstCondition[] = "CGATS TR 001", kCMYK[] = "CMYK";

// The order matters, because a copy may start from a key added further up: 40100 takes 31015,
// which release 1 took from 12006. An older profile gets these texts even if the key was already
// there.
constexpr AddedKey kAddedKeys[] = {
    {1, 1029, kCopied, 1027},
    {1, 1028, kCopied, 1027},
    {1, 31000, kCopied, 30000},
    {1, 31001, kCopied, 30001},
    {1, 31002, kCopied, 30002},
    {1, 31003, kCopied, 30003},
    {1, 31015, kCopied, 12006},
    {4, 34004, "1"},
    {4, 34006, "1"},
    {4, 34008, "2"},
    {6, 9295, "1"},
    {6, 9299, "0"},
    {6, 9399, "0"},
    {6, 37001, "0"},
    {6, 37201, "1"},
    {6, 37204, kFirstCondition},
    {6, 37205, kGCICCRegistry},
    {6, 37206, kCMYK},
    {6, 37207, "1"},
    {6, 37208, "1"},
    {6, 37209, "1"},
    {6, 37213, "1"},
    {6, 37214, "1"},
    {6, 37215, "0"},
    {6, 37216, "1"},
    {6, 37217, "0"},
    {6, 37218, "1"},
    {6, 37219, "1"},
    {6, 37220, "1"},
    {6, 37221, "Unknown"},
    {6, 37223, "1"},
    {6, 37224, "1"},
    {6, 37225, "1"},
    {6, 37226, "1"},
    {6, 37227, "0"},
    {6, 37228, "0"},
    {6, 37229, "0"},
    {6, 37230, "0"},
    {6, 37231, "1"},
    {6, 37232, "0"},
    {6, 37233, "1"},
    {6, 37238, "1"},
    {6, 37240, "1"},
    {6, 37241, "1"},
    {6, 37242, "0"},
    {6, 37243, "0"},
    {6, 37244, "0"},
    {6, 37245, "0"},
    {7, 9310, "0"},
    {7, 9410, "0"},
    {9, 39000, kCopied, 37001},
    {9, 39001, kCopied, 31004},
    {9, 39002, kCopied, 30004},
    {9, 39003, kCopied, 31005},
    {9, 39202, "1"},
    {9, 9311, "1"},
    {9, 9411, "1"},
    {12, 40000, kCopied, 25205},
    {12, 40001, kCopied, 25202},
    {13, 40100, kCopied, 31015},
    {13, 9414, "0"},
    {13, 40101, "0"},
    {13, 40103, "0"},
    {14, 40202, "1"},
    {14, 40204, "1"},
    {14, 40207, kFirstCondition},
    {14, 40208, kGCICCRegistry},
    {14, 40209, kCMYK},
    {14, 40213, "1"},
    {14, 40214, "1"},
    {14, 40215, "0"},
    {14, 40216, "1"},
    {14, 40217, "0"},
    {14, 40250, "1"},
    {14, 40251, "0"},
    {14, 40253, "1"},
    {15, 40218, "0"},
};

// The printing conditions that the keys 31010 and 30204 count.
constexpr const char* kConditions[] = {kFirstCondition,    "OF-COM-PO-P1-F60", "OF-COM-PO-P2-F60",
                                       "OF-COM-PO-P3-F60", "OF-COM-PO-P4-F60", "OF-COM-NE-P1-F60",
                                       "OF-COM-NE-P2-F60", "OF-COM-NE-P3-F60", "OF-COM-NE-P4-F60"};

class Version2Upgrade {
 public:
  // With minor version 3 and 9 in key 2100 the release is 9, so only the steps from 10 on are
  // taken. Reading needs profile_, which must stay declared before release_.
  explicit Version2Upgrade(GmProfile& profile)
      : profile_(profile), release_(std::max(Long(kUpgradedKey), profile.GetMinorVersion())) {}

  void Run() {
    RefuseUnknownStandards();
    for (const AddedKey& added : kAddedKeys) {
      if (IsBefore(added.release)) Put(added.key, added.text ? GString(added.text) : Text(added.source));
    }
    if (IsBefore(1)) SplitOutputIntent();
    if (IsBefore(4) && Long(28012) == 1) PutAll({34010, 34011}, "1");
    if (IsBefore(6)) PutAll({38010, 38011}, Has(2002) && Has(2003) && Has(2004) && Has(2005) ? "1" : "0");
    if (IsBefore(7)) PutAll({9298, 9398}, Has(1006) ? "1" : "0");
    if (IsBefore(10) && Long(38015) < 1) PutAll({38015}, "1");
    if (IsBefore(11)) AddSecondResolutions();
    if (IsBefore(15)) AddOutputProfile();
    if (IsBefore(kLastMinorVersion)) Put(kUpgradedKey, GString::GStringFromLong(kLastMinorVersion));
    RepairKeys();
  }

 private:
  bool IsBefore(std::int32_t release) const { return release_ < release; }
  GString Text(std::int32_t key) const { return profile_.GetOldKeyString(key); }
  std::int32_t Long(std::int32_t key) const { return GmtGetOldKeyLong(profile_, key); }
  bool Has(std::int32_t key) const { return GmtIsOldKeySet(profile_, key); }
  void Put(std::int32_t key, const GString& text) { profile_.SetOldKeyString(key, text); }
  void PutAll(std::initializer_list<std::int32_t> keys, const char* text) {
    for (const std::int32_t key : keys) Put(key, GString(text));
  }

  // Versions of PDF/X above those that version 2 has.
  void RefuseUnknownStandards() {
    // Looks at key 2100 and not at the release, so a higher minor version alone does not lead
    // here. A 6 becomes 0 and a 5 stays.
    constexpr std::int32_t kFirstRelease = 10, kLastStandard = 5;
    if (Long(kUpgradedKey) < kFirstRelease) return;
    for (const std::int32_t key : {39000, 39001, 39002, 39003}) {
      if (Long(key) > kLastStandard) PutAll({key}, "0");
    }
  }

  // One key said where the output intent comes from, and became a choice of two.
  void SplitOutputIntent() {
    constexpr std::int32_t kSetsIntent = 30201, kByName = 30202, kOldICC = 30203;
    constexpr std::int32_t kUseICC = 31200, kNewICC = 31201, kUseName = 31202;
    // Without an output intent neither new key is written. Otherwise exactly one of 31200 and
    // 31202 becomes 1, and the ICC profile is copied only when the name does not decide.
    if (!Has(kSetsIntent)) return;
    const bool byName = Has(kByName);
    PutAll({kUseName}, byName ? "1" : "0");
    PutAll({kUseICC}, byName ? "0" : "1");
    if (!byName) GmtCopyOldKeyICCProfile(profile_, kOldICC, kNewICC);
  }

  // Wide enough that the single limit of before decides.
  void AddSecondResolutions() {
    // The distance leads away from the old limit: 300 in 25001 gives 350, and 30 in 25003 gives
    // -20, raised to 0. The sum has 64 bits, as a limit near the largest 32-bit number plus 50
    // would overflow; it is cut to that number afterwards.
    const auto add = [&](std::int32_t key, std::int32_t limit, std::int32_t distance, std::int64_t lowest) {
      // A positive limit that is already there is kept.
      if (Has(key) && Long(key) > 0) return;
      const std::int64_t second = std::max(std::int64_t{Long(limit)} + distance, lowest);
      Put(key, GString::GStringFromInt64(std::min<std::int64_t>(second, std::numeric_limits<std::int32_t>::max())));
    };
    add(38071, 25001, 50, 1);
    add(38076, 25005, 50, 1);
    add(38073, 25003, -50, 0);
    add(38078, 25007, -50, 0);
  }

  void AddOutputProfile() {
    constexpr std::int32_t kSetsIntent = 40203, kICC = 40205, kUseICC = 40206, kCondition = 40207;
    if (!Has(kSetsIntent) || GmtFindOldKeyICCProfile(profile_, kICC)) return;
    const GCICCProfileRef icc = GCLoadDefaultICCProfile(*GCColorManipulation::Instance(), kGCCMYK);
    // Nothing is written before there is a valid ICC profile, so 40206 is not switched on without
    // one.
    if (!icc || !icc->IsValid()) return;
    GmtSetOldKeyICCProfile(profile_, kICC, icc);
    PutAll({kUseICC}, "1");
    const GOPDFXSupport::OutputCondition condition = GpetGetConditionOf(icc);
    // Replaces the condition in 40207 to 40209, also the one the table may just have put there, so
    // that it matches the ICC profile.
    Put(kCondition, condition.GetIdentifier());
    Put(kCondition + 1, condition.GetRegistryName());
    Put(kCondition + 2, condition.GetColorSpace());
  }

  // What the last release, too, may have left undone.
  void RepairKeys() {
    constexpr std::int32_t kRemapSlots[] = {14002, 14009, 14016, 14023, 14030}, kRemapTarget = 14038;
    // A slot counts only with the key five further on, such as 14002 with 14007. If no slot is
    // complete and 14038 is not set, that key becomes -1.
    const auto isComplete = [&](std::int32_t slot) { return Has(slot) && Has(slot + 5); };
    if (!Has(kRemapTarget) && std::ranges::none_of(kRemapSlots, isComplete)) PutAll({kRemapTarget}, "-1");
    AddCondition(35004, 31010);
    AddCondition(35007, 30204);
    for (const std::int32_t intent : {9311, 9411}) {
      if (!Has(intent)) PutAll({intent}, "1");
    }
    if (Long(8008) < 2) PutAll({8008}, "2");
  }

  // The identifier, the registry and the colour space have neighbouring keys.
  void AddCondition(std::int32_t identifier, std::int32_t number) {
    // An identifier that is present keeps its registry and colour space as well.
    if (!profile_.GetOldKeyBytes(identifier).IsEmpty()) return;
    const std::int32_t index = Long(number);
    // A 3 picks OF-COM-PO-P3-F60, while -1 or 9 lies outside the nine entries and falls back to
    // the first.
    const bool isKnown = index >= 0 && index < static_cast<std::int32_t>(std::size(kConditions));
    PutAll({identifier}, kConditions[isKnown ? index : 0]);
    PutAll({identifier + 1}, kGCICCRegistry);
    PutAll({identifier + 2}, kCMYK);
  }

  GmProfile& profile_;
  const std::int32_t release_;  // the later one of those that the profile names
};

}  // namespace

bool GmtUpgradeOldKeys(GmProfile& profile) {
  // A minor version above 15 is refused before anything changes.
  if (profile.GetMajorVersion() != 2 || profile.GetMinorVersion() > kLastMinorVersion) return false;
  // An upgrade is not to look like an edit: a profile that was unmodified gets its date and its
  // unmodified state back. One that had changes already stays as the upgrade leaves it.
  const bool wasModified = profile.IsModified();
  GDateTime lastChanged = GDateTime::Now();
  const bool hasDate = profile.GetLastChanged(lastChanged);
  Version2Upgrade(profile).Run();
  if (!wasModified) {
    if (hasDate) profile.SetLastChanged(lastChanged);
    // Comes last, so that no write before it leaves the mark set.
    profile.ClearModified();
  }
  return true;
}

void GmtDropOverruledKeys(GmProfile& profile) {
  constexpr std::int32_t kNoFixes = 2000, kForPDFX = 1028, kPDFX = 37000, kInPrintableArea = 31018,
                         kFixesPrintableArea = 31211;
  constexpr std::int32_t kRemovesByPrinting = 28203, kInvertsPrinting = 28204;
  constexpr std::int32_t kAppliesCurves = 16201, kRemovesCurves = 16200;
  const auto isOn = [&](std::int32_t key) { return GmtIsOldKeySet(profile, key); };
  if (isOn(kForPDFX) && isOn(kPDFX)) {
    // The standard asks for these itself, and for its own variant.
    GmtRemoveOldKeys(profile, {31000, 31001, 31002, 31003, 31011, 31013, 31014});
    // 31018 survives only when 31211 is on and 2000 is off.
    if (!isOn(kFixesPrintableArea) || isOn(kNoFixes)) profile.RemoveOldKey(kInPrintableArea);
  }
  // When both of a pair are on, the first wins: 28203 over 28204, and 16201 over 16200 below.
  if (isOn(kRemovesByPrinting)) profile.RemoveOldKey(kInvertsPrinting);
  if (isOn(kAppliesCurves)) profile.RemoveOldKey(kRemovesCurves);
}
