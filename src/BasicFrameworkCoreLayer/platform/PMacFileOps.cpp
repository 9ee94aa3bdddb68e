/*
 * Wraps system calls for links, permissions and extended attributes. Where a failure matters,
 * errno goes through ThrowIfError and becomes an exception; the questions about links answer false
 * or empty instead. GetRealPath is the base both for resolving links and for testing whether a
 * path lies inside a folder. CopyPermissions takes the attributes first, then owner and mode, and
 * a refused owner or group narrows the rights rather than ending the copy.
 */
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"

#include <sys/xattr.h>
#include <unistd.h>

#include <linux/limits.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"

namespace {

constexpr int kLongestLinkChain = 40;
constexpr std::int32_t kCopyingPermissions = 40077, kCreatingAlias = 40078;

}  // namespace

// Takes an errno value, not the result of a call, so callers turn success into 0 first. Errors
// without a case here carry the system's text.
void PMacFileOps::ThrowIfError(int error) {
  switch (error) {
    case 0:
      return;
    case ENOSPC:
    case EDQUOT:
      throw GSimpleException(GErrorCode::kDiskFull);
    case EIO:
      throw GSimpleException(40003);
    case EMFILE:
      throw GSimpleException(40009);
    case ENOENT:
      throw GSimpleException(GErrorCode::kFileNotFound);
    case EROFS:
      throw GSimpleException(40013);
    case ENOTEMPTY:
    case EBUSY:
      throw GSimpleException(40014);
    case EEXIST:
      throw GSimpleException(GErrorCode::kFileExists);
    case EISDIR:
      throw GSimpleException(GErrorCode::kIsFolder);
    case EXDEV:
      throw GSimpleException(40033);
    case ENOTDIR:
      throw GSimpleException(GErrorCode::kNotFolder);
    case ENAMETOOLONG:
      throw GSimpleException(40046);
    case EACCES:
    case EPERM:
      throw GSimpleException(GErrorCode::kNoAccess);
    default:
      throw GCustomException(GException::kGeneral, PUNIXSystemException::ErrorText(error));
  }
}

void PMacFileOps::ThrowIfError(int error, const GPathName& path) {
  if (error == 0) return;
  const GExceptionLocation location(path);
  ThrowIfError(error);
}

struct stat PMacFileOps::GetStatus(const GPathName& path) {
  struct stat status;
  ThrowIfError(stat(path.c_str(), &status) == 0 ? 0 : errno, path);
  return status;
}

bool PMacFileOps::IsSymbolicLink(const GPathName& path) {
  struct stat status;
  return lstat(path.c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

GPathName PMacFileOps::GetLinkTarget(const GPathName& path) {
  if (!IsSymbolicLink(path)) return path;
  // The system knows best: a link may lead over other links and up again.
  GPathName result = GetRealPath(path);
  if (!result.IsEmpty()) return result;
  // An open file that has no name any more, or never had one: the text of its link under /proc is no path.
  struct stat status;
  if (stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode)) return path;
  result = path;
  // Reached when the target is missing or links form a circle, which the limit ends. A link /a/l
  // with the text ../x/gone leads to the real path of /a joined with ../x/gone.
  for (int i = 0; i < kLongestLinkChain && IsSymbolicLink(result); ++i) {
    const GPathName target(ReadSymbolicLink(result));
    // ".." in a link counts from where its folder really is.
    result = target.IsRelative() ? GPathName(GetRealPath(result.GetParent()), target) : target;
  }
  return result;
}

std::string PMacFileOps::ReadSymbolicLink(const GPathName& path) {
  std::string text(512, '\0');
  for (;;) {
    // readlink cuts a long text without telling, so a full buffer may hold only a part: a text of
    // exactly 512 bytes is read again with 1024.
    const ssize_t length = readlink(path.c_str(), text.data(), text.size());
    if (length < 0) return std::string();
    if (static_cast<std::size_t>(length) < text.size()) {
      text.resize(static_cast<std::size_t>(length));
      return text;
    }
    text.resize(2 * text.size());
  }
}

void PMacFileOps::CreateSymbolicLink(const GPathName& link, std::string_view text) {
  const GPathName target(text);
  const GExceptionLocation location(kCreatingAlias, link, target);
  // The link gets the text as given; the copy supplies the ending null that a string_view may
  // lack.
  ThrowIfError(symlink(std::string(text).c_str(), link.c_str()) == 0 ? 0 : errno);
}

GPathName PMacFileOps::GetRealPath(const GPathName& path) {
  const std::unique_ptr<char, decltype(&std::free)> text(realpath(path.c_str(), nullptr), &std::free);
  // So ends what the system tells of an open file that has lost its name. Another file may really be called that.
  struct stat open, named;
  if (text && std::string_view(text.get()).ends_with(" (deleted)") && stat(path.c_str(), &open) == 0 &&
      stat(text.get(), &named) == 0 && (open.st_ino != named.st_ino || open.st_dev != named.st_dev)) {
    return GPathName();
  }
  return GPathName(text.get());
}

bool PMacFileOps::IsInside(const GPathName& path, const GPathName& folder) {
  const GPathName outer = GetRealPath(folder);
  // Climbs to the nearest ancestor that exists: for /a/b/new with only /a/b there, the real path
  // of /a/b decides. A path that is its own parent ends the loop.
  for (GPathName inner = path;; inner = inner.GetParent()) {
    const GPathName found = GetRealPath(inner);
    if (!found.IsEmpty()) return found.IsWithin(outer);
    if (inner == inner.GetParent()) return false;
  }
}

std::uint16_t PMacFileOps::GetPermissions(const GPathName& path) {
  return static_cast<std::uint16_t>(GetStatus(path).st_mode & 07777);
}

// The set-ID and sticky bits stay as they are: old 04755 with mode 0640 gives 04640.
void PMacFileOps::SetPermissions(const GPathName& path, std::uint16_t mode) {
  const mode_t old = GetPermissions(path), changed = (old & 07000) | (mode & 0777);
  if (changed != old) ThrowIfError(chmod(path.c_str(), changed) == 0 ? 0 : errno, path);
}

void PMacFileOps::CopyPermissions(const GPathName& source, const GPathName& target) {
  const GExceptionLocation location(kCopyingPermissions, source, target);
  // Setting an access list also changes mode bits, so the mode has to come after the attributes.
  CopyAttributes(source, target);
  GiveOwnerAndMode(target, GetStatus(source));
}

void PMacFileOps::CopyAttributes(const GPathName& source, const GPathName& target) {
  removexattr(target.c_str(), "system.posix_acl_access");  // the folder may have given it one
  std::vector<char> names(XATTR_LIST_MAX), value(XATTR_SIZE_MAX);
  const ssize_t length = listxattr(source.c_str(), names.data(), names.size());
  // The list is a run of null-terminated names: user.a and user.bc take 7 and 8 bytes and start at
  // 0 and 7. An attribute that the target refuses is passed over.
  for (const char* name = names.data(); name < names.data() + length; name += std::strlen(name) + 1) {
    const ssize_t size = getxattr(source.c_str(), name, value.data(), value.size());
    if (size >= 0) setxattr(target.c_str(), name, value.data(), static_cast<std::size_t>(size), 0);
  }
}

bool PMacFileOps::GiveMode(const GPathName& path, mode_t mode) {
  // Compared first, so that a file system that refuses chmod still gives true when the mode
  // already fits.
  if (GetPermissions(path) == mode) return true;
  const int error = GFileFault::Strikes("chmod") || chmod(path.c_str(), mode) != 0 ? errno : 0;
  if (error == EPERM || error == EACCES || error == ENOTSUP || error == ENOSYS) return false;
  ThrowIfError(error, path);
  return true;
}

bool PMacFileOps::GiveOwnerAndMode(const GPathName& path, const struct stat& status) {
  const struct stat old = GetStatus(path);
  mode_t mode = status.st_mode & 07777;
  if ((old.st_uid != status.st_uid || old.st_gid != status.st_gid) &&
      chown(path.c_str(), status.st_uid, status.st_gid) != 0) {
    // The set-user-ID and set-group-ID bits are dropped, since they would now lend the rights of
    // another owner or group than the source's.
    mode &= 01777;
    // The -1 leaves the owner alone, so the group is tried by itself. If that fails too, group
    // bits survive only where others have them: 0754 becomes 0744 and 0750 becomes 0700.
    if (old.st_gid != status.st_gid && chown(path.c_str(), static_cast<uid_t>(-1), status.st_gid) != 0) {
      mode &= ~static_cast<mode_t>(0070) | (mode & 0007) << 3;  // another group gets no more than everybody
    }
  }
  // The mode follows chown, which may clear the set-ID bits.
  return GiveMode(path, mode);
}
