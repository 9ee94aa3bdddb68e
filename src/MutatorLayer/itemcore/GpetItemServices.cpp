/*
 * Turns the dictionaries that a profile stores into items, and answers questions that items have
 * about the profile. A read goes from the array of a category through its dictionaries and their
 * IDs to the factory, and the caller owns what comes out. A write goes the other way: the item
 * fills a new dictionary, which joins the array of its category. The facts of a profile rest on
 * these loaders, while the comparisons at the end work on lists that the caller has loaded.
 */
#include "MutatorLayer/itemcore/GpetItemServices.h"

#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// The answer is -1 for a dictionary without a readable ID. The local needs no first value, since
// it is used only after GetLong has answered true.
std::int32_t GetStoredItemID(const GSettingsStore& settings) {
  std::int32_t id;
  return settings.GetLong(GpetProfileItem::kIDTag, id) ? id : -1;
}

// Ranks the states: error, then sign-off, then warning, then the rest. Sign-off against warning
// gives true, warning against sign-off gives false. Two different states from the rest give false
// both ways.
bool IsAtLeastAsStrict(GpetState state, GpetState other) {
  if (state == other || state == GpetState::kError) return true;
  if (state == GpetState::kSignOff) return other != GpetState::kError;
  return state == GpetState::kWarning && other != GpetState::kError && other != GpetState::kSignOff;
}

}  // namespace

GpetLogging GpetItemLoggingFromState(GpetState state) {
  switch (state) {
    case GpetState::kWarning:
      return {GrWarningLevel::kCaution};
    case GpetState::kError:
      return {GrWarningLevel::kEnforce};
    case GpetState::kSignOff:
      return {GrWarningLevel::kEnforce, GrAllowSignOff::kYes};
  }
  // States without a case get the defaults of GpetLogging: ignored, and no sign-off.
  return {};
}

GpetState GpetItemStateFromOldKeys(GmProfile& old, std::int32_t oldItem, bool removeKeys) {
  // Read before the keys are removed, because the level may depend on them.
  const GmtOldCheckLevel level = GmtGetOldCheckLevel(old, oldItem);
  if (removeKeys) GmtRemoveOldKeys(old, {GmtOldItemSeverityKey(oldItem), GmtOldItemEnableKey(oldItem)});
  if (level == GmtOldCheckLevel::kError) return GpetState::kError;
  // A level that is neither error nor sign-off becomes a warning, so the caller has to find out by
  // itself whether the old item was on.
  return level == GmtOldCheckLevel::kSignOff ? GpetState::kSignOff : GpetState::kWarning;
}

std::vector<GpetStoredItem> GpetGetStoredItems(const GmProfile& profile, std::int32_t category) {
  std::vector<GpetStoredItem> stored;
  const GAObject items = profile.GetCategoryItems(category);
  if (!items.Is(kGAArray)) return stored;
  const GAArray array = GAArray::FromObject(items);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    // The index counts the skipped elements too, so it still fits the array: a dictionary, a
    // number and a dictionary give the indexes 0 and 2.
    if (array.GetAt(i).Is(kGADict)) stored.push_back({i, GSettingsStore(array.GetDictAt(i))});
  }
  return stored;
}

GpetItemList GpetLoadCategoryItems(std::int32_t category, std::int32_t id, const GmProfile& profile) {
  GpetItemList items;
  for (const GpetStoredItem& stored : GpetGetStoredItems(profile, category)) {
    if (GetStoredItemID(stored.settings) == id) items.Append(GpetCreateProfileItemFromSettings(stored.settings));
  }
  return items;
}

std::map<std::int32_t, GpetItemList> GpetIndexCategoryItems(std::int32_t category, const GmProfile& profile) {
  std::map<std::int32_t, GpetItemList> index;
  for (const GpetStoredItem& stored : GpetGetStoredItems(profile, category)) {
    // Dictionaries without a readable ID gather under -1. Each list keeps the order of the array.
    index[GetStoredItemID(stored.settings)].Append(GpetCreateProfileItemFromSettings(stored.settings));
  }
  return index;
}

std::unique_ptr<GpetProfileItem> GpetLoadOnlyItem(std::int32_t id, const GmProfile& profile) {
  GpetItemList items = GpetLoadCategoryItems(GpetGetItemCategory(id), id, profile);
  // Items that can't be made count as well: one good and one unreadable dictionary of this ID make
  // two, and the answer is null.
  return items.GetCount() == 1 ? std::move(items[0]) : nullptr;
}

std::unique_ptr<GpetProfileItem> GpetLoadFirstItem(std::int32_t id, const GmProfile& profile) {
  GpetItemList items = GpetLoadCategoryItems(GpetGetItemCategory(id), id, profile);
  // Only the first place counts. If that item can't be made the answer is null, even if a later
  // one could be.
  return items.IsEmpty() ? nullptr : std::move(items[0]);
}

bool GpetIsCategoryRun(const GmProfile& profile, std::int32_t category) {
  return category == kGmColorManagement || category == kGmGeneral || profile.IsCategoryOn(category);
}

GADict GpetWriteItem(const GmProfile& profile, const GpetProfileItem& item) {
  GSettingsStore store{GADict(profile.GetDictionary().GetDoc())};
  item.WriteSettings(store);
  return store.GetDict();
}

void GpetAppendItem(GmProfile& profile, const GpetProfileItem& item) {
  const GAObject items = profile.GetCategoryItems(GpetGetItemCategory(item.GetItemID()), true);
  GAArray::FromObject(items).Append(GpetWriteItem(profile, item));
  profile.Touch();
}

bool GpetGeneralFixesEnabled(const GmProfile& profile) {
  const auto general = GpetLoadOnlyItem(kGpetGeneral, profile);
  // Two General items count like none here, and fixes are then off.
  return general && general->Get<bool>(kGpetApplyFixes);
}

bool GpetIsSwitchOn(const GmProfile& profile, std::int32_t id, std::int32_t tag) {
  const auto item = GpetLoadFirstItem(id, profile);
  return item && GpetIsCategoryRun(profile, GpetGetItemCategory(id)) && item->Get<bool>(tag);
}

GOPage::PageBoxType GpetGetReferencePageBox(const GmProfile& profile) {
  const auto general = GpetLoadOnlyItem(kGpetGeneral, profile);
  if (!general) return GOPage::kMediaBox;
  return GpetRegionCodeForSelector(static_cast<GpetBox>(general->Get<std::int32_t>(kGpetReferenceBox)));
}

bool GpetIsProfileVersion3(const GmProfile& profile) { return profile.GetMajorVersion() == 3; }

bool GpetTestDocumentItemSetting(const GmProfile& profile) {
  if (!GpetIsProfileVersion3(profile)) return GmtCheckOldProfileDataFormat(profile);
  if (!profile.IsCategoryOn(kGmDocument)) return true;
  const auto encoding = GpetLoadOnlyItem(kGpetDocumentEncoding, profile);
  // False needs exactly one encoding item, set to ASCII, in a category that is on. With no such
  // item, or with several, the profile passes.
  return !encoding ||
         encoding->Get<std::int32_t>(kGpetEncodingFormat) != static_cast<std::int32_t>(GpetEncoding::kASCII);
}

GpetEncoding GpetGetFixedEncoding(const GmProfile& profile) {
  if (!GpetIsSwitchOn(profile, kGpetDocumentEncoding, kGpetEncodingFix)) return GpetEncoding::kAsItIs;
  // Not null here, because GpetIsSwitchOn has just found the first item of the same ID.
  const auto item = GpetLoadFirstItem(kGpetDocumentEncoding, profile);
  const auto format = static_cast<GpetEncoding>(item->Get<std::int32_t>(kGpetEncodingFormat));
  // Any other stored number, also one outside the enumeration, ends as kAsItIs.
  return format == GpetEncoding::kBinary || format == GpetEncoding::kASCII ? format : GpetEncoding::kAsItIs;
}

std::int32_t GpetItemListFindMatch(const GpetProfileItem& item, const GpetItemList& list, const GmProfile& own,
                                   const GmProfile& theirs) {
  const bool weighsStatesItself = item.GetItemID() == kGpetAnnotationInPrintableArea;
  for (std::int32_t i = 0; i < list.GetCount(); ++i) {
    // For the one ID above, the states are not compared here and Matches alone decides.
    if (!list[i] || (!weighsStatesItself && list[i]->GetState() != item.GetState())) continue;
    if (item.Matches({*list[i], own, theirs})) return i;
  }
  return -1;
}

bool GpetItemListMatches(const GpetProfileItem& item, const GpetItemList& list, const GmProfile& own,
                         const GmProfile& theirs) {
  for (const auto& other : list) {
    // A warning in the list can't stand in for an item that is an error, but an error can stand in
    // for a warning.
    if (!other || !IsAtLeastAsStrict(other->GetState(), item.GetState())) continue;
    // Either side may know that the other one covers the item. The profiles change places in the
    // second call, since there the item from the list is the one that is asked.
    if (item.Matches({*other, own, theirs}) || other->IsMatchedBy({item, theirs, own})) return true;
  }
  return false;
}

bool GpetReadOldICCProfile(const GmProfile& old, std::int32_t key, GCICCProfileRef& icc, GString& name) {
  const bool found = GmtGetOldKeyICCProfile(old, key, icc);
  name = found ? old.GetOldKeyString(key) : GString();
  return found;
}
