/*
 * Answers questions about single items and changes their rights and dates. Queries about an item's
 * status go through FindStatus, which treats absence as an answer, or through GetStatus, which
 * hands the matter to PMacFileOps; both refuse a relative path first. Nothing is kept between
 * calls, so an answer holds for the moment of the call only.
 */
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"

#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"

namespace {

// False when nothing is there.
bool FindStatus(const GPathName& path, struct stat& status) {
  GFileSystem::CheckAbsolutePath(path);
  if (stat(path.c_str(), &status) == 0) return true;
  // A missing name, a file used as a folder within the path and a loop of links all count as
  // nothing there. Other errors, such as a folder that may not be searched, are reported.
  if (errno != ENOENT && errno != ENOTDIR && errno != ELOOP) PMacFileOps::ThrowIfError(errno, path);
  return false;
}

struct stat GetStatus(const GPathName& path) {
  GFileSystem::CheckAbsolutePath(path);
  return PMacFileOps::GetStatus(path);
}

// The class whose rights this process has on the item.
std::int32_t ResolveAccessClass(const struct stat& status) {
  // The first class that matches decides, as in the system's own check: an owner is judged by the
  // owner's bits even where the group or others have more rights.
  if (geteuid() == status.st_uid) return kAccessOwner;
  if (getegid() == status.st_gid) return kAccessGroup;
  // With size 0 getgroups only counts. The max turns a failure, -1, into an empty list instead of
  // a huge size.
  std::vector<gid_t> groups(static_cast<std::size_t>(std::max(getgroups(0, nullptr), 0)));
  const int count = getgroups(static_cast<int>(groups.size()), groups.data());
  for (int i = 0; i < count; ++i) {
    if (groups[static_cast<std::size_t>(i)] == status.st_gid) return kAccessGroup;
  }
  return kAccessOthers;
}

}  // namespace

void GFileSystem::CheckAbsolutePath(const GPathName& path) {
  if (path.IsRelative()) throw GSimpleException(GErrorCode::kInvalidPath);
}

bool GFileSystem::FileExists(const GPathName& path) {
  struct stat status;
  // stat follows links, so a link that leads nowhere has no status; it still counts as a file
  // because it takes up the name. Anything else that is not a folder, a device for example, is a
  // file here too.
  return FindStatus(path, status) ? !S_ISDIR(status.st_mode) : PMacFileOps::IsSymbolicLink(path);
}

bool GFileSystem::FolderExists(const GPathName& path) {
  struct stat status;
  return FindStatus(path, status) && S_ISDIR(status.st_mode);
}

bool GFileSystem::FileExistsNoThrow(const GPathName& path) {
  if (path.IsRelative()) return false;  // often an empty one, and exceptions are slow
  try {
    return FileExists(path);
  } catch (const GException&) {
    return false;
  }
}

bool GFileSystem::FolderExistsNoThrow(const GPathName& path) {
  if (path.IsRelative()) return false;
  try {
    return FolderExists(path);
  } catch (const GException&) {
    return false;
  }
}

bool GFileSystem::IsSameItem(const GPathName& a, const GPathName& b, bool asItIs) {
  struct stat first, second;
  // lstat looks at a link itself, stat at what it leads to. When either path cannot be read the
  // answer is false, even for two equal paths.
  const auto read = asItIs ? lstat : stat;
  return read(a.c_str(), &first) == 0 && read(b.c_str(), &second) == 0 && first.st_dev == second.st_dev &&
         first.st_ino == second.st_ino;
}

bool GFileSystem::IsAlias(const GPathName& path) {
  CheckAbsolutePath(path);
  return PMacFileOps::IsSymbolicLink(path);
}

bool GFileSystem::ResolveAlias(const GPathName& path, GPathName& target) {
  GetStatus(path);
  const bool isAlias = PMacFileOps::IsSymbolicLink(path);
  target = isAlias ? PMacFileOps::GetLinkTarget(path) : path;
  return isAlias;
}

const GFileTypeRecord* GFileSystem::GetFileType(const GPathName& path) {
  CheckAbsolutePath(path);
  return GFileTypeRegistry::GetFileTypeByExtension(path.GetExtension());
}

bool GFileSystem::IsHidden(const GPathName& path) {
  CheckAbsolutePath(path);
  return path.GetNativeLeaf().starts_with('.');
}

void GFileSystem::SetHidden(const GPathName& path, bool) { GetStatus(path); }
void GFileSystem::SetLocked(const GPathName& path, bool) { GetStatus(path); }

GWriteProtection GFileSystem::GetWriteProtection(const GPathName& path) {
  CheckAbsolutePath(path);
  struct statvfs volume;
  // errno means something only after a failure, so success passes 0.
  PMacFileOps::ThrowIfError(statvfs(path.c_str(), &volume) == 0 ? 0 : errno, path);
  return volume.f_flag & ST_RDONLY ? kWriteProtectionSoftware : kWriteProtectionNone;
}

// Looks at the owner's bit alone; whether this process may write is what GetAccess tells for
// kAccessCurrentUser.
bool GFileSystem::IsWritable(const GPathName& path) { return GetStatus(path).st_mode & S_IWUSR; }

void GFileSystem::SetWritable(const GPathName& path, bool writable) {
  const mode_t mode = GetStatus(path).st_mode;
  // The bits of group and others stay: 0444 becomes 0644, and 0664 becomes 0464.
  PMacFileOps::SetPermissions(path, static_cast<std::uint16_t>(writable ? mode | S_IWUSR : mode & ~S_IWUSR));
}

void GFileSystem::GetAccess(const GPathName& path, std::int32_t accessClass, bool* read, bool* write, bool* execute) {
  const struct stat status = GetStatus(path);
  if (accessClass == kAccessCurrentUser) accessClass = ResolveAccessClass(status);
  // Brings the bits of the class down to the lowest three: for 0750 the group gives 075, whose
  // last digit 5 means read and execute. A value that is no single class gives no rights.
  const mode_t bits = accessClass == kAccessOwner    ? status.st_mode >> 6
                      : accessClass == kAccessGroup  ? status.st_mode >> 3
                      : accessClass == kAccessOthers ? status.st_mode
                                                     : 0;
  // Pointers may be null for rights that are not asked for.
  if (read) *read = bits & 4;
  if (write) *write = bits & 2;
  if (execute) *execute = bits & 1;
}

void GFileSystem::SetAccess(const GPathName& path, std::int32_t accessClasses, bool read, bool write, bool execute) {
  const struct stat status = GetStatus(path);
  if (accessClasses & kAccessCurrentUser) accessClasses = ResolveAccessClass(status);
  // The mask picks the classes to change, and the bits repeat the wanted rights for all three.
  // With 0644, group and others, read and write, the mask is 0077 and the bits are 0666, so 0600 |
  // 0066 gives 0666.
  const mode_t mask = (accessClasses & kAccessOwner ? 0700 : 0) | (accessClasses & kAccessGroup ? 0070 : 0) |
                      (accessClasses & kAccessOthers ? 0007 : 0);
  const mode_t bits = (read ? 0444 : 0) | (write ? 0222 : 0) | (execute ? 0111 : 0);
  PMacFileOps::SetPermissions(path, static_cast<std::uint16_t>((status.st_mode & ~mask) | (bits & mask)));
}

bool GFileSystem::IsBusy(const GPathName& path) {
  if (GetWriteProtection(path) != kWriteProtectionNone) return true;
  return GFileBase::IsLockedByOtherProcess(path);
}

void GFileSystem::GetCreationDate(const GPathName& path, GDateTime& date) {
  CheckAbsolutePath(path);
  struct statx status;
  // Not every file system records when a file was made. stx_mask tells whether that time came
  // back; if not, the modification time from the same call stands in.
  const int result = statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &status);
  PMacFileOps::ThrowIfError(result == 0 ? 0 : errno, path);
  date.SetFromTime(status.stx_mask & STATX_BTIME ? status.stx_btime.tv_sec : status.stx_mtime.tv_sec);
}

void GFileSystem::GetModificationDate(const GPathName& path, GDateTime& date) {
  date.SetFromTime(GetStatus(path).st_mtim.tv_sec);
}

void GFileSystem::SetModificationDate(const GPathName& path, const GDateTime& date) {
  CheckAbsolutePath(path);
  // UTIME_OMIT leaves the access time as it was. The date is set in whole seconds.
  const struct timespec times[2] = {{0, UTIME_OMIT}, {date.ToTime(), 0}};
  PMacFileOps::ThrowIfError(utimensat(AT_FDCWD, path.c_str(), times, 0) == 0 ? 0 : errno, path);
}
