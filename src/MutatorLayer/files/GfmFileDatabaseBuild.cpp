/*
 * Builds the subtree of a root from the disk, with the help of an optional list that saves opening
 * the files. AddRootCollection() has the list read into a table by path; BuildSubtree() then walks
 * the folders, takes entries that are not outdated from the table and has CreateEntryFile() make
 * the others. Files that are no entries are remembered in the root's infoFiles. Each folder is
 * sorted once its entries are in, by its sorting file or by the alphabet.
 */
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"
#include "MutatorLayer/files/GfmFileDatabase.h"

namespace {

constexpr const char* kCurrentValue = "<CURRENT>";
constexpr std::int32_t kFileListVersion = 4;

// A list that is shipped with its files names them from its own folder, and can't know their dates.
void AnchorRecord(GfmInfoDictionary& record, const GPathName& folder) {
  GPathName path;
  // Records with an absolute path stay as they are, date included. In a list kept in /p, the path
  // a/x becomes /p/a/x.
  if (!record.ReadPath(path) || !path.IsRelative()) return;
  path = GPathName::GPathNameJoined(folder, path);
  record.Set(record.kPathName, path.GetText());
  if (!record.Holds(record.kModificationDate, kCurrentValue)) return;
  GDateTime date;
  GFileSystem::GetModificationDate(path, date);
  record.SetDate(date);
}

bool IsOfOtherVersion(const GfmInfoDictionary& record) {
  // Version 3 counts as another one; 4, the placeholder and a missing version do not.
  const GString* version = record.Lookup(record.kVersion);
  return record.Holds(record.kInfoType, "ConfigurationInfo") && version && version->ToLong() != kFileListVersion &&
         *version != GString(kCurrentValue);
}

GSharedObject<GfmFileInfo> InfoOfRecord(const GfmInfoDictionary& record) {
  const auto is = [&](GfmFileInfo::InfoType type) {
    return record.Holds(record.kInfoType, GfmFileInfo::GetInfoTypeText(type));
  };
  GSharedObject<GfmFileInfo> info;
  if (is(GfmFileInfo::kSortingInfoFile)) info = GMakeShared<GfmSortingInfoFile>();
  if (is(GfmFileInfo::kUnknownFile)) info = GMakeShared<GfmUnknownFile>();
  return info && info->ReadRecord(record) ? info : nullptr;
}

// Climbs from the parent until a node has no file or no parent is left. The file system compares
// the items, because a symbolic link can give an ancestor a second path: with /a/b leading to /a,
// descending would go round without end.
bool IsAncestorOfItself(const GPathName& folder, const GfmFileTreeNode* parent) {
  for (; parent && parent->GetFile(); parent = parent->GetParent()) {
    if (GFileSystem::IsSameItem(folder, parent->GetFile()->GetPath())) return true;
  }
  return false;
}

GSharedObject<GfmSortingInfoFile> AsSortingFile(const GSharedObject<GfmFileInfo>& info) {
  return GSharedObject<GfmSortingInfoFile>(dynamic_cast<GfmSortingInfoFile*>(info.Get()));
}

}  // namespace

void GfmFileDatabase::AddRootCollection(Root& root) {
  const GfmRootRegistration& registration = root.registration;
  auto node = std::make_unique<GfmFileTreeNode>(
      GfmFactoryRegistry::GetInstance().CreateCollection(registration.folder, registration.type, true));
  GfmCachedFileTable cached;
  if (GFileSystem::FileExistsNoThrow(registration.databaseFile)) ReadFileDatabase(root, cached);
  BuildSubtree(cached, root, *node);
  // The subtree is complete by now and enters the tree as a single change. It goes in at the end,
  // which keeps the children in step with roots_.
  GfmTreeChange insertion{GfmTreeChange::kInsert, {tree_.GetRoot().GetChildCount()}, std::move(node)};
  tree_.Apply(insertion);
  // Links in roots loaded earlier may have waited for files of this one.
  RepairLinksAfter(insertion);
}

void GfmFileDatabase::ReadFileDatabase(Root& root, GfmCachedFileTable& cached) {
  const GfmRootRegistration& registration = root.registration;
  const bool isRead = GTry([&] {
    GMemoryInStream bytes(GfmReadFile(registration.databaseFile));
    GBin2TextStream reader(bytes, GUnicodeEncoding::GetInstance());
    for (GfmInfoDictionary record; record.ReadText(reader);) {
      AnchorRecord(record, registration.databaseFile.GetParent());
      if (const GfmEntry entry = GfmFactoryRegistry::GetInstance().CreateFromRecord(record, registration.type)) {
        cached[entry->GetPath()] = entry;
      } else if (const auto info = InfoOfRecord(record)) {
        root.infoFiles[info->GetPath()] = info;
      } else if (IsOfOtherVersion(record)) {
        // Leaves the lambda, so the rest of the list is not read; with the table empty, entries
        // are made from the files themselves.
        return cached.clear();
      }
    }
  });
  // A list that fails halfway is not used in part.
  if (!isRead) cached.clear();
}

void GfmFileDatabase::BuildSubtree(const GfmCachedFileTable& cached, Root& root, GfmFileTreeNode& node) {
  const auto collection = GfmEntryAs<GfmFileCollection>(node.GetFile());
  if (!collection) return;
  // The folder on the disk decides what exists. The cached entry of a file that has since been
  // deleted is not looked up and goes unused.
  for (const GPathName& path : collection->ListEntries()) {
    const auto known = cached.find(path);
    const bool isKnown = known != cached.end() && !known->second->IsOutdated();
    if (const GfmEntry entry = isKnown ? known->second : CreateEntryFile(path, node, root))
      BuildSubtree(cached, root, node.Insert({node.GetChildCount()}, std::make_unique<GfmFileTreeNode>(entry)));
  }
  // The loop appends in the order of the listing, so sorting waits until all children are there.
  GetSortStrategyForNode(node, root, nullptr)->Resort();
}

GfmEntry GfmFileDatabase::CreateEntryFile(const GPathName& path, const GfmFileTreeNode& parent, Root& root) const {
  if (const auto info = root.infoFiles.find(path); info != root.infoFiles.end()) {
    // Known to be no entry and unchanged since, so it is not examined again. After a change it is
    // judged anew, as it may have become an entry.
    if (!info->second->IsOutdated()) return nullptr;
    root.infoFiles.erase(info);
  }
  const GfmEntry entry = GfmFactoryRegistry::GetInstance().CreateForPath(path, root.registration.type);
  if (!entry) {
    if (const auto info = CreateInfoFileForPath(path)) root.infoFiles[path] = info;
    return nullptr;
  }
  if (const auto link = GfmEntryAs<GfmFileLink>(entry))
    link->SetOutsideRootsFlag(!IsInRegisteredFolder(link->GetTargetPath()));
  return entry->GetKind() == GfmFileBase::kCollection && IsAncestorOfItself(path, &parent) ? nullptr : entry;
}

GSharedObject<GfmFileInfo> GfmFileDatabase::CreateInfoFileForPath(const GPathName& path) {
  if (!GFileSystem::FileExistsNoThrow(path)) return nullptr;
  if (path.GetNativeLeaf().ends_with(GfmFileCollection::kInfoFileName)) {
    if (const auto file = GMakeShared<GfmSortingInfoFile>(path); file->Reload()) return file;
  }
  return GMakeShared<GfmUnknownFile>(path);
}

// Creates and saves a sorting file where none can be loaded, so merely asking for the order can
// write to the disk. Null means that no file was known and the folder is missing or not writable.
GSharedObject<GfmSortingInfoFile> GfmFileDatabase::GetSortingInfoFile(const GfmFileCollection& collection, Root& root) {
  const GPathName path = collection.GetInfoFilePath();
  const auto known = root.infoFiles.find(path);
  GSharedObject<GfmSortingInfoFile> file = known == root.infoFiles.end() ? nullptr : AsSortingFile(known->second);
  if (file && file->IsOutdated()) file->Reload();
  if (!file) {
    bool isWritable = false;
    const GPathName folder = path.GetParent();
    // An exception leaves isWritable false, which counts as not writable.
    GTry([&] { isWritable = GFileSystem::FolderExists(folder) && GFileSystem::IsWritable(folder); });
    if (!isWritable) return nullptr;
    file = AsSortingFile(CreateInfoFileForPath(path));
    if (!file) {
      file = GMakeShared<GfmSortingInfoFile>(path);
      file->SetModified();
      file->Save();
    }
    root.infoFiles[path] = file;
  }
  file->SetMode(GfmSortingInfo::kManual);
  return file;
}

std::unique_ptr<GfmSortStrategy> GfmFileDatabase::GetSortStrategyForNode(GfmFileTreeNode& node, Root& root,
                                                                         GfmFileTree* tree) const {
  const auto collection = GfmEntryAs<GfmFileCollection>(node.GetFile());
  // The root's own setting wins: false there gives the manual order even when isAlphabetic_ is
  // true. Without a sorting file the alphabet serves after all.
  if (collection && !root.isAlphabetic.value_or(isAlphabetic_)) {
    if (auto file = GetSortingInfoFile(*collection, root))
      return std::make_unique<GfmManualSortStrategy>(std::move(file), node, tree);
  }
  return std::make_unique<GfmAlphabeticSortStrategy>(node, tree);
}
