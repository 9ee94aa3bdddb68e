#include "MutatorLayer/profiles/GmActionList.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "MutatorLayer/profiles/GmActionListFile.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr double kNewestListVersion = 2.9999;
constexpr std::int32_t kRepositoryTagCount = 15;

std::int32_t CountElements(const GAObject& array) {
  return array.Is(kGAArray) ? GAArray::FromObject(array).GetCount() : 0;
}

bool BindElement(const GAObject& array, std::int32_t index, GSettingsStore& store) {
  if (index < 0 || index >= CountElements(array)) return false;
  const GAObject element = GAArray::FromObject(array).GetAt(index);
  if (element.Is(kGADict)) store.SetDict(GADict::FromObject(element));
  return element.Is(kGADict);
}

GAArray EnsureArray(const GADict& dict, const GInternedName& key) {
  if (!dict.Get(key).Is(kGAArray)) dict.Put(key, GAArray(dict.GetDoc()));
  return dict.GetArray(key);
}

GSettingsStore AppendElement(const GAArray& array) {
  array.Append(GADict(array.GetDoc()));
  return GSettingsStore(array.GetDictAt(array.GetCount() - 1));
}

// Calls `use` with each tag under which the action names an entry of the repository, and with that name.
template <class Use>
void ForEachEntryName(const GSettingsStore& action, Use use) {
  for (std::int32_t i = 0; i < kRepositoryTagCount; ++i) {
    if (GBuffer name; action.GetBytes(GOVisitorBase::kDataTag + i, name)) use(GOVisitorBase::kDataTag + i, name);
  }
}

}  // namespace

GmActionList::GmActionList(const GADoc& doc, GSettingsRepository& repository)
    : GmMutator(GADict()), repository_(repository) {
  GTry([&] {
    root_ = GADict(doc, kGAIndirect);
    WriteHeader();
  });
}

GmActionList::GmActionList(const GADict& stored, GSettingsRepository& repository)
    : GmMutator(stored), repository_(repository) {
  if (!GTry([&] { Load(); })) valid_ = false;
}

const GFileTypeRecord* GmActionList::GetFileType() const { return GFileTypeRegistry::FindByID(kGmActionListFileType); }

void GmActionList::WriteHeader() {
  WriteCommonHeader("ActionList"_name, 1, 0);
  root_.Put("IDWithinDatabase"_name, GANumber(root_.GetDoc(), 0));
  info_.PutStringIfChanged("LastChanged"_name, FormatDate(GDateTime::Now()));
  valid_ = modified_ = true;
}

void GmActionList::Load() {
  if (!HasCommonHeader("ActionList"_name) || !(GetStoredVersion() <= kNewestListVersion)) return;
  info_ = root_.GetDict("Info"_name);
  GDateTime lastChanged, other;
  if (!GetInfoDate("LastChanged"_name, lastChanged)) return;
  // A program that knows no payload leaves it behind, and does not renew the second date.
  if (GetInfoDate("LastChanged2"_name, other) && other != lastChanged) RemoveProtectedPayload();
  changedElsewhere_ = GetInfoDate("LastChanged3"_name, other) && other != lastChanged;
  if (!LoadLock()) return;

  const GAObject actions = root_.Get("Data"_name);
  GSettingsStore action;
  for (std::int32_t i = 0; i < CountElements(actions); ++i) {
    if (!BindElement(actions, i, action)) return;
  }
  // The version that counts is the payload's: the one outside is not renewed while the list is locked.
  if (GetStoredVersion() < 2 && HasVersion2Actions()) return;
  FinishLoading(lastChanged);
}

double GmActionList::GetStoredVersion() const { return std::max(root_.GetNumber("Version"_name).GetDouble(), -1e9); }

double GmActionList::EncodeVersion(std::int32_t major, std::int32_t minor) const { return major + minor / 1000.0; }

void GmActionList::GetVersion(std::int32_t& major, std::int32_t& minor) const {
  major = minor = -1;
  if (!valid_) return;
  const double version = GetStoredVersion();
  major = static_cast<std::int32_t>(version);
  minor = static_cast<std::int32_t>((version - major) * 1000 + 0.001);
}

bool GmActionList::IsVersionSupported() const { return GetMajorVersion() == 1 || GetMajorVersion() == 2; }

void GmActionList::SetLastChanged(const GDateTime& date) {
  if (!info_.IsValid()) return;
  const GBuffer text = FormatDate(date);
  for (const GInternedName& key : {"LastChanged"_name, "LastChanged2"_name, "LastChanged3"_name}) {
    info_.PutStringIfChanged(key, text);
  }
  if (const GAObject change = info_.Get("GlobalChangeInfo"_name); change.Is(kGADict)) {
    GADict::FromObject(change).PutStringIfChanged("LastChanged"_name, text);
  }
  modified_ = true;
}

bool GmActionList::CopyFrom(const GmActionList& other) {
  if (!valid_ || !other.valid_) return false;
  if (&other != this) {
    for (std::int32_t i = 0; i < GetActionCount(); ++i) ReleaseActionRepositoryEntries(i);
    CopyEntriesFrom(other);
    changedElsewhere_ = other.changedElsewhere_;
    CopyRepositoryEntries(other);
  }
  Touch();
  return true;
}

void GmActionList::CopyRepositoryEntries(const GmActionList& other) {
  GSettingsStore action;
  for (std::int32_t i = 0; GetActionAt(i, action); ++i) {
    ForEachEntryName(action, [&](std::int32_t tag, GBuffer name) {
      const GSettingsRepository::Objects objects = other.repository_.GetEntryInto(name, root_.GetDoc());
      if (repository_.HasEntry(name)) {
        name = repository_.RenewUniqueName(name);
        action.SetBytes(tag, name, true);
      }
      if (!objects.IsEmpty()) repository_.StoreEntry(name, objects);
    });
  }
}

GAArray GmActionList::GetActions() { return EnsureArray(root_, "Data"_name); }
std::int32_t GmActionList::GetActionCount() const { return valid_ ? CountElements(root_.Get("Data"_name)) : 0; }
GSettingsStore GmActionList::AddAction() { return AppendElement(GetActions()); }

bool GmActionList::GetActionAt(std::int32_t index, GSettingsStore& store) const {
  return valid_ && BindElement(root_.Get("Data"_name), index, store);
}

void GmActionList::RemoveAllActions() {
  for (std::int32_t i = 0; i < GetActionCount(); ++i) ReleaseActionRepositoryEntries(i);
  GetActions().RemoveAll();
}

void GmActionList::ReleaseActionRepositoryEntries(std::int32_t index) {
  if (GSettingsStore action; GetActionAt(index, action)) {
    ForEachEntryName(action, [&](std::int32_t, const GBuffer& name) { repository_.RemoveEntry(name); });
  }
}

bool GmActionList::HasVersion2Actions() const {
  const GAObject actions = root_.Get("Data"_name);
  GSettingsStore action;
  for (std::int32_t i = 0; BindElement(actions, i, action); ++i) {
    if (GAObject variables; action.GetObject(GOVisitorBase::kVariablesTag, variables) && !variables.IsNull())
      return true;
  }
  return false;
}

GAObject GmActionList::GetCosmetics(bool create) {
  if (create) return EnsureArray(root_, "Cosmetics"_name);
  return root_.Get("Cosmetics"_name);
}

std::int32_t GmActionList::GetCosmeticCount() const { return valid_ ? CountElements(root_.Get("Cosmetics"_name)) : 0; }
GSettingsStore GmActionList::AddCosmetic() { return AppendElement(EnsureArray(root_, "Cosmetics"_name)); }
void GmActionList::RemoveCosmetics() { root_.Remove("Cosmetics"_name); }

bool GmActionList::GetCosmeticAt(std::int32_t index, GSettingsStore& store) const {
  return valid_ && BindElement(root_.Get("Cosmetics"_name), index, store);
}

std::optional<GSettingsStore> GmActionList::GetGlobalChangeInfo() {
  if (!valid_ || !info_.Get("GlobalChangeInfo"_name).Is(kGADict)) return std::nullopt;
  const GSettingsStore change(info_.GetDict("GlobalChangeInfo"_name));
  GDateTime ofChange = GDateTime::Now(), ofList = ofChange;
  change.GetDateByKey("LastChanged"_name, ofChange);
  GetLastChanged(ofList);
  if (ofChange == ofList) return change;
  DropGlobalChangeInfo();
  return std::nullopt;
}

void GmActionList::DropGlobalChangeInfo() {
  if (!info_.Contains("GlobalChangeInfo"_name)) return;
  info_.Remove("GlobalChangeInfo"_name);
  Touch();
}

void GmActionList::PrepareForSave() {
  DropGlobalChangeInfo();
  if (!HasProtectedPayload()) SetVersion(HasVersion2Actions() ? 2 : 1, GetMinorVersion());
}

bool GmActionList::WriteUnlockedCopy(const GPathName& path) {
  GmActionListFile file(path, true);
  if (!file.GetActionList() || !file.GetActionList()->CopyFrom(*this)) return false;
  file.GetActionList()->SetLockState(0);
  return file.Save();
}

bool GmActionList::ReadUnlockedCopy(const GPathName& path) {
  const GmActionListFile file(path, false);
  return file.IsWritable() && CopyFrom(*file.GetActionList());
}

void GmActionList::RemoveContent() {
  RemoveAllActions();
  RemoveCosmetics();
}
