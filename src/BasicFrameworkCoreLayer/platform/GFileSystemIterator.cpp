/*
 * Walks a folder tree depth first, sorted within each folder. The constructor enters the folder
 * and goes to the first hit; after that Next takes names from the innermost of levels_, and Visit
 * decides by two masks whether to enter an item and whether to stop at it. A folder is thus
 * returned before its contents. Each listing is read whole on entering, so the caller may delete
 * entries on the way. System errors are kept in error_ and do not end the walk.
 */
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"

namespace {

char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

// Case is ignored for ASCII letters only. Names that differ in nothing else, like "A" and "a", are
// ordered by their bytes so that the order is definite; a name that begins another comes first.
bool ComesBefore(const std::string& a, const std::string& b) {
  const auto [atA, atB] =
      std::mismatch(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
  if (atA == a.end() && atB == b.end()) return a < b;
  if (atA == a.end() || atB == b.end()) return atA == a.end();
  return static_cast<std::uint8_t>(Lower(*atA)) < static_cast<std::uint8_t>(Lower(*atB));
}

}  // namespace

const GFileSystemIterator GFileSystemIterator::End;

GFileSystemIterator::GFileSystemIterator(const GPathName& folder, std::int32_t returned, std::int32_t entered)
    : returned_(returned), entered_(entered) {
  GFileSystem::CheckAbsolutePath(folder);
  struct stat status;
  // A missing folder gives an empty walk without an error.
  if (!FindStatus(folder, status) || !S_ISDIR(status.st_mode)) return;
  Enter(PMacFileOps::GetLinkTarget(folder));
  Next();
}

bool GFileSystemIterator::FindStatus(const GPathName& path, struct stat& status) {
  if (stat(path.c_str(), &status) == 0) return true;
  if (errno != ENOENT && errno != ENOTDIR && errno != ELOOP) error_ = errno;
  return false;
}

void GFileSystemIterator::Enter(const GPathName& folder) {
  struct stat status;
  if (!FindStatus(folder, status)) return;
  // levels_ holds the folders from the outermost to the current one. Meeting one of them again
  // means a loop by way of links, so it is not entered.
  for (const Level& level : levels_) {
    if (level.device == status.st_dev && level.node == status.st_ino) return;
  }
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(folder.c_str()), closedir);
  if (!listing) {
    error_ = errno;
    return;
  }
  Level level{folder, status.st_dev, status.st_ino, {}};
  for (;;) {
    // readdir gives null both at the end and on an error; only an errno cleared before each call
    // tells them apart.
    errno = 0;
    const dirent* entry = readdir(listing.get());
    if (!entry) break;
    const std::string_view name = entry->d_name;
    if (name == "." || name == "..") continue;
    unsigned char type = entry->d_type;
    // Some file systems do not tell the type in the listing. An entry that has vanished by now is
    // skipped.
    if (type == DT_UNKNOWN) {
      if (lstat(GPathName(folder, GPathName(name)).c_str(), &status) != 0) continue;
      type = IFTODT(status.st_mode);
    }
    level.entries.push_back({std::string(name), type == DT_DIR, type == DT_LNK});
  }
  if (errno != 0) {
    error_ = errno;
    return;
  }
  std::sort(level.entries.begin(), level.entries.end(),
            [](const Entry& a, const Entry& b) { return ComesBefore(a.name, b.name); });
  levels_.push_back(std::move(level));
}

bool GFileSystemIterator::Visit(const GPathName& path, bool isFolder, bool isAlias) {
  const std::int32_t kind = isAlias ? kIterateAliases : isFolder ? kIterateFolders : kIterateFiles;
  const std::int32_t wanted = kind | (GFileSystem::IsHidden(path) ? kIterateInvisible : 0);
  // All bits must be in the mask: a hidden folder needs kIterateFolders and kIterateInvisible
  // together.
  if ((entered_ & wanted) == wanted) {
    if (isAlias) {
      // Kept for the following round of Next, so the link itself comes before what it leads to.
      link_ = path;
    } else if (isFolder) {
      Enter(path);
    }
  }
  if ((returned_ & wanted) != wanted) return false;
  current_ = path;
  return true;
}

void GFileSystemIterator::Next() {
  current_.Clear();
  for (;;) {
    if (!link_.IsEmpty()) {
      // Emptied at once so that a target is tried only once. It is visited as a plain file or
      // folder, and a dangling link is passed over.
      const GPathName target = PMacFileOps::GetLinkTarget(std::exchange(link_, GPathName()));
      struct stat status;
      if (FindStatus(target, status) && Visit(target, S_ISDIR(status.st_mode), false)) return;
    } else if (levels_.empty()) {
      return;
    } else if (Level& level = levels_.back(); level.next == level.entries.size()) {
      levels_.pop_back();
    } else {
      // The position moves on before Visit, because `level` may no longer be valid after it.
      const Entry& entry = level.entries[level.next++];
      // Entering a folder moves the levels, so the path is made first.
      if (Visit(GPathName(level.folder, GPathName(entry.name)), entry.isFolder, entry.isAlias)) return;
    }
  }
}
