/*
 * Keeps the settings of one profile item and moves them between memory, a settings store and the
 * keys of old profiles. Values, ICC profiles and variables lie in tables, and the parameters
 * registered in params_ do the typed work on them by tag. Writing states the lowest version that
 * still describes the settings fully; reading uses that version to tell which parameters the
 * writer knew. Importing old keys also removes them from the old profile.
 */
#include "MutatorLayer/itemcore/GpetProfileItem.h"

#include <algorithm>

#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GpetProfileItem::GpetProfileItem(std::int32_t id, GpetIdentity card) : id_(id), card_(std::move(card)) {
  // GetState looks the state up without testing for a missing entry, so there has to be one from
  // the start.
  SetState(GpetState::kWarning);
}

GpetProfileItem::~GpetProfileItem() = default;

const GValue* GpetProfileItem::FindParameter(std::int32_t tag) const {
  const auto found = values_.find(tag);
  return found == values_.end() ? nullptr : &found->second;
}

GpetState GpetProfileItem::GetState() const {
  constexpr std::int32_t kNoState = -1;
  // Only an entry of another type leads to kNoState.
  const std::int32_t* state = FindParameter(kStateTag)->Get<std::int32_t>();
  return static_cast<GpetState>(state ? *state : kNoState);
}

void GpetProfileItem::SetDefaultParameters() {
  for (GpetParam* param : params_) param->SetDefault();
}

void GpetProfileItem::CopySettingsFrom(const GpetProfileItem& other) {
  // Only the settings are copied. The ID and the card stay, and so must params_, whose pointers
  // lead to the members of this very item.
  values_ = other.values_;
  iccProfiles_ = other.iccProfiles_;
  variables_ = other.variables_;
}

GString GpetProfileItem::GetICCProfileName(std::int32_t tag) const {
  const auto found = iccProfiles_.find(tag);
  return found == iccProfiles_.end() ? GString() : found->second.name;
}

GCICCProfileRef GpetProfileItem::GetICCProfile(std::int32_t tag) const {
  const auto found = iccProfiles_.find(tag);
  return found == iccProfiles_.end() ? nullptr : found->second.profile;
}

GString GpetProfileItem::IdentifyICCProfile(std::int32_t tag) const {
  return GpetIdentifyICCProfile(GetICCProfileName(tag), GetICCProfile(tag));
}

void GpetProfileItem::SetICCProfileParameter(std::int32_t tag, const GCICCProfileRef& profile, const GString& name) {
  // The name given wins over the profile's own description, and without a profile any name is
  // dropped. The entry is made even then, so it is written with an empty name and reads back as no
  // profile.
  iccProfiles_[tag] = {!profile ? GString() : name.IsEmpty() ? profile->GetDescription() : name, profile};
}

void GpetProfileItem::ReadICCProfileParameter(const GSettingsStore& store, std::int32_t tag) {
  GAObject stored;
  // Without a dictionary under the tag, the item keeps the profile it had.
  if (!store.GetObject(tag, stored) || !stored.Is(kGADict)) return;
  const GADict dict = GADict::FromObject(stored);
  ICCEntry entry;
  GADictGetText(dict, "ICCName"_name, entry.name);
  // The stream counts only beside a name. A name without a stream is kept, with a null profile.
  if (const GAObject data = dict.Get("ICCProfile"_name); !entry.name.IsEmpty() && data.Is(kGAStream)) {
    entry.profile = GOICC2GCICCSpaceMap::Instance().Lookup(GAStream::FromObject(data));
  }
  iccProfiles_[tag] = entry;
}

void GpetProfileItem::WriteICCProfileParameters(GSettingsStore& store) const {
  for (const auto& [tag, entry] : iccProfiles_) {
    const GADict dict(store.GetDoc());
    GADictSetText(dict, "ICCName"_name, entry.name);
    if (!entry.name.IsEmpty() && entry.profile) {
      dict.Put("ICCProfile"_name, GANewStreamFromBuffer(entry.profile->GetData(), store.GetDoc()));
    }
    store.PutObject(tag, dict);
  }
}

std::int32_t GpetProfileItem::GetSettingsVersion() const {
  std::int32_t version = 1;
  // The newest version that the parameters of this class know, whatever their values are; CanRead
  // measures stored settings against it.
  for (const GpetParam* param : params_) version = std::max(version, param->GetSince());
  return version;
}

std::int32_t GpetProfileItem::GetStoredSettingsVersion(const GSettingsStore& store) {
  std::int32_t version;
  return store.GetLong(kVersionTag, version) ? version : 1;
}

bool GpetProfileItem::CanRead(const GSettingsStore& store) const {
  return GetStoredSettingsVersion(store) <= GetSettingsVersion();
}

void GpetProfileItem::WriteSettings(GSettingsStore& store) const {
  store.SetLong(kIDTag, id_);
  // Provisional: WriteParameters runs last and puts a lower version in its place when the newer
  // parameters can be left out.
  store.SetLong(kVersionTag, GetSettingsVersion());
  store.SetLong(kStateTag, static_cast<std::int32_t>(GetState()));
  // Null stands for having no variables, and ReadSettings passes over it.
  store.PutObject(kVariablesTag, variables_.IsEmpty() ? GANull() : WriteVariableData(variables_, store.GetDoc()));
  WriteICCProfileParameters(store);
  WriteParameters(store);
}

void GpetProfileItem::ReadSettings(const GSettingsStore& store) {
  if (std::int32_t state; store.GetLong(kStateTag, state)) SetState(static_cast<GpetState>(state));
  if (GAObject stored; store.GetObject(kVariablesTag, stored) && !stored.IsNull()) {
    // Cleared first, so that the stored variables replace those of the item and do not mix with
    // them.
    variables_.RemoveAll();
    ReadVariableData(variables_, stored);
  }
  ReadParameters(store);
}

void GpetProfileItem::WriteParameters(GSettingsStore& store) const {
  // Take parameters since versions 1, 2 and 3. If only the second differs from its older meaning,
  // `needed` is 2 and `newest` 3: the first two are written and the version becomes 2. If only the
  // third differs, all are written, because a reader of version 3 expects the second as well.
  std::int32_t needed = 1, newest = 1;
  for (const GpetParam* param : params_) {
    newest = std::max(newest, param->GetSince());
    // A variable may give it any value.
    const bool isBound = variables_.Contains(GInternedName(GBuffer::FromLong(param->GetTag())));
    if (isBound || !param->IsAsInOlderSettings()) needed = std::max(needed, param->GetSince());
  }
  for (const GpetParam* param : params_) {
    if (param->GetSince() <= needed) param->Write(store);
  }
  if (needed < newest) store.SetLong(kVersionTag, needed);
}

void GpetProfileItem::ReadParameters(const GSettingsStore& store) {
  // A stored version below 1 counts as 1; otherwise even the parameters that have been there from
  // the start would not be read.
  const std::int32_t version = std::max(GetStoredSettingsVersion(store), 1);
  // Parameters newer than the settings get the value that the older settings implied, which may
  // differ from today's default.
  for (GpetParam* param : params_) param->GetSince() <= version ? param->Read(store) : param->SetAsInOlderSettings();
}

GpetProfileItem::Imported GpetProfileItem::ImportOldKeys(GmProfile& old) {
  // Has to be asked before RemoveOldKeys, which deletes the key that answers it. The keys go even
  // when the item was off. ImportMoreOldKeys comes after the parameters and so can override what
  // they took over.
  const bool isOn = IsOldItemOn(old);
  if (isOn) {
    ImportOldState(old, card_.oldItem);
    ImportOldParameters(old);
    ImportMoreOldKeys(old);
  }
  RemoveOldKeys(old);
  return isOn ? kImported : kNothing;
}

bool GpetProfileItem::IsOldItemOn(const GmProfile& old) const {
  // An item without an old key of its own is never on. Where a section is named, its switch must
  // be on too.
  return card_.oldItem != kNoOldKey && GmtIsOldKeySet(old, card_.oldItem) &&
         (card_.oldSection == kNoOldKey || GmtIsOldKeySet(old, card_.oldSection));
}

void GpetProfileItem::ImportOldState(GmProfile& old, std::int32_t oldItem) {
  SetState(GpetItemStateFromOldKeys(old, oldItem, true));
}

void GpetProfileItem::ImportSharedOldState(GmProfile& old) {
  SetState(GpetItemStateFromOldKeys(old, card_.oldItem, false));
}

void GpetProfileItem::ImportOldParameters(const GmProfile& old) {
  for (GpetParam* param : params_) {
    // A parameter without an old key keeps the value it has.
    if (param->GetOldKey() != kNoOldKey) param->Import(old, param->GetOldKey());
  }
}

void GpetProfileItem::RemoveOldKeys(GmProfile& old) const {
  std::vector<std::int32_t> keys = card_.moreOldKeys;
  // The key of the section is not in the list, because several items can share it, as those for
  // permissions do, and the next one still has to find it in IsOldItemOn.
  keys.push_back(card_.oldItem);
  for (const GpetParam* param : params_) keys.push_back(param->GetOldKey());
  for (const std::int32_t key : keys) {
    if (key != kNoOldKey) old.RemoveOldKey(key);
  }
}
