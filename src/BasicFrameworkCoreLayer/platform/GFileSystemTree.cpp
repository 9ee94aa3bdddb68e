#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <random>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"

// Deleting what a folder holds, and names that are new.

namespace {

constexpr std::int32_t kFiles = GFileSystemIterator::kIterateFiles, kFolders = GFileSystemIterator::kIterateFolders,
                       kAliases = GFileSystemIterator::kIterateAliases,
                       kInvisible = GFileSystemIterator::kIterateInvisible;

bool IsEmptyFolder(const GPathName& folder) { return !GFileSystemIterator(folder, -1, 0).GetCurrent(); }

// The folders on the way down, so that a link among them is not gone into again.
struct OpenFolder {
  const GPathName& path;
  const OpenFolder* outer;
};

bool IsOpen(const GPathName& folder, const OpenFolder* open) {
  for (; open; open = open->outer) {
    if (GFileSystem::IsSameItem(folder, open->path, false)) return true;
  }
  return false;
}

// Deletes an emptied folder; behind a link that was gone into, the link and its folder.
void DeleteEmptied(const GPathName& folder) {
  GPathName target;
  const bool isAlias = GFileSystem::ResolveAlias(folder, target);
  PMacFileOps::DeleteFolderItem(folder);
  if (isAlias) PMacFileOps::DeleteFolderItem(target);
}

// True when nothing is left.
bool DeleteEntries(const GPathName& folder, std::int32_t deleted, std::int32_t entered, const OpenFolder* outer) {
  const OpenFolder self{folder, outer};
  bool emptied = true;
  for (GFileSystemIterator i(folder, -1, 0); i.GetCurrent(); i.Next()) {
    const GPathName& entry = *i.GetCurrent();
    const bool isAlias = GFileSystem::IsAlias(entry), isFolder = GFileSystem::FolderExists(entry);
    const bool isHidden = GFileSystem::IsHidden(entry);
    const std::int32_t kind = isAlias ? kAliases : isFolder ? kFolders : kFiles;
    const bool mayGo = (deleted & kind) && (!isHidden || (deleted & kInvisible));
    if (!isFolder && (mayGo || entry.GetNativeLeaf() == ".DS_Store")) {
      GFileSystem::DeleteFile(entry);
    } else if (isFolder && !(entered & kind) && mayGo && (isAlias || IsEmptyFolder(entry))) {
      PMacFileOps::DeleteFolderItem(entry);
    } else if (isFolder && (entered & kind) && (!isHidden || (entered & kInvisible)) && !IsOpen(entry, &self) &&
               DeleteEntries(entry, deleted, entered, &self) && mayGo) {
      DeleteEmptied(entry);
    } else {
      emptied = false;
    }
  }
  return emptied;
}

template <class Operation>
bool WithoutThrowing(Operation operation) {
  try {
    operation();
    return true;
  } catch (const GException&) {
    return false;
  }
}

// Makes an item in the pattern's folder: a number replaces the "X"s behind the first "_X" of its name, else behind the
// first "X", else five new ones before the extension. `make` answers false for a name that is taken.
template <class Make>
void CreateUnique(const GPathName& pattern, GPathName& result, bool isFile, std::int64_t& next, Make make) {
  GFileSystem::CheckAbsolutePath(pattern);
  const GPathName parent = pattern.GetParent();
  GFileSystem::CreateFolder(parent);

  std::string name(pattern.GetNativeLeaf());
  std::size_t start = name.find("_X");
  start = start == std::string::npos ? name.find('X') : start + 1;
  if (start == std::string::npos) {
    const std::size_t dot = name.rfind('.');
    start = isFile && dot != std::string::npos && dot > 0 ? dot : name.size();
    name.insert(start, "XXXXX");
  }
  const std::size_t length = std::min(name.find_first_not_of('X', start), name.size()) - start;
  std::int64_t range = 1;
  for (std::size_t i = 0; i < std::min<std::size_t>(length, 9); ++i) range *= 10;

  if (next < 0) next = std::random_device()();
  std::int64_t number = next % range;
  for (std::int64_t left = range; left > 0; --left, number = (number + 1) % range) {
    std::string digits = std::to_string(number);
    digits.insert(0, length - digits.size(), '0');
    GPathName candidate(parent, GPathName(std::string(name).replace(start, length, digits)));
    try {
      if (!make(candidate)) continue;
    } catch (const GException& failure) {
      if (failure.GetCode() == GErrorCode::kFileExists) continue;  // an item of the other kind
      break;                                                       // no other name would do better
    }
    next = number + 1;
    result = candidate;
    return;
  }
  result.Clear();
  const GExceptionLocation location(pattern);
  throw GSimpleException(GErrorCode::kNoUniqueName);
}

}  // namespace

bool GFileSystem::DeleteFileNoThrow(const GPathName& path) {
  return WithoutThrowing([&] { DeleteFile(path); });
}

bool GFileSystem::DeleteFolderEntries(const GPathName& folder, std::int32_t deleted, std::int32_t entered) {
  CheckAbsolutePath(folder);
  return DeleteEntries(folder, deleted, entered, nullptr);
}

void GFileSystem::DeleteFolderContents(const GPathName& folder, std::int32_t deleted, std::int32_t entered) {
  DeleteFolderEntries(folder, deleted, entered);
}

bool GFileSystem::DeleteFolderContentsNoThrow(const GPathName& folder, std::int32_t deleted, std::int32_t entered) {
  return WithoutThrowing([&] { DeleteFolderContents(folder, deleted, entered); });
}

bool GFileSystem::DeleteFolder(const GPathName& folder, std::int32_t deleted, std::int32_t entered) {
  if (!FolderExists(folder)) return false;
  if (IsAlias(folder) && !(entered & kAliases)) {
    PMacFileOps::DeleteFolderItem(folder);
  } else if (DeleteEntries(folder, deleted, entered, nullptr)) {
    DeleteEmptied(folder);
  }
  return true;
}

bool GFileSystem::DeleteFolderNoThrow(const GPathName& folder, std::int32_t deleted, std::int32_t entered) {
  return WithoutThrowing([&] { DeleteFolder(folder, deleted, entered); });
}

void GFileSystem::CreateUniqueFilePath(const GPathName& pattern, GPathName& result, const GFileTypeRecord* type,
                                       bool applyExtension) {
  static std::int64_t next = -1;
  CreateUnique(pattern, result, true, next, [&](GPathName& candidate) {
    if (applyExtension && type) candidate.SetExtension(type->GetExtension());
    const int file =
        GFileFault::Strikes("create") ? -1 : open(candidate.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file >= 0) {
      close(file);
      return true;
    }
    if (errno != EEXIST) PMacFileOps::ThrowIfError(errno);
    return false;
  });
}

void GFileSystem::CreateUniqueFolderPath(const GPathName& pattern, GPathName& result) {
  static std::int64_t next = -1;
  CreateUnique(pattern, result, false, next, [](GPathName& candidate) {
    if (mkdir(candidate.c_str(), 0700) == 0) return true;
    if (errno != EEXIST) PMacFileOps::ThrowIfError(errno);
    return false;
  });
}
