/*
 * Opens, locks, reads, writes and closes one file by its descriptor, with positions given by the
 * caller. Open gets a descriptor, locks it and only then truncates, so a file that another process
 * has locked keeps its content. Failed system calls leave their error in errno, and Check turns
 * that into an exception that names the path. Steps that change files ask GFileFault first, so
 * that a test can make them fail.
 */
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <string>
#include <utility>

#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"

namespace {

// Limits one system call to 1 GiB; WriteAt loops for the rest, while ReadAt returns what it got.
constexpr std::int64_t kLargestTransfer = 1 << 30;

// On file systems without locks these errors count as success, so files there open unlocked.
bool IsLockingUnsupported(int error) { return error == ENOTSUP || error == ENOLCK || error == ENOSYS; }

// Start and length stay 0, which means from the first byte to the end, however far the file grows.
struct flock WholeFile(short type) {
  struct flock lock = {};
  lock.l_type = type;
  lock.l_whence = SEEK_SET;
  return lock;
}

// By this link a file without a name can get one.
std::string GetDescriptorPath(int descriptor) { return "/proc/self/fd/" + std::to_string(descriptor); }

// A file of that folder that has no name yet, or -1 where the system can't do that.
int OpenUnnamed(const GPathName& folder, mode_t rights) {
  // Without /proc the file could never get a name through GiveName, so it is given up and Open
  // makes a named one.
  const int opened = open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, rights);
  if (opened < 0 || access(GetDescriptorPath(opened).c_str(), F_OK) == 0) return opened;
  close(opened);
  return -1;
}

}  // namespace

GFileBase::~GFileBase() {
  if (descriptor_ >= 0) close(descriptor_);
  if (temporary_) unlink(path_.c_str());
}

void GFileBase::Check(bool succeeded) const {
  if (succeeded) return;
  // Saved first, because building the location may change errno.
  const int error = errno;
  const GExceptionLocation location(reportedPath_.IsEmpty() ? path_ : reportedPath_);
  throw PUNIXSystemException(error);
}

void GFileBase::Open(std::uint32_t mode) {
  const bool writes = mode & (kWrite | kTruncate);
  // O_NONBLOCK keeps the opening of a pipe from waiting for its other end.
  int flags = O_CLOEXEC | O_NONBLOCK | (!writes ? O_RDONLY : mode & kRead ? O_RDWR : O_WRONLY);
  if (mode & kCreate) {
    flags |= O_CREAT | (mode & kExclusive ? O_EXCL : 0);
    if (!path_.IsRelative()) GFileSystem::CreateFolder(path_.GetParent());
  }
  const mode_t rights = mode & kUsualRights ? 0666 : 0600;
  int opened = -1;
  if (!writes || !GFileFault::Strikes("open")) {
    if (mode & kUnnamed) opened = OpenUnnamed(path_.GetParent(), rights);
    unnamed_ = opened >= 0;
    if (!unnamed_) opened = open(path_.c_str(), flags, rights);
  }
  if (opened < 0 && (mode & kExclusive)) temporary_ = false;  // that file belongs to somebody else
  // Throws before the exchange below, so a failed opening leaves the old descriptor in place.
  Check(opened >= 0);
  // The old descriptor first: closing it would drop the new lock.
  const int old = std::exchange(descriptor_, opened);
  if (old >= 0) close(old);
  try {
    Lock(mode);
    if ((mode & kTruncate) && GetLength() > 0) SetLength(0);
  } catch (...) {
    close(std::exchange(descriptor_, -1));
    if ((mode & kExclusive) && !unnamed_) unlink(path_.c_str());  // made just now
    throw;
  }
  // The content stays reachable through the descriptor after its name is gone.
  if (std::exchange(temporary_, false)) unlink(path_.c_str());
}

void GFileBase::GiveName() {
  if (!unnamed_) return;
  const std::string own = GetDescriptorPath(descriptor_);
  // Following the link in /proc leads to the file itself. linkat never replaces an existing file,
  // so a taken name makes this fail.
  Check(!GFileFault::Strikes("link") && linkat(AT_FDCWD, own.c_str(), AT_FDCWD, path_.c_str(), AT_SYMLINK_FOLLOW) == 0);
  unnamed_ = false;
}

// Picks the lock by what the mode does: kRead | kWrite locks for writing, but with kNoWriteLock
// added it locks for reading and takes the shared flock as well. F_SETLK doesn't wait, so a
// conflict fails at once.
void GFileBase::Lock(std::uint32_t mode) {
  if (mode & (kNoReadLock | kNoWriteLock)) {
    Check(flock(descriptor_, LOCK_SH | LOCK_NB) == 0 || IsLockingUnsupported(errno));
  }
  short type;
  if ((mode & (kWrite | kTruncate)) && !(mode & kNoWriteLock)) {
    type = F_WRLCK;
  } else if ((mode & kRead) && !(mode & kNoReadLock)) {
    type = F_RDLCK;
  } else {
    return;
  }
  struct flock lock = WholeFile(type);
  const bool fails = type == F_WRLCK && GFileFault::Strikes("lock");
  Check(!fails && (fcntl(descriptor_, F_SETLK, &lock) == 0 || IsLockingUnsupported(errno)));
}

void GFileBase::Close() {
  if (descriptor_ < 0) return;
  const bool fails = GFileFault::Strikes("close");
  const int error = errno;
  // The member becomes -1 before the result is known, so the destructor can't close the same
  // number twice.
  const bool closed = close(std::exchange(descriptor_, -1)) == 0 || errno == EINTR;  // closed all the same
  if (fails) errno = error;
  Check(closed && !fails);
}

std::int64_t GFileBase::ReadAt(std::int64_t position, void* out, std::int64_t count) const {
  ssize_t result;
  do {
    result = pread(descriptor_, out, static_cast<std::size_t>(std::min(count, kLargestTransfer)), position);
  } while (result < 0 && errno == EINTR);
  Check(result >= 0);
  return result;
}

void GFileBase::WriteAt(std::int64_t position, const void* data, std::int64_t count) {
  const char* at = static_cast<const char*>(data);
  if (count > 0 && GFileFault::Strikes("write")) {
    // The half write may overwrite the errno that Strikes has set, so it is put back for Check.
    const int error = errno;
    static_cast<void>(!pwrite(descriptor_, at, static_cast<std::size_t>(count / 2), position));
    errno = error;
    Check(false);
  }
  // A call may write less than asked: if 4 of 10 bytes go out, the next round writes 6, 4 bytes
  // further on.
  while (count > 0) {
    const ssize_t written =
        pwrite(descriptor_, at, static_cast<std::size_t>(std::min(count, kLargestTransfer)), position);
    if (written < 0 && errno == EINTR) continue;
    // Writing nothing sets no errno; without an error here, Check would report a stale one.
    if (written == 0) errno = EIO;
    Check(written > 0);
    at += written;
    position += written;
    count -= written;
  }
}

std::int64_t GFileBase::GetLength() const {
  struct stat status;
  if ((descriptor_ < 0 ? stat(path_.c_str(), &status) : fstat(descriptor_, &status)) == 0) return status.st_size;
  Check(descriptor_ < 0 && errno == ENOENT);
  return -1;
}

void GFileBase::SetLength(std::int64_t length) {
  Check(!GFileFault::Strikes("truncate") && ftruncate(descriptor_, length) == 0);
}

void GFileBase::Reserve(std::int64_t length) {
  if (length == 0) return;
  const std::int64_t old = GetLength();
  // Not posix_fallocate: where the file system can't do it, that reads and writes all the file.
  if (!GFileFault::Strikes("allocate") && fallocate(descriptor_, 0, 0, length) == 0) return;
  int error = errno;
  // The file system can't reserve, so the free space is compared with the growth: from 100 to 300
  // bytes needs 200. If the space is unknown or sufficient, this returns without reserving or
  // growing anything.
  if (error == EOPNOTSUPP || error == ENOSYS || error == EINVAL) {
    struct statvfs volume;
    const bool isKnown = fstatvfs(descriptor_, &volume) == 0 && volume.f_blocks > 0;
    if (!isKnown || volume.f_bavail * volume.f_frsize >= static_cast<std::uint64_t>(std::max(length - old, 0L))) return;
    error = ENOSPC;
  }
  // A failed fallocate may have lengthened the file already. The error is set afterwards, since
  // ftruncate can change errno.
  static_cast<void>(!ftruncate(descriptor_, old));
  errno = error;
  Check(false);
}

void GFileBase::Sync() {
  // Pipes and some network disks have nothing to wait for.
  Check(!GFileFault::Strikes("sync") && (fsync(descriptor_) == 0 || errno == EINVAL || errno == EROFS));
}

// Asks with F_GETLK, which takes no lock and doesn't report those of this process. A write request
// meets any lock, a read request only write locks. Closing the descriptor at the end drops the
// locks that this process itself has on the file.
bool GFileBase::IsLockedByOtherProcess(const GPathName& path, bool forReading) {
  GFileBase file(path);
  file.descriptor_ = open(path.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC);
  file.Check(file.descriptor_ >= 0);
  struct flock lock = WholeFile(forReading ? F_RDLCK : F_WRLCK);
  if (fcntl(file.descriptor_, F_GETLK, &lock) == 0) return lock.l_type != F_UNLCK;
  file.Check(IsLockingUnsupported(errno));
  return false;
}
