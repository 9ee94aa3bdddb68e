#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <random>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"

namespace {

bool IsRefusal(int error) { return error == EACCES || error == EPERM || error == EROFS; }

// A new name is safe on the disk only with its folder. The file is in place already, so failing helps nobody.
void SyncFolder(const GPathName& folder) {
  const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

}  // namespace

GSafeReplace::GSafeReplace(const GPathName& target, bool replaceItem)
    : target_(replaceItem ? target : PMacFileOps::GetLinkTarget(target)) {
  GFileSystem::CheckAbsolutePath(target);
  if (!replaceItem || !PMacFileOps::IsSymbolicLink(target_)) {
    const GExceptionLocation location(target_);
    if (stat(target_.c_str(), &old_) == 0) {
      // Asks for the right to write and for the locks of others; what is no plain file can only be written as it is.
      if (!replaceItem && GFileBase::IsLockedByOtherProcess(target_, true)) throw PUNIXSystemException(EAGAIN);
      inPlace_ = !S_ISREG(old_.st_mode) || PMacFileOps::IsSymbolicLink(target_);  // still a link: a file without a name
    } else if (errno != ENOENT) {
      throw PUNIXSystemException(errno);
    }
  }
  if (!inPlace_) {
    for (GPathName folder = target_.GetParent();
         !folder.IsEmpty() && access(folder.c_str(), F_OK) != 0 && errno == ENOENT; folder = folder.GetParent()) {
      newFolders_.push_back(folder);
    }
    try {
      CreateTemporary(target_.GetParent(), false);
      return;
    } catch (const PUNIXSystemException& refusal) {
      if (!old_.st_mode || !IsRefusal(refusal.GetErrorNumber())) throw;
      inPlace_ = true;
    }
  }
  // A copy that is left behind must outlive this process and its temporary folder.
  const GPathName lasting("/var/tmp");
  CreateTemporary(GFileSystem::FolderExists(lasting) ? lasting : GPathName("/tmp"), true);
}

GSafeReplace::~GSafeReplace() {
  stream_.reset();
  if (!temporary_.IsEmpty()) unlink(temporary_.c_str());
  for (const GPathName& folder : newFolders_) rmdir(folder.c_str());  // which takes only empty ones
}

void GSafeReplace::CreateTemporary(const GPathName& folder, bool named) {
  std::uint32_t mode = GFileBase::kRead | GFileBase::kWrite | GFileBase::kCreate | GFileBase::kExclusive;
  // What replaces an old file stays private until it gets that one's rights.
  if (!old_.st_mode) mode |= GFileBase::kUsualRights;
  if (!named) mode |= GFileBase::kUnnamed;
  std::random_device random;
  for (;;) {
    char suffix[24];
    std::snprintf(suffix, sizeof suffix, ".%08x%08x.tmp", random(), random());
    std::string name(target_.GetNativeLeaf());
    if (name.size() > 100) name.clear();  // the system takes 255 bytes, in an encrypted folder 143
    const GPathName path(folder, GPathName('.' + name + suffix));
    try {
      auto file = std::make_shared<GFileBase>(path);
      if (!inPlace_) file->ReportAs(target_);  // else the trouble lies with another folder
      file->Open(mode);
      if (file->HasName()) temporary_ = path;
      stream_ = std::make_unique<GFileOutStream>(std::move(file));
      return;
    } catch (const PUNIXSystemException& failure) {
      if (failure.GetErrorNumber() != EEXIST) throw;
    }
  }
}

void GSafeReplace::Commit(bool waitsForDisk) {
  if (waitsForDisk) stream_->Sync();
  stream_->GetFile()->GiveName();
  temporary_ = stream_->GetFile()->GetPathName();
  stream_->Close();
  if (!inPlace_ && old_.st_mode) {
    PMacFileOps::CopyAttributes(target_, temporary_);
    inPlace_ = !PMacFileOps::GiveOwnerAndMode(temporary_, old_);  // only the old file can have these rights
  }
  if (!inPlace_) {
    if (!GFileFault::Strikes("rename") && rename(temporary_.c_str(), target_.c_str()) == 0) {
      temporary_.Clear();
      if (waitsForDisk) SyncFolder(target_.GetParent());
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
  const GFileBase source(temporary_, GFileBase::kRead);
  std::vector<char> block(1 << 17);
  GFileBase file(target_, GFileBase::kWrite);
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
