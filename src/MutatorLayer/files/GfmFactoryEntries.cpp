/*
 * Makes entries for the tree of managed files from a path, from a stored record, or as a newly
 * written link. Where the client registered for the type is asked, its answer comes first, and the
 * built-in single file, collection and link entries step in when it has none. Opening files and
 * reading link files runs inside GTry, so a file that fails there ends as a null entry.
 * CreateLinkFile does not catch anything.
 */
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"

GfmEntry GfmFactoryRegistry::AskClient(const GPathName& path, const GFileTypeRecord* type,
                                       GfmFileBase::Kind kind) const {
  GfmEntry entry;
  // A client that throws counts as one that has no entry.
  if (const GfmFileBaseFactoryClient* client = FindClient(type))
    GTry([&] { entry = client->CreateEntryForPath(path, type, kind); });
  return entry;
}

GfmEntry GfmFactoryRegistry::CreateSingleFile(const GPathName& path, const GFileTypeRecord* type,
                                              bool askClient) const {
  GfmEntry entry = askClient ? AskClient(path, type, GfmFileBase::kSingleFile) : nullptr;
  const GfmFileBaseFactoryClient* client = FindClient(type);
  // Without a client nothing can open the file, so there is no built-in entry either.
  if (entry || !client) return entry;
  GTry([&] {
    const std::unique_ptr<GfmFile> file = client->OpenFile(path, type);
    if (!file) return;
    const auto single = GMakeShared<GfmFileSingle>();
    // The file is open only while its properties are copied. The entry is assigned last, so a
    // failure in here leaves it null.
    single->SetFromFile(file->GetPath(), *file);
    entry = single;
  });
  return entry;
}

GfmEntry GfmFactoryRegistry::CreateCollection(const GPathName& path, const GFileTypeRecord* type, bool noFolderCheck,
                                              bool askClient) const {
  // The client comes before the folder check, so its entry need not stand for an existing folder.
  if (GfmEntry entry = askClient ? AskClient(path, type, GfmFileBase::kCollection) : nullptr) return entry;
  // With noFolderCheck a missing folder still gets a collection, which its constructor then marks
  // as broken.
  if (!noFolderCheck && !GFileSystem::FolderExistsNoThrow(path)) return nullptr;
  return GMakeShared<GfmFileCollection>(path, type);
}

GSharedObject<GfmFileLink> GfmFactoryRegistry::ReadLinkFile(const GPathName& path, const GFileTypeRecord* type,
                                                            bool isOutsideRoots) const {
  GfmInfoDictionary record;
  bool isRead = false;
  if (GFileSystem::FileExistsNoThrow(path)) GTry([&] { isRead = record.ReadFile(path, GUTF8Encoding::GetInstance()); });
  const auto link = GMakeShared<GfmFileLink>(path, isOutsideRoots);
  // A link of another type is no answer here, even if its record is valid.
  if (!isRead || !link->ReadLinkRecord(record, false) || link->GetFileType() != type) return nullptr;
  // The short record in a link file holds neither its date nor the state of its target, so both
  // come from the disk.
  link->RefreshFileState();
  return link;
}

GfmEntry GfmFactoryRegistry::CreateOfKind(const GPathName& path, const GFileTypeRecord* type,
                                          GfmFileBase::Kind kind) const {
  if (kind == GfmFileBase::kSingleFile) return CreateSingleFile(path, type);
  if (kind == GfmFileBase::kLink) return ReadLinkFile(path, type, false);
  return kind == GfmFileBase::kCollection ? CreateCollection(path, type, false) : nullptr;
}

GfmEntry GfmFactoryRegistry::CreateForPath(const GPathName& path, const GFileTypeRecord* type) const {
  GfmEntry entry = AskClient(path, type, GfmFileBase::kAnyKind);
  // The client has already been asked for any kind, so the built-in steps do not ask it again. A
  // link file is also an ordinary file on disk and must be tried before the single file.
  if (!entry) entry = CreateCollection(path, type, false, false);
  if (!entry) entry = ReadLinkFile(path, type, false);
  return entry ? entry : CreateSingleFile(path, type, false);
}

GfmEntry GfmFactoryRegistry::CreateFromRecord(const GfmInfoDictionary& record, const GFileTypeRecord* type) const {
  const GfmFileBaseFactoryClient* client = FindClient(type);
  GfmEntry entry = client ? client->CreateEntryFromRecord(record) : nullptr;
  if (!entry && record.Holds(record.kInfoType, "File")) entry = GMakeShared<GfmFileSingle>();
  if (!entry && record.Holds(record.kInfoType, "Collection")) entry = GMakeShared<GfmFileCollection>();
  if (!entry && record.Holds(record.kInfoType, "Link")) entry = GMakeShared<GfmFileLink>();
  // Up to here the entry is only an empty object of the right kind, or the client's; its contents
  // come from the record, and one that cannot be read is dropped.
  return entry && entry->ReadRecord(record) ? entry : nullptr;
}

GSharedObject<GfmFileLink> GfmFactoryRegistry::CreateLinkFile(const GPathName& path, const GfmFileBase& target) const {
  const auto link = GMakeShared<GfmFileLink>(path, target);
  GfmInfoDictionary record;
  link->WriteLinkRecord(record, false);
  record.WriteFile(path, GUTF8Encoding::GetInstance());
  // Takes over the modification date of the file just written, so that the link does not look
  // outdated at once.
  link->RefreshFileState();
  return link;
}
