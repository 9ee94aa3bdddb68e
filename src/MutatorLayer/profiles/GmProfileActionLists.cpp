/*
 * Manages the action lists that a profile carries whole, as streams in one array per section.
 * Beside the array, openedFiles_ keeps a slot for each stream at the same index, filled with a
 * temporary file when somebody first asks for it. Inserting and removing move array and slots in
 * step, and replacing a section drops its slots. Because a save can leave equal arrays or streams
 * shared, they are separated before a change to one could reach another.
 */
#include "MutatorLayer/profiles/GmProfile.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

std::int32_t GetOtherSection(std::int32_t section) {
  if (section == GmProfile::kOldChanges) return GmProfile::kOldChecks;
  if (section == GmProfile::kOldChecks) return GmProfile::kOldChanges;
  return section == GmProfile::kChanges ? GmProfile::kChecks : GmProfile::kChanges;
}

GAObject CopyWhole(GAObject object) {
  GADeepCloneStrategy strategy;
  object.ReplaceWithCopy(strategy, object.GetDoc());
  return object;
}

}  // namespace

struct GmProfile::OpenedFile {
  explicit OpenedFile(const GAStream& stream) {
    GBuffer data;
    // A stream that can't be read gives an empty file, not a partial one; its slot is filled all
    // the same, so the read is not repeated.
    if (!GTryReading([&] { stream.GetDecodedData(data); })) data.Clear();
    copy.Write(data);
    file.emplace(copy.GetPath(), false);
  }
  // Declared before file, so that it is destroyed after it and outlasts the open action list.
  GfmTemporaryFile copy{"tmpCachedActionList_XXXXXXXX.tmp"};
  std::optional<GmActionListFile> file;
};

GADict GmProfile::GetSectionHolder(bool create) const {
  // Version 3 finds the first section under key 113 and then 0, older ones under 36100 in data_
  // itself. A profile that is not valid goes to GetCategory, which returns an empty handle.
  return valid_ && GetMajorVersion() < 3 ? data_ : GetCategory(kGmActionLists, create);
}

GAArray GmProfile::GetEmbeddedActionLists(std::int32_t section, bool create) {
  const GADict holder = GetSectionHolder(create);
  if (!holder.IsValid()) return GAArray();
  const GInternedName key = KeyOf(section), otherKey = KeyOf(GetOtherSection(section));
  if (!holder.Get(key).Is(kGAArray)) {
    if (!create) return GAArray();
    holder.Put(key, GAArray(root_.GetDoc(), kGAIndirect));
    if (GetMajorVersion() < 3) Touch();
  }
  // A save merges equal objects.
  const GAArray lists = holder.GetArray(key);
  // Two sections with equal lists can therefore come back as one array, and a change to one would
  // show in the other. The split happens even on a plain read, without a stamp.
  if (holder.Get(otherKey) == lists) holder.Put(otherKey, CopyWhole(lists));
  return lists;
}

void GmProfile::SetEmbeddedActionLists(std::int32_t section, const GAObject& lists) {
  GAObject stored = GANull();
  // An empty array is stored as null, as if the section had none, and then no category is made for
  // it.
  if (!lists.IsNull() && GAArray::FromObject(lists).GetCount() > 0) stored = lists;
  const GADict holder = GetSectionHolder(!stored.IsNull());
  if (!holder.IsValid()) return;
  stored.CopyIntoDoc(root_.GetDoc());
  CloseEmbeddedActionListFiles(section);
  holder.Put(KeyOf(section), stored);
  Touch();
}

GAObject GmProfile::TakeEmbeddedActionLists(std::int32_t section) {
  const GAArray lists = GetEmbeddedActionLists(section);
  if (!lists.IsValid()) return GANull();
  SetEmbeddedActionLists(section, GANull());
  return lists;
}

std::int32_t GmProfile::GetEmbeddedActionListCount(std::int32_t section) {
  const GAArray lists = GetEmbeddedActionLists(section);
  return lists.IsValid() ? lists.GetCount() : 0;
}

bool GmProfile::GetEmbeddedActionListStream(std::int32_t section, std::int32_t index, GAStream& stream) {
  if (index < 0 || index >= GetEmbeddedActionListCount(section)) return false;
  const GAObject element = GetEmbeddedActionLists(section).GetAt(index);
  if (!element.Is(kGAStream)) return false;
  stream = GAStream::FromObject(element);
  return true;
}

bool GmProfile::GetOwnEmbeddedActionListStream(std::int32_t section, std::int32_t index, GAStream& stream) {
  if (!GetEmbeddedActionListStream(section, index, stream)) return false;
  // Counts the wanted place too, so 1 means unshared. With the same stream at 0 and 2, places is
  // 2: the wanted index gets a copy and the other keeps the original.
  std::int32_t places = 0;
  for (const std::int32_t each : {section, GetOtherSection(section)}) {
    for (std::int32_t i = GetEmbeddedActionListCount(each); i-- > 0;) {
      places += GetEmbeddedActionLists(each).GetAt(i) == stream;
    }
  }
  if (places > 1) {
    stream = GAStream::FromObject(CopyWhole(stream));
    GetEmbeddedActionLists(section).SetAt(index, stream);
  }
  return true;
}

bool GmProfile::IsEmbeddedActionListEnabled(std::int32_t section, std::int32_t index) {
  GAStream stream;
  bool enabled = true;
  // Enabled unless a stored false says otherwise; a missing stream or entry counts as enabled.
  return !GetEmbeddedActionListStream(section, index, stream) ||
         !GADictGetBool(stream.GetDict(), "Enabled"_name, enabled) || enabled;
}

GTable<bool> GmProfile::GetEmbeddedActionListEnabledFlags(std::int32_t section) {
  GTable<bool> flags;
  for (std::int32_t i = 0; i < GetEmbeddedActionListCount(section); ++i) {
    flags.Append(IsEmbeddedActionListEnabled(section, i));
  }
  return flags;
}

void GmProfile::SetEmbeddedActionListEnabled(std::int32_t section, std::int32_t index, bool enabled) {
  GAStream stream;
  if (GetMajorVersion() < 3 || IsEmbeddedActionListEnabled(section, index) == enabled ||
      !GetOwnEmbeddedActionListStream(section, index, stream)) {
    return;
  }
  if (enabled) {
    stream.GetDict().Remove("Enabled"_name);
  } else {
    GADictSetBool(stream.GetDict(), "Enabled"_name, false);
  }
}

bool GmProfile::InsertEmbeddedActionList(std::int32_t section, std::int32_t index, const GPathName& path) {
  const GmAcquiredActionList source(path);
  if (!valid_ || !source.IsValid()) return false;
  const GAStream stream = GANewStreamFromBuffer(GfmReadFile(source.GetWorkingCopyPath()), root_.GetDoc());
  GADictSetText(stream.GetDict(), "ActionListName"_name, source.GetActionList()->GetName());

  // With two lists, -1 becomes 0 and 99 becomes 2, which appends.
  index = std::clamp(index, 0, GetEmbeddedActionListCount(section));
  // Fetched before the insertion, because this resizes the slots to the current count. With two
  // lists they go from 2 to 3; fetched afterwards they would already be 3 and become 4.
  OpenedFiles& slots = GetOpenedFileSlots(section);
  GetEmbeddedActionLists(section, true).InsertAt(index, stream);
  slots.emplace(slots.begin() + index);
  Touch();
  return true;
}

void GmProfile::RemoveEmbeddedActionList(std::int32_t section, std::int32_t index) {
  if (index < 0 || index >= GetEmbeddedActionListCount(section)) return;
  // Fetched before the removal: a resize to the smaller count would cut the last slot, not the one
  // at index.
  OpenedFiles& slots = GetOpenedFileSlots(section);
  GetEmbeddedActionLists(section).RemoveAt(index);
  slots.erase(slots.begin() + index);
  Touch();
}

GmProfile::OpenedFiles& GmProfile::GetOpenedFileSlots(std::int32_t section) {
  OpenedFiles& slots = openedFiles_[section];
  slots.resize(GetEmbeddedActionListCount(section));
  return slots;
}

GmActionListFile* GmProfile::GetEmbeddedActionListFile(std::int32_t section, std::int32_t index) {
  GAStream stream;
  if (!GetEmbeddedActionListStream(section, index, stream)) return nullptr;
  std::shared_ptr<OpenedFile>& slot = GetOpenedFileSlots(section)[index];
  if (!slot) slot = std::make_shared<OpenedFile>(stream);
  // The slot holds the object by pointer, so its address stays the same when other slots are
  // inserted or removed.
  return &*slot->file;
}

GmActionList* GmProfile::GetEmbeddedActionList(std::int32_t section, std::int32_t index) {
  const GmActionListFile* file = GetEmbeddedActionListFile(section, index);
  return file ? file->GetActionList() : nullptr;
}

GPathName GmProfile::GetEmbeddedActionListPath(std::int32_t section, std::int32_t index) {
  const GmActionListFile* file = GetEmbeddedActionListFile(section, index);
  return file ? file->GetPath() : GPathName();
}

// Ends the files and action lists handed out for the section, so pointers to them must not be used
// afterwards.
void GmProfile::CloseEmbeddedActionListFiles(std::int32_t section) { openedFiles_.erase(section); }
