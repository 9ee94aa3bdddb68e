/*
 * Reads old databases of action lists and profiles, which are kept as objects inside a PDF, and
 * writes their entries to files of their own. Load collects the raw entries, GetMutator builds an
 * object from one when it is first asked for, and the Convert methods export through it. The two
 * derived classes say where the entries lie, how to build one and which type of file to write.
 * MarkConverted leaves a mark in the database, which IsConverted reads.
 */
#include "MutatorLayer/old/GmLegacyMutatorDatabase.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "MutatorLayer/files/GfmFolders.h"
#include "MutatorLayer/profiles/GmActionListFile.h"
#include "MutatorLayer/profiles/GmProfileFile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

GADict GetOwnDictionary(const GODocument& document) {
  return document.GetGADocRefConst().GetRoot().GetDict("NVRL:Norvane"_name);
}

template <class Mutator>
bool SaveWithDateOf(const GmMutator& entry, Mutator* copy, GfmFile& file) {
  if (!copy || !copy->CopyFrom(static_cast<const Mutator&>(entry))) return false;
  // The present time stands in if the entry gives no date. The date is set after the copy, so that
  // the file keeps the one of the old entry.
  GDateTime date = GDateTime::Now();
  entry.GetLastChanged(date);
  copy->SetLastChanged(date);
  return file.Save();
}

}  // namespace

GmLegacyMutatorDatabase::GmLegacyMutatorDatabase(GPathName path) : path_(std::move(path)) {}
GmLegacyMutatorDatabase::~GmLegacyMutatorDatabase() = default;

// Adds to entries_ without clearing it, so call it on an empty object, as MarkConverted does after
// Unload. If the file is missing, nothing changes.
void GmLegacyMutatorDatabase::Load() {
  if (!GFileSystem::FileExistsNoThrow(path_)) return;
  const bool isRead = GTry([&] {
    document_ = GODocument::GODocumentFromPath(path_);
    for (const GAObject& object : GetEntryArrays(GetOwnDictionary(*document_).GetDict("Lumarin"_name))) {
      if (!object.Is(kGAArray)) continue;
      // One array is enough, even an empty one: a database without entries is still a database.
      isDatabase_ = true;
      const GAArray array = GAArray::FromObject(object);
      for (std::int32_t i = 0; i < array.GetCount(); ++i) entries_.push_back(array.GetAt(i));
    }
  });
  // Drops what was read before a failure, so that no half of a database is left.
  if (!isRead || !isDatabase_) Unload();
}

// Also ends the life of the objects that GetMutator has handed out. They go first, as they were
// built from the document and, for action lists, with the repository.
void GmLegacyMutatorDatabase::Unload() {
  mutators_.clear();
  entries_.clear();
  isDatabase_ = false;
  repository_.reset();
  document_.reset();
}

// Made on first use. It needs document_, so the database must be loaded.
GSettingsRepository& GmLegacyMutatorDatabase::GetRepository() {
  if (!repository_) repository_ = std::make_unique<GSettingsRepository>(*document_);
  return *repository_;
}

GmMutator* GmLegacyMutatorDatabase::GetMutator(std::int32_t index) {
  if (index < 0 || index >= GetCount() || !entries_[index].Is(kGADict)) return nullptr;
  // An invalid entry is kept too, so it is built once and gives null from then on. The database
  // owns the objects; callers must not delete them.
  if (!mutators_.contains(index)) mutators_[index] = MakeEntry(GADict::FromObject(entries_[index]));
  return mutators_[index]->IsValid() ? mutators_[index].get() : nullptr;
}

// Compares the stored numbers first and builds an object only for a hit. If that object is
// invalid, the search goes on; -1 means that none was found.
std::int32_t GmLegacyMutatorDatabase::FindIndexByID(std::int32_t id) {
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    if (!entries_[i].Is(kGADict)) continue;
    const GAObject stored = GADict::FromObject(entries_[i]).Get("IDWithinDatabase"_name);
    if (stored.Is(kGANumber) && GANumber::FromObject(stored).GetInteger() == id && GetMutator(i)) return i;
  }
  return -1;
}

bool GmLegacyMutatorDatabase::IsConverted() const {
  if (!isDatabase_) return false;
  const GAObject mark = GetOwnDictionary(*document_).Get("Converted"_name);
  return mark.Is(kGABool) && GABool::FromObject(mark).GetValue();
}

void GmLegacyMutatorDatabase::MarkConverted() {
  if (!isDatabase_) return;
  // Reading has unlocked entries and added pages, in memory: none of that may reach the file.
  Unload();
  {
    // Opens the file afresh, and the block closes it again before Load reads it.
    GODocument document(path_);
    GetOwnDictionary(document).Put("Converted"_name, GABool(document.GetGADocRef(), true));
    document.Save(GADocSaveParams(0, path_));
  }
  Load();
}

GPathName GmLegacyMutatorDatabase::ConvertEntry(std::int32_t index, const GPathName& folder) {
  const GmMutator* entry = GetMutator(index);
  if (!entry) return GPathName();
  GFileSystem::CreateFolder(folder);
  // Takes a free path, so that two entries with the same name don't overwrite each other.
  const GPathName path = GfmFindFreePath(GPathName(folder, GfmMakeFileName(entry->GetName(), *entry->GetFileType())));
  if (ExportEntry(*entry, path)) return path;
  // Removes what a failed export may have left; the empty path then tells the caller of the
  // failure.
  GFileSystem::DeleteFileNoThrow(path);
  return GPathName();
}

bool GmLegacyMutatorDatabase::ConvertAll(const GPathName& folder) {
  GFileSystem::CreateFolder(folder);
  bool isComplete = true;
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    // Entries that can't be read are skipped and don't count as failures. With three entries, one
    // of them unreadable and two exported, the result is still true.
    if (GetMutator(i) && ConvertEntry(i, folder).IsEmpty()) isComplete = false;
  }
  return isComplete;
}

// GmLegacyActionListDatabase

GTable<GAObject> GmLegacyActionListDatabase::GetEntryArrays(const GADict& holder) const {
  return {holder.Get("ActionListDatabase"_name)};
}

std::unique_ptr<GmMutator> GmLegacyActionListDatabase::MakeEntry(const GADict& stored) {
  return std::make_unique<GmActionList>(stored, GetRepository());
}

bool GmLegacyActionListDatabase::ExportEntry(const GmMutator& entry, const GPathName& path) const {
  GmActionListFile file(path, true);
  return SaveWithDateOf(entry, file.GetActionList(), file);
}

// GmLegacyProfileDatabase

GTable<GAObject> GmLegacyProfileDatabase::GetEntryArrays(const GADict& holder) const {
  // With any other number of pages no arrays are returned, so Load does not take the file for a
  // database.
  if (GetDocument().GetPageCount() != 1) return {};
  // Load numbers the entries through both arrays: if the first holds 3, the second starts at index
  // 3. Swapping them would change the indexes.
  return {holder.Get("JobProfileDatabase"_name), holder.Get("JobProfileDatabase2"_name)};
}

std::unique_ptr<GmMutator> GmLegacyProfileDatabase::MakeEntry(const GADict& stored) {
  return std::make_unique<GmProfile>(stored);
}

bool GmLegacyProfileDatabase::ExportEntry(const GmMutator& entry, const GPathName& path) const {
  GmProfileFile file(path, true);
  return SaveWithDateOf(entry, file.GetProfile(), file);
}
