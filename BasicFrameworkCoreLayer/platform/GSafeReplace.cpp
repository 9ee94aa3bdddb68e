#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <random>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GSharedFile.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"

namespace {

bool IsRefusal(int error) { return error == EACCES || error == EPERM || error == EROFS; }

// The mode of a file that the user creates. Asking umask() for it would change it for other threads meanwhile.
mode_t NewFileMode() {
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);) {
    unsigned mask;
    if (std::sscanf(line.c_str(), "Umask: %o", &mask) == 1) return 0666 & ~mask;
  }
  return 0644;
}

// A new name is safe on the disk only with its folder. The file is in place already, so failing helps nobody.
void SyncFolder(const GPathName& folder) {
  const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

}  // namespace

GSafeReplace::GSafeReplace(const GPathName& target, bool replaceLink)
    : target_(replaceLink ? target : PMacFileOps::GetLinkTarget(target)) {
  const bool isLink = replaceLink && PMacFileOps::IsSymbolicLink(target_);
  if (!isLink && stat(target_.c_str(), &old_) == 0) {
    // Asks for the right to write and for the locks of others; what is no plain file can only be written as it is.
    const GExceptionLocation location(target_);
    if (GSharedFile::IsLockedByOtherProcess(target_, true)) throw PUNIXSystemException(EAGAIN);
    inPlace_ = !S_ISREG(old_.st_mode);
  }
  if (!inPlace_) {
    try {
      CreateTemporary(target_.GetParent());
      return;
    } catch (const PUNIXSystemException& refusal) {
      if (!old_.st_mode || !IsRefusal(refusal.GetErrorNumber())) throw;
      inPlace_ = true;
    }
  }
  // A copy that is left behind must outlive this process and its temporary folder.
  const GPathName lasting("/var/tmp");
  CreateTemporary(GFileSystem::FolderExists(lasting) ? lasting : GPathName("/tmp"));
}

GSafeReplace::~GSafeReplace() {
  stream_.reset();
  if (!temporary_.IsEmpty()) unlink(temporary_.c_str());
}

void GSafeReplace::CreateTemporary(const GPathName& folder) {
  std::random_device random;
  for (;;) {
    char suffix[24];
    std::snprintf(suffix, sizeof suffix, ".%08x%08x.tmp", random(), random());
    std::string name(target_.GetNativeLeaf());
    if (name.size() > 200) name.clear();  // the system takes 255 bytes
    const GPathName path(folder, GPathName('.' + name + suffix));
    try {
      auto file = std::make_shared<GSharedFile>(
          path, GSharedFile::kRead | GSharedFile::kWrite | GSharedFile::kCreate | GSharedFile::kExclusive);
      temporary_ = path;
      stream_ = std::make_unique<GFileOutStream>(std::move(file));
      return;
    } catch (const PUNIXSystemException& failure) {
      if (failure.GetErrorNumber() != EEXIST) throw;
    }
  }
}

void GSafeReplace::Commit() {
  stream_->Sync();
  stream_->Close();
  if (!inPlace_) {
    if (old_.st_mode) {
      PMacFileOps::GiveOwnerAndMode(temporary_, old_);
    } else {
      PMacFileOps::SetPermissions(temporary_, static_cast<std::uint16_t>(NewFileMode()));
    }
    if (!GFileFault::Strikes("rename") && rename(temporary_.c_str(), target_.c_str()) == 0) {
      temporary_.Clear();
      SyncFolder(target_.GetParent());
      return;
    }
    // Somebody else's file in a shared folder, or one that is mounted by itself, keeps its place but can be written.
    const int error = errno;
    if (!old_.st_mode || !(IsRefusal(error) || error == EBUSY)) {
      const GExceptionLocation location(target_);
      throw PUNIXSystemException(error);
    }
  }
  WriteInPlace();
}

void GSafeReplace::WriteInPlace() {
  const GSharedFile source(temporary_, GSharedFile::kRead);
  std::vector<char> block(1 << 17);
  GSharedFile file(target_, GSharedFile::kWrite);
  if (S_ISREG(old_.st_mode)) file.Reserve(source.GetLength());

  const GPathName copy = std::exchange(temporary_, GPathName());  // from here on the only one that is surely whole
  try {
    std::int64_t position = 0;
    while (const std::int64_t count = source.ReadAt(position, block.data(), static_cast<std::int64_t>(block.size()))) {
      file.WriteAt(position, block.data(), count);
      position += count;
    }
    if (S_ISREG(old_.st_mode)) file.SetLength(position);
    file.Sync();
    file.Close();
  } catch (const PUNIXSystemException& failure) {
    const GExceptionLocation location(40076, copy, target_);
    throw PUNIXSystemException(failure.GetErrorNumber());
  }
  unlink(copy.c_str());
}
