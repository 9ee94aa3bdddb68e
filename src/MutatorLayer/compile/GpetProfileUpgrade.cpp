/*
 * Brings a profile of major version 1 or 2 to version 3 in place, and tells whether a profile
 * holds only what this library understands. Keys of version 1 are raised first; then item objects
 * read the old keys and are written out as stored items of their categories. Embedded action lists
 * are taken out before the categories are converted and put back under their new sections once the
 * version is set. The old keys are the source both of the items and of the category switches, so
 * the order of the steps matters.
 */
#include "MutatorLayer/compile/GpetProfileUpgrade.h"

#include <algorithm>
#include <vector>

#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The old sections of which any switches a category on, from kGmStandards to kGmOtherObjects.
const std::vector<std::int32_t> kOldSectionsByCategory[] = {
    {1027, 1028, 1029, 1035},
    {1000, 1030, 1001, 1002},
    {1003, 1004, 1005, 1033},
    {1007, 1008, 1009, 1010, 1011, 1012, 1032},
    {1013},
    {1014},
    {1015, 1016, 1017, 1018},
    {1019},
    {1020},
    {1021, 1022, 1023, 1024},
    {1031},
    {1025},
    {1026},
};
constexpr std::int32_t kOldActionListSection = 1034;
constexpr std::int32_t kUnusedOldSection = 1006;

// The same item object is asked again as long as it answers kOneOfSeveral, and each answer but
// kNothing appends what it holds at that moment. Two answers of kOneOfSeveral and then kNothing
// thus give two stored items. The loop relies on ImportOldKeys giving another answer in the end.
void GpetImportCategoryItems(GmProfile& profile, std::int32_t category) {
  profile.SetCategoryOn(category, true);
  GpetItemList items;
  GpetCreateCategoryItems(category, items);
  for (const auto& item : items) {
    for (auto imported = GpetProfileItem::kOneOfSeveral; imported == GpetProfileItem::kOneOfSeveral;) {
      imported = item->ImportOldKeys(profile);
      if (imported != GpetProfileItem::kNothing) GpetAppendItem(profile, *item);
    }
  }
}

void GpetConvertCategories(GmProfile& profile) {
  // These two are imported for every profile that is converted; no old section decides on them.
  std::vector<std::int32_t> categories = {kGmGeneral, kGmColorManagement};
  profile.RemoveOldKey(kUnusedOldSection);
  for (std::int32_t category = kGmStandards; category <= kGmOtherObjects; ++category) {
    const auto isSet = [&](std::int32_t key) { return GmtIsOldKeySet(profile, key); };
    if (std::ranges::any_of(kOldSectionsByCategory[category - kGmStandards], isSet)) categories.push_back(category);
  }
  // All switches have been read by now, so nothing an import does to the profile can sway which
  // categories follow.
  for (const std::int32_t category : categories) GpetImportCategoryItems(profile, category);
}

void ConvertProperties(const GADict& root) {
  root.Remove("IDWithinDatabase"_name);
  root.Remove("LastChanged"_name);
  const GADict info = root.GetDict("Info"_name);
  // The old creator becomes the description. It is fetched before the loop below removes its key,
  // and without one a description that is already there stays.
  GAObject description = info.Get("Creator"_name);
  description.CopyIntoDoc(root.GetDoc());
  if (!description.IsNull()) info.Put("Description"_name, description);
  for (const GInternedName& key : {"LastChanged2"_name, "Password"_name, "LockState"_name, "Creator"_name}) {
    info.Remove(key);
  }
}

bool IsCategoryKey(const GInternedName& key) {
  const std::int32_t number = key.GetText().ToLong();
  // Writing the number back rules out other spellings: "07" may be read as 7, but comes back as
  // "7" and does not match.
  return number >= kGmStandards && number < kGmNoCategory && key.GetText() == GBuffer::FromLong(number);
}

// Whether a category's switch is no number as a text but, as scripts write it, a number or "true": taken for off,
// nothing would be found.
bool HasUnknownSwitch(const GmProfile& profile, std::int32_t category) {
  const GADict stored = profile.GetCategory(category);
  const GAObject on = stored.IsValid() ? stored.Get("On"_name) : GANull();
  GBuffer text;
  // No switch at all is fine. A stored one has to survive the way to a number and back, so "1"
  // passes while "01" and "true" count as unknown.
  return !on.IsNull() && !(GADictGetBytes(stored, "On"_name, text) && text == GBuffer::FromLong(text.ToLong()));
}

// Overwrites place 0 and leaves later items alone. Where no item can be made for the ID, the
// category is still switched on and the profile touched.
void ReplaceFirstItem(GmProfile& profile, std::int32_t id) {
  const GmCategory category = GpetGetItemCategory(id);
  profile.SetCategoryOn(category, true);
  if (const auto item = GpetCreateProfileItem(id)) {
    GAArray::FromObject(profile.GetCategoryItems(category, true)).SetAt(0, GpetWriteItem(profile, *item));
  }
  profile.Touch();
}

}  // namespace

bool GpetUpgradeProfileToVersion3(GmProfile& profile) {
  if (profile.GetMajorVersion() == 1 && !GmtUpgradeVersion1Keys(profile)) return false;
  // The version is asked anew, because a profile that was version 1 at the start continues here
  // after its keys were raised. Version 3 passes untouched, and any other major version gives
  // false.
  if (profile.GetMajorVersion() == 2) return GpetConvertProfileV2ToV3(profile);
  return profile.GetMajorVersion() == 3;
}

bool GpetConvertProfileV2ToV3(GmProfile& profile) {
  if (!GmtUpgradeOldKeys(profile)) return false;
  GmtDropOverruledKeys(profile);
  profile.SetCategoryOn(kGmActionLists, GmtIsOldKeySet(profile, kOldActionListSection));
  // Held here while the categories are rebuilt and pruned; they go back in only after SetVersion,
  // under the sections of the new form.
  const GAObject checks = profile.TakeEmbeddedActionLists(GmProfile::kOldChecks);
  const GAObject changes = profile.TakeEmbeddedActionLists(GmProfile::kOldChanges);
  GpetConvertCategories(profile);

  GRangeSet categories;
  categories.AddRange(kGmStandards, kGmGeneral);
  profile.RemoveCategoriesExcept(categories);
  profile.SetVersion(3, 0);
  profile.SetEmbeddedActionLists(GmProfile::kChecks, checks);
  profile.SetEmbeddedActionLists(GmProfile::kChanges, changes);
  ConvertProperties(profile.GetDictionary());
  return true;
}

bool GpetCanReadProfile(const GmProfile& profile, bool checkAllCategories) {
  const std::pair version(profile.GetMajorVersion(), profile.GetMinorVersion());
  // Pairs compare the major version first: 3.1 passes, 3.2 and 4.0 do not. Below 3 the version
  // alone decides.
  if (version > std::pair(kGpetMajorVersion, kGpetMinorVersion)) return false;
  if (version.first < 3) return true;
  for (std::int32_t category = kGmStandards; category < kGmNoCategory; ++category) {
    // Asked before the category may be skipped, since a switch that is misread as off would hide
    // its items.
    if (HasUnknownSwitch(profile, category)) return false;
    if (!checkAllCategories && !GpetIsCategoryRun(profile, category)) continue;
    for (const GpetStoredItem& stored : GpetGetStoredItems(profile, category)) {
      const auto item = GpetCreateProfileItemFromSettings(stored.settings);
      // An item must be known, understand all its settings, and lie in the category that its ID
      // belongs to.
      if (!item || !item->CanRead(stored.settings) || GpetGetItemCategory(item->GetItemID()) != category) return false;
    }
  }
  return std::ranges::all_of(profile.GetDataKeys(), IsCategoryKey);
}

void GpetAddDefaultItems(GmProfile& profile) {
  ReplaceFirstItem(profile, kGpetColorManagement);
  ReplaceFirstItem(profile, kGpetGeneral);
}
