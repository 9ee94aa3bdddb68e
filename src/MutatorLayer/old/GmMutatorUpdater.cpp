/*
 * Moves files from a source tree into the user's tree, folder by folder and one file at a time. A
 * file whose name is free at the destination is moved there, one that holds the same as the file
 * there is deleted, and otherwise the file there is copied to a backup folder before it is
 * replaced. The backup folder is chosen once for each root and kept in the shared instance, so
 * later calls in the same process go on using it.
 */
#include "MutatorLayer/old/GmMutatorUpdater.h"

#include <cstdio>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "MutatorLayer/files/GfmFolders.h"
#include "MutatorLayer/profiles/GmActionListFile.h"
#include "MutatorLayer/profiles/GmProfileFile.h"

namespace {

// The date of the last change tells nothing: profiles that are made from texts all have the same.
template <class File>
bool AreEquivalent(const GPathName& a, const GPathName& b) {
  const File one(a, false), other(b, false);
  const auto getRoot = [](const GfmFile& file) {
    return static_cast<const GmMutator&>(*file.GetFileProperties()).GetDictionary().GetDoc().GetRoot();
  };
  // IsWritable comes first, as getRoot dereferences the properties of the file. A file that fails
  // it counts as different, so UpdateFile makes a backup instead of deleting the source as a
  // duplicate.
  return one.IsWritable() && other.IsWritable() && getRoot(one).IsEquivalent(getRoot(other));
}

std::string NameOfToday() {
  const GDateTime today = GDateTime::Now().ToLocal();
  char name[40];
  // Zeros fill the month and the day, as in 2024-03-05, so that the folders sort by date.
  std::snprintf(name, sizeof name, "%04d-%02d-%02d", today.GetYear(), today.GetMonth(), today.GetDay());
  return name;
}

}  // namespace

GmMutatorUpdater& GmMutatorUpdater::GetInstance() {
  // Allocated and never deleted, so no destructor runs at exit while other static objects may
  // still use it.
  static auto& updater = *new GmMutatorUpdater;
  return updater;
}

void GmMutatorUpdater::UpdateAll(const GPathName& profileSource, const GPathName& profileDestination,
                                 const GPathName& actionListSource, const GPathName& actionListDestination) {
  UpdateFolder(actionListSource, actionListDestination, actionListDestination, kGmActionListFileType);
  UpdateFolder(profileSource, profileDestination, profileDestination, kGmProfileFileType);
}

void GmMutatorUpdater::UpdateFolder(const GPathName& source, const GPathName& destination, const GPathName& root,
                                    std::int32_t fileType) {
  using Iterator = GFileSystemIterator;
  if (!GFileSystem::FolderExistsNoThrow(source)) return;
  // Done before the source is looked through, so even a source folder without any matching file
  // gets a counterpart.
  GFileSystem::CreateFolder(destination);
  // The user's own files would count as copies of themselves, and go.
  if (GFileSystem::IsSameItem(source, destination) || GFileSystem::IsSameItem(source, root)) return;

  const GString& extension = GFileTypeRegistry::FindByID(fileType)->GetExtension();
  for (Iterator i(source, Iterator::kIterateFiles, 0); i.GetCurrent(); i.Next()) {
    if (i.GetCurrent()->GetExtension() == extension) UpdateFile(*i.GetCurrent(), destination, root, fileType);
  }
  for (Iterator i(source, Iterator::kIterateFolders, 0); i.GetCurrent(); i.Next()) {
    // The path that is returned, not that of the iterator, serves as the source and gives the
    // folder at the destination its name.
    const GPathName folder = GfmApplyFolderNameFile(*i.GetCurrent());
    UpdateFolder(folder, GPathName::GPathNameJoined(destination, folder.GetNativeLeaf()), root, fileType);
  }
  // Invisible items count too: a single hidden file keeps the source folder.
  constexpr std::int32_t kAnything =
      Iterator::kIterateFiles | Iterator::kIterateFolders | Iterator::kIterateAliases | Iterator::kIterateInvisible;
  const Iterator rest(source, kAnything, 0);
  // An iterator that failed has no current item either, so the error has to be ruled out before
  // the folder counts as empty.
  if (!rest.GetCurrent() && rest.GetError() == 0) GFileSystem::DeleteFolderNoThrow(source);
}

void GmMutatorUpdater::UpdateFile(const GPathName& file, const GPathName& destination, const GPathName& root,
                                  std::int32_t fileType) {
  const GPathName target = GPathName::GPathNameJoined(destination, file.GetNativeLeaf());
  if (GFileSystem::FileExistsNoThrow(target)) {
    if (GFileSystem::IsSameItem(file, target)) return;
    if (HoldTheSame(file, target, fileType)) {
      GFileSystem::DeleteFile(file);
      return;
    }
    // Keeps the place below the root: for root P and target P/Print/a, the copy goes to Print/a
    // below the dated folder.
    const GPathName backup(GetBackupRoot(root, fileType), GPathName::MakeRelative(target, root));
    GFileSystem::CreateFolder(backup.GetParent());
    // Copied before the move, so that a failure here leaves the user's file where it was.
    GFileSystem::CopyItem(target, GfmFindFreePath(backup), false, true);
  }
  GPathName moved;
  GFileSystem::MoveFile(file, destination, moved, true);
}

const GPathName& GmMutatorUpdater::GetBackupRoot(const GPathName& root, std::int32_t fileType) {
  const GPathName base = GPathName::GPathNameJoined(
      root, fileType == kGmActionListFileType ? "Outdated Action Lists" : "Outdated PDF Profiles");
  // The first call for a base inserts an empty path, which marks a folder not chosen yet.
  // References into a std::map stay valid when others are added, so returning one is fine.
  GPathName& folder = backupRoots_[base.GetNative()];
  if (!folder.IsEmpty()) return folder;
  const std::string today = NameOfToday();
  folder = GPathName::GPathNameJoined(base, today);
  // A folder left by an earlier run is not reused: if 2024-03-05 exists, "2024-03-05 1" is tried
  // next. Without the stored result, the second backup of a run would find the folder of the first
  // and move on to another number.
  for (std::int32_t n = 1; GFileSystem::FolderExistsNoThrow(folder); ++n) {
    folder = GPathName::GPathNameJoined(base, today + " " + std::to_string(n));
  }
  return folder;
}

bool GmMutatorUpdater::HoldTheSame(const GPathName& a, const GPathName& b, std::int32_t fileType) {
  return fileType == kGmProfileFileType ? AreEquivalent<GmProfileFile>(a, b) : AreEquivalent<GmActionListFile>(a, b);
}
