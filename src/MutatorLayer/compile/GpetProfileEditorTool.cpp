/*
 * Holds a profile's items as objects that can be edited, and writes them back on commit. ReadItems
 * fills the entries of each category from the stored settings; the methods for items and category
 * switches then work on these entries, and the profile learns of it in CommitItems. Settings that
 * cannot be read stay as entries without an item, so that a commit can carry them over. The
 * switches and variables of embedded lists are not held here but changed in the profile directly.
 */
#include "MutatorLayer/compile/GpetProfileEditorTool.h"

#include <algorithm>

#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/itemcore/GpetItem.h"

GpetProfileEditorTool::GpetProfileEditorTool(std::unique_ptr<GmAcquiredProfile> file, GfmtEditorContext* context)
    : GfmtEditorTool(std::move(file), context) {
  ReadItems();
}

GpetProfileEditorTool::GpetProfileEditorTool(GmAcquiredProfile& file, GfmtEditorContext* context)
    : GfmtEditorTool(file, context) {
  ReadItems();
}

GpetProfileEditorTool::~GpetProfileEditorTool() = default;

void GpetProfileEditorTool::ReadItems() {
  GmProfile& profile = GetProfile();
  categories_.clear();
  for (std::int32_t number = kGmStandards; number < kGmNoCategory; ++number) {
    Category& category = categories_[number];
    category.on = profile.IsCategoryOn(number);
    // The action lists are no items. Their category still gets its entry in the map, as its switch
    // is edited like the others.
    if (number == kGmActionLists) continue;
    for (const GpetStoredItem& stored : GpetGetStoredItems(profile, number)) {
      std::unique_ptr<GpetProfileItem> item = GpetCreateProfileItemFromSettings(stored.settings);
      if (item && !item->CanRead(stored.settings)) item.reset();
      // An entry without an item keeps its index, by which WriteCategory finds the stored object
      // again.
      category.entries.push_back({std::move(item), stored.index});
    }
  }
  // Version 3.0 has no switches for embedded lists.
  if (GpetIsProfileVersion3(profile) && profile.GetMinorVersion() == 0) {
    ResetSection(GmProfile::kChanges);
    ResetSection(GmProfile::kChecks);
  }
}

void GpetProfileEditorTool::ResetSection(std::int32_t section) {
  for (std::int32_t i = 0; i < GetProfile().GetEmbeddedActionListCount(section); ++i) {
    // A commit may raise the minor version to 1, where switches begin to count. A switch or
    // variable left in the file would then turn off a list that has run until now.
    GetProfile().SetEmbeddedActionListEnabled(section, i, true);
    GetActionListsTool(section).SetVariableText(i, GString());
  }
}

// For another major version CommitItems leaves the items unwritten and goes straight to the base
// class.
bool GpetProfileEditorTool::CanCommit() const { return GetProfile().GetMajorVersion() == kGpetMajorVersion; }

std::int32_t GpetProfileEditorTool::GetNeededMinorVersion() {
  const std::int32_t stored = GetProfile().GetMinorVersion();
  // Starts from 0, so the version can also fall when what needed it is gone. A minor version above
  // the known one is never lowered.
  std::int32_t minor = stored > kGpetMinorVersion ? stored : 0;
  for (const auto& category : categories_) {
    for (const Entry& entry : category.second.entries) {
      // What an unreadable item needs is not known, so the stored version is the least that will
      // do.
      minor = std::max(minor, entry.item ? entry.item->GetRequiredMinorVersion() : stored);
    }
  }
  for (const std::int32_t section : {GmProfile::kChanges, GmProfile::kChecks}) {
    const bool isSwitched = GetProfile().GetEmbeddedActionListEnabledFlags(section).Contains(false);
    if (isSwitched || GetActionListsTool(section).HasVariableTexts()) minor = std::max(minor, 1);
  }
  return minor;
}

void GpetProfileEditorTool::WriteCategory(std::int32_t number, Category& category) {
  GmProfile& profile = GetProfile();
  profile.SetCategoryOn(number, category.on);
  if (number == kGmActionLists) return;
  const GADoc doc = profile.GetDictionary().GetDoc();
  const GAArray items(doc);
  for (const Entry& entry : category.entries) {
    if (entry.item) {
      // The new array is filled completely before it replaces the old one, because kept entries
      // are still read from the old one by their index.
      items.Append(GpetWriteItem(profile, *entry.item));
    } else {
      GAObject kept = GAArray::FromObject(profile.GetCategoryItems(number)).GetAt(entry.storedIndex);
      kept.CopyIntoDoc(doc);
      items.Append(kept);
    }
  }
  // A category without entries is stored as a null object, not as an empty array.
  profile.SetCategoryItems(number, category.entries.empty() ? GAObject() : GAObject(items));
  // The indices have to follow the new array. If the second of three entries was removed, the
  // third was read at index 2 and now stands at 1, where the next commit must look for it. Added
  // items lose their -1 here.
  for (std::int32_t index = 0; Entry & entry : category.entries) entry.storedIndex = index++;
}

bool GpetProfileEditorTool::CommitItems() {
  if (CanCommit()) {
    GetProfile().SetVersion(kGpetMajorVersion, GetNeededMinorVersion());
    for (auto& [number, category] : categories_) WriteCategory(number, category);
    GetProfile().SetModified();  // the switches of embedded lists do not tell
  }
  return GfmtEditorTool::Commit();
}

std::vector<GpetProfileItem*> GpetProfileEditorTool::GetItems(std::int32_t category) const {
  std::vector<GpetProfileItem*> items;
  if (!categories_.contains(category)) return items;
  for (const Entry& entry : categories_.at(category).entries) {
    // The entries keep ownership, so a pointer is good until its item is removed or ReadItems runs
    // again. Unreadable entries are not handed out.
    if (entry.item) items.push_back(entry.item.get());
  }
  return items;
}

GpetProfileItem& GpetProfileEditorTool::AddItem(std::unique_ptr<GpetProfileItem> item) {
  GpetProfileItem& added = *item;
  // The reference taken above stays valid, since moving the pointer does not move the item. The -1
  // says that it has no stored place yet.
  categories_[GpetGetItemCategory(added.GetItemID())].entries.push_back({std::move(item), -1});
  NotifyChanged();
  return added;
}

void GpetProfileEditorTool::RemoveItem(const GpetProfileItem& item) {
  for (auto& category : categories_) {
    // Compares addresses, so an equal item elsewhere stays, and an entry without an item never
    // matches. The item is destroyed here; the caller's reference must not be used afterwards.
    std::erase_if(category.second.entries, [&](const Entry& entry) { return entry.item.get() == &item; });
  }
  NotifyChanged();
}

bool GpetProfileEditorTool::IsCategoryOn(std::int32_t category) const {
  return categories_.contains(category) && categories_.at(category).on;
}

void GpetProfileEditorTool::SetCategoryOn(std::int32_t category, bool on) {
  // An unknown category is not created, as CommitItems would write it to the profile.
  if (categories_.contains(category)) categories_[category].on = on;
  NotifyChanged();
}
