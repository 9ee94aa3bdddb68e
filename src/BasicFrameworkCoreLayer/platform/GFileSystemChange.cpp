/*
 * Tries the system call first and looks into the cause when it fails, so errno has to be read
 * before anything else can change it. Move prefers a rename and falls back to MoveAcross, which
 * copies and then deletes, when the target is on another file system. SetAside keeps an item that
 * is in the way until its successor stands, while GSafeReplace serves for the contents of files.
 * Folders are copied by CopyTree, which calls itself for each folder within and leaves files to
 * CopyFile.
 */
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

// Creating, renaming, deleting, moving and copying.

namespace {

constexpr std::int32_t kMoving = 40075, kCopying = 40076;

// lstat does not follow links, so one that leads nowhere is there as well: it takes up the name.
bool IsThere(const GPathName& path) {
  struct stat status;
  return lstat(path.c_str(), &status) == 0;
}

// Makes an item, with its parent folders when they are missing; false when there is one of this kind.
template <class Make>
bool Create(const GPathName& path, Make make, bool (*isKind)(const GPathName&)) {
  GFileSystem::CheckAbsolutePath(path);
  const GExceptionLocation location(path);
  // Making comes before any test, so of several processes only one gets true. `make` must leave
  // errno as the failed call set it.
  if (make()) return true;
  int error = errno;
  // A second try is worth it only when the parent is missing; a parent that is a dangling link has
  // the same error but is there. CreateFolder comes back to this function, so for /a/b/c with only
  // /a present, b is made before c.
  if (error == ENOENT && !IsThere(path.GetParent())) {
    GFileSystem::CreateFolder(path.GetParent());
    if (make()) return true;
    error = errno;
  }
  // An item of the other kind under this name is an error, not a false.
  if (error == EEXIST && isKind(path)) return false;
  PMacFileOps::ThrowIfError(error);
  return false;
}

// Renames without replacing what has the name; the system's error or 0.
int Rename(const GPathName& from, const GPathName& to) {
  if (GFileFault::Strikes("rename")) return errno;
  if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return 0;
  // These two say that the flag is not supported. EINVAL also comes for a folder that shall go
  // into itself; the plain rename below then reports it again.
  if (errno != EINVAL && errno != ENOSYS) return errno;
  if (IsThere(to)) return EEXIST;  // a file system that cannot do it in one step
  return rename(from.c_str(), to.c_str()) == 0 ? 0 : errno;
}

GPathName WithType(GPathName path, const GFileTypeRecord* type, bool applyExtension) {
  if (applyExtension && type) path.SetExtension(type->GetExtension());
  return path;
}

void RenameItem(GPathName& path, const GString& name, const GFileTypeRecord* type, bool applyExtension,
                bool (*isKind)(const GPathName&)) {
  GFileSystem::CheckAbsolutePath(path);
  GPathName renamed = path;
  renamed.SetLeafName(name);
  // A name with a separator in it would move the item to another folder, so the parent has to stay
  // the same. This judges the bare name, before an extension is added, but is reported only after
  // a missing item.
  const bool isName = renamed.GetParent() == path.GetParent() && !renamed.GetNativeLeaf().empty();
  renamed = WithType(renamed, type, applyExtension);
  const GExceptionLocation location(kMoving, path, renamed);
  if (!isKind(path)) throw GSimpleException(GErrorCode::kFileNotFound);
  if (!isName) throw GSimpleException(40004);
  if (renamed == path) return;
  PMacFileOps::ThrowIfError(Rename(path, renamed));
  // Changed only after success, so that a caller who catches the exception still holds the valid
  // path.
  path = renamed;
}

bool Delete(const GPathName& path, int (*remove)(const char*)) {
  using Clock = std::chrono::steady_clock;
  struct stat status = {};
  // If this fails the size stays 0, which gives the shortest patience.
  lstat(path.c_str(), &status);
  // A file server may refuse while somebody looks at the file; at a large one they look longer.
  const std::chrono::duration<double> patience(std::clamp(static_cast<double>(status.st_size) * 5e-7, 1.0, 30.0));
  // Patience is half a second per million bytes, held between 1 and 30 seconds: 10,000,000 bytes
  // give 5 seconds, 100,000,000 would give 50 and get 30. Only EBUSY is waited for; an item that
  // is gone already gives false.
  for (const auto start = Clock::now(); remove(path.c_str()) != 0;) {
    if (errno == ENOENT || errno == ENOTDIR) return false;
    if (errno != EBUSY || Clock::now() - start > patience) PMacFileOps::ThrowIfError(errno);
    SleepMilliseconds(50);
  }
  return true;
}

// What stands in the way of a new item, moved aside until that item is there. Without Drop it comes back.
class SetAside {
 public:
  // An empty path, as Move passes for a replacement in one step, is never there; then the
  // destructor and Drop have nothing to do.
  explicit SetAside(const GPathName& path) : path_(path) {
    if (!IsThere(path)) return;
    // The temporary folder lies beside the item, so that a rename is enough to get there and back.
    // mkdtemp writes the final name into the string.
    std::string folder = GPathName(path.GetParent(), GPathName(".replaced.XXXXXX")).GetNative();
    if (!mkdtemp(folder.data())) PMacFileOps::ThrowIfError(errno);
    folder_.SetPath(folder);
    aside_ = GPathName(folder_, GPathName(path.GetNativeLeaf()));
    // A constructor that throws gets no destructor call, so the folder, still empty, is removed
    // here.
    if (const int error = Rename(path, aside_)) {
      rmdir(folder_.c_str());
      PMacFileOps::ThrowIfError(error);
    }
  }
  SetAside(const SetAside&) = delete;
  SetAside& operator=(const SetAside&) = delete;
  // Without Drop the old item returns, for example while an exception passes. Errors are ignored,
  // as a destructor must not throw. If the way back is blocked, rmdir fails on the folder that is
  // not empty, and the old item is kept there.
  ~SetAside() {
    if (aside_.IsEmpty()) return;
    rename(aside_.c_str(), path_.c_str());
    rmdir(folder_.c_str());
  }
  void Drop() {
    // Cleared first: should DeleteFolder throw, the destructor must not put the old item over the
    // new one.
    aside_.Clear();
    if (!folder_.IsEmpty()) GFileSystem::DeleteFolder(folder_);
  }

 private:
  GPathName path_, folder_, aside_;
};

// A symbolic link cannot be made over an existing name, so the place is emptied first. If making
// the link throws, `old` brings the former item back.
void ReplaceByLink(const GPathName& target, const std::string& text) {
  SetAside old(target);
  PMacFileOps::CreateSymbolicLink(target, text);
  old.Drop();
}

// Copies the bytes over what is there, which stays whole until the copy is complete.
void CopyContents(const GPathName& source, const GPathName& target) {
  const GExceptionLocation location(kCopying, source, target);
  GFileInStream in(source);
  GSafeReplace save(target, true);
  GInStreamCopyToOutStream(in, save.GetStream());
  save.Commit();
}

// The same to a new file, which only the owner can read so far.
void CopyToNewFile(const GPathName& source, const GPathName& target) {
  const GExceptionLocation location(kCopying, source, target);
  GFileInStream in(source);
  GFileOutStream out(
      std::make_shared<GFileBase>(target, GFileBase::kWrite | GFileBase::kCreate | GFileBase::kExclusive));
  // Creation lies before the try, so when the name is taken the unlink does not hit the file that
  // has it. Close is inside because the last bytes may fail to be written only then.
  try {
    GInStreamCopyToOutStream(in, out);
    out.Close();
  } catch (...) {
    unlink(target.c_str());
    throw;
  }
}

void CopyModificationDate(const GPathName& source, const GPathName& target) {
  const struct timespec times[2] = {{0, UTIME_OMIT}, PMacFileOps::GetStatus(source).st_mtim};
  // The result is not looked at, since a copy with another date is still a good copy.
  utimensat(AT_FDCWD, target.c_str(), times, 0);
}

// The folders that a copy is going through, so that a link to one of them does not lead round for ever.
struct CopiedFolder {
  // The entries live in the stack frames of CopyTree, each pointing to that of its caller, and
  // borrow their paths. None may be kept beyond its call.
  const GPathName& path;
  const CopiedFolder* outer;
};

// Links come along as what they lead to. They stay links when all of them shall, and where there is nothing to copy or
// no end to it.
bool StaysLink(const GPathName& entry, const GPathName& result, bool keepLinks, const CopiedFolder* open) {
  if (!PMacFileOps::IsSymbolicLink(entry)) return false;
  // Following a link to a folder that holds the result would copy the growing copy into itself.
  if (keepLinks || PMacFileOps::GetRealPath(entry).IsEmpty() || PMacFileOps::IsInside(result, entry)) return true;
  // If /a/b has a link to /a, the list holds /a/b and /a. The second is the same item as the
  // link's target, so the link is not followed.
  for (; open; open = open->outer) {
    if (GFileSystem::IsSameItem(open->path, entry, false)) return true;
  }
  return false;
}

void CopyTree(const GPathName& source, const GPathName& result, bool overwrite, bool keepLinks,
              const CopiedFolder* outer) {
  const CopiedFolder self{source, outer};
  // Returns entries of every kind but enters none: the recursion below goes into folders itself,
  // with a fitting target for each.
  GFileSystemIterator i(source, -1, 0);
  PMacFileOps::ThrowIfError(i.GetError(), source);  // a copy without what is in it would be none
  // CreateFolder is false for a folder that was there. With `overwrite` the copy is merged into
  // it, and entries that the source lacks stay.
  if (!GFileSystem::CreateFolder(result) && !overwrite) {
    const GExceptionLocation location(result);
    throw GSimpleException(GErrorCode::kDestinationExists);
  }
  for (; i.GetCurrent(); i.Next()) {
    const GPathName& entry = *i.GetCurrent();
    GPathName target(result, GPathName(entry.GetNativeLeaf()));
    // Links have to be sorted out first, for FileExists follows them. Those that do not stay links
    // are copied below as the file or folder they lead to, under the link's name.
    if (StaysLink(entry, result, keepLinks, &self)) {
      if (!overwrite && IsThere(target)) PMacFileOps::ThrowIfError(EEXIST, target);
      ReplaceByLink(target, PMacFileOps::ReadSymbolicLink(entry));
    } else if (GFileSystem::FileExists(entry)) {
      GFileSystem::CopyFile(entry, result, target, overwrite);
    } else {
      CopyTree(entry, target, overwrite, keepLinks, &self);
    }
  }
  // Each new entry changes the folder's date, so this waits until all are in. Permissions come
  // last because they may forbid the owner to add entries.
  CopyModificationDate(source, result);
  PMacFileOps::CopyPermissions(source, result);
}

// Waits until a new folder and all in it are on the disk.
void SyncTree(const GPathName& folder) {
  const int descriptor = open(folder.c_str(), O_RDONLY | O_CLOEXEC);
  // syncfs writes out the whole file system of the folder, so the files need not be opened one by
  // one. The error is saved before close can change errno.
  const bool saved = descriptor >= 0 && !GFileFault::Strikes("syncfs") && syncfs(descriptor) == 0;
  const int error = errno;
  if (descriptor >= 0) close(descriptor);
  if (!saved) PMacFileOps::ThrowIfError(error);
}

// Moves to another file system: the source goes when the copy is on the disk.
void MoveAcross(const GPathName& source, const GPathName& target) {
  if (PMacFileOps::IsSymbolicLink(source)) {
    ReplaceByLink(target, PMacFileOps::ReadSymbolicLink(source));
  } else if (!GFileSystem::FolderExists(source)) {
    CopyContents(source, target);
    CopyModificationDate(source, target);
    PMacFileOps::CopyPermissions(source, target);
  } else {
    try {
      // Move has set aside what was at the target, so there is nothing to overwrite. Links stay
      // links, since a move shall not turn them into copies.
      CopyTree(source, target, false, true, nullptr);
      SyncTree(target);
    } catch (...) {
      GFileSystem::DeleteFolderNoThrow(target);
      throw;
    }
    // Outside the try on purpose: if deleting the source fails half way, the copy is the only
    // whole one and must not be removed.
    GFileSystem::DeleteFolder(source);
    return;
  }
  PMacFileOps::ThrowIfError(unlink(source.c_str()) == 0 ? 0 : errno);
}

void Move(const GPathName& source, const GPathName& folder, GPathName& result, bool overwrite, bool isFolder) {
  GFileSystem::CheckAbsolutePath(folder);
  if (isFolder ? !GFileSystem::FolderExists(source) : !GFileSystem::FileExists(source)) {
    PMacFileOps::ThrowIfError(ENOENT, source);
  }
  // A link to a folder may go into that folder, as only the link moves.
  if (isFolder && !PMacFileOps::IsSymbolicLink(source) && PMacFileOps::IsInside(folder, source)) {
    const GExceptionLocation location(kMoving, source, folder);
    throw GSimpleException(40026);
  }
  GPathName into = folder;
  // Only a folder that was there before can be a link; the result is then named by the real place.
  if (!GFileSystem::CreateFolder(folder)) GFileSystem::ResolveAlias(folder, into);
  result = GPathName(into, GPathName(source.GetNativeLeaf()));

  const GExceptionLocation location(kMoving, source, result);
  if (!overwrite && IsThere(result)) throw GSimpleException(GErrorCode::kFileExists);
  // Has to come before SetAside, which would otherwise take the source itself away as the item in
  // the way.
  if (GFileSystem::IsSameItem(source, result, false)) return;
  // The system replaces a file by a file in one step; everything else needs its place empty.
  const bool inOneStep = overwrite && !isFolder && !GFileSystem::FolderExists(result);
  SetAside old(inOneStep ? GPathName() : result);
  int error = 0;
  if (!inOneStep) {
    // The place should be empty by now. If something turned up there meanwhile, Rename gives
    // EEXIST instead of replacing it.
    error = Rename(source, result);
  } else if (GFileFault::Strikes("rename") || rename(source.c_str(), result.c_str()) != 0) {
    error = errno;
  }
  // A rename works only within one file system; EXDEV says that the two places are on different
  // ones.
  if (error == EXDEV) {
    MoveAcross(source, result);
  } else {
    PMacFileOps::ThrowIfError(error);
  }
  // Until this point an exception makes `old` return the former item to its place.
  old.Drop();
}

std::string PercentEncoded(const std::string& text) {
  std::string result;
  for (const char c : text) {
    const bool isPlain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    char code[4] = {c};
    // A plain character stays a string of one, as the rest of `code` is zero; a space becomes %20.
    // The cast keeps bytes above 127 from being widened to negative numbers, which would print
    // more than two digits.
    if (!isPlain && !std::strchr("/-_.~", c)) std::snprintf(code, sizeof code, "%%%02X", static_cast<std::uint8_t>(c));
    result += code;
  }
  return result;
}

// The user's trash, where a note tells where each item came from. An item of the same name makes room.
void MoveToTrash(const GPathName& path, bool isFolder) {
  GFileSystem::CheckAbsolutePath(path);
  const GPathName trash(GFileSystem::GetSpecialFolder(kUserApplicationSupportFolder), GPathName("Trash"));
  // Only a trash folder made just now is closed to others; the rights of an existing one are left
  // alone.
  if (GFileSystem::CreateFolder(trash)) PMacFileOps::SetPermissions(trash, 0700);
  char date[32];
  const std::time_t now = std::time(nullptr);
  std::tm local;
  std::strftime(date, sizeof date, "%Y-%m-%dT%H:%M:%S", localtime_r(&now, &local));
  // Written before the item moves, so that the item does not arrive without its note; if the move
  // fails the note goes again. For b.txt it is info/b.txt.trashinfo, while the item goes to
  // files/b.txt.
  const GPathName note(trash, GPathName("info/" + std::string(path.GetNativeLeaf()) + ".trashinfo"));
  GSafeReplace save(note);
  save.GetStream().WriteView("[Trash Info]\nPath=" + PercentEncoded(path.GetNative()) + "\nDeletionDate=" + date +
                             "\n");
  save.Commit();
  try {
    GPathName result;
    Move(path, GPathName(trash, GPathName("files")), result, true, isFolder);
  } catch (...) {
    unlink(note.c_str());
    throw;
  }
}

}  // namespace

bool GFileSystem::CreateFolder(const GPathName& path) {
  // The process's umask takes its part from 0777. FolderExists follows links, so a link to a
  // folder gives false rather than an error.
  return Create(
      path, [&] { return mkdir(path.c_str(), 0777) == 0; }, FolderExists);
}

bool GFileSystem::CreateFile(const GPathName& path) {
  const auto make = [&] {
    if (GFileFault::Strikes("create")) return false;
    // O_EXCL also fails for a link that leads nowhere, which FileExists counts as a file, so the
    // answer is false.
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    if (file >= 0) close(file);
    return file >= 0;
  };
  return Create(path, make, FileExists);
}

bool GFileSystem::CreateFileWithType(const GPathName& path, const GFileTypeRecord* type, bool applyExtension) {
  return CreateFile(WithType(path, type, applyExtension));
}

void GFileSystem::RenameFile(GPathName& path, const GString& name, const GFileTypeRecord* type, bool applyExtension) {
  RenameItem(path, name, type, applyExtension, FileExists);
}

void GFileSystem::RenameFolder(GPathName& path, const GString& name) {
  RenameItem(path, name, nullptr, false, FolderExists);
}

void GFileSystem::SetFileType(GPathName& path, const GFileTypeRecord* type, bool fixExtension) {
  // ResolveAlias gets a copy because `path` is also its output. The caller is left with the path
  // of the real file.
  if (IsAlias(path)) ResolveAlias(GPathName(path), path);
  if (!FileExists(path)) PMacFileOps::ThrowIfError(EISDIR, path);
  if (fixExtension) RenameFile(path, path.GetLeafName(), type, true);
}

bool GFileSystem::DeleteFile(const GPathName& path) {
  const GExceptionLocation location(path);
  // A link to a folder is refused as well, since FolderExists follows it; DeleteFolderItem accepts
  // one.
  if (FolderExists(path)) throw GSimpleException(GErrorCode::kIsFolder);
  return Delete(path, unlink);
}

bool PMacFileOps::DeleteFolderItem(const GPathName& path) {
  const GExceptionLocation location(path);
  // For a link to a folder only the link goes, which rmdir would refuse to do. A real folder must
  // be empty already.
  if (GFileSystem::FolderExists(path)) return Delete(path, IsSymbolicLink(path) ? unlink : rmdir);
  if (IsThere(path)) throw GSimpleException(GErrorCode::kNotFolder);
  return false;
}

void GFileSystem::MoveFile(const GPathName& source, const GPathName& folder, GPathName& result, bool overwrite) {
  Move(source, folder, result, overwrite, false);
}

void GFileSystem::MoveFolder(const GPathName& source, const GPathName& folder, GPathName& result, bool overwrite) {
  Move(source, folder, result, overwrite, true);
}

void GFileSystem::MoveFileToTrash(const GPathName& path) { MoveToTrash(path, false); }
void GFileSystem::MoveFolderToTrash(const GPathName& path) { MoveToTrash(path, true); }

void GFileSystem::CopyFile(const GPathName& source, const GPathName& folder, GPathName& result, bool overwrite) {
  CheckAbsolutePath(folder);
  GPathName item, into = folder;
  ResolveAlias(source, item);
  if (IsAlias(folder)) ResolveAlias(folder, into);
  // The copy is named after `source`, which may be a link, though its contents come from `item`.
  result = GPathName(into, GPathName(source.GetNativeLeaf()));
  if (IsThere(result)) {
    if (!overwrite || FolderExists(result)) PMacFileOps::ThrowIfError(EEXIST, result);
    // The result may be a link to the source; then there is nothing to copy.
    if (IsSameItem(item, result, false)) return;
    CopyContents(item, result);
  } else {
    // Attributes and mode are passed on to a new file only; one that is overwritten gets contents
    // and date here. The mask 0777 drops the set-user-ID, set-group-ID and sticky bits.
    CopyToNewFile(item, result);
    PMacFileOps::CopyAttributes(item, result);
    PMacFileOps::GiveMode(result, PMacFileOps::GetPermissions(item) & 0777);
  }
  CopyModificationDate(item, result);
}

void GFileSystem::CopyItem(const GPathName& source, const GPathName& target, bool overwrite, bool followLinks) {
  CheckAbsolutePath(source);
  CheckAbsolutePath(target);
  // Here the target is the full new path, not a folder. When links are followed, a link at the
  // target stays and what it leads to is written.
  const GPathName to = followLinks ? PMacFileOps::GetLinkTarget(target) : target;
  if (IsThere(to)) {
    if (!overwrite || FolderExists(to)) PMacFileOps::ThrowIfError(EEXIST, to);
    if (IsSameItem(source, to, false)) return;
  }
  if (!followLinks && PMacFileOps::IsSymbolicLink(source)) {
    ReplaceByLink(to, PMacFileOps::ReadSymbolicLink(source));
    return;
  }
  GPathName item;
  ResolveAlias(source, item);
  CopyContents(item, to);
}

void GFileSystem::CopyFolder(const GPathName& source, const GPathName& parent, GPathName& result, bool overwrite) {
  CheckAbsolutePath(parent);
  if (!FolderExists(source)) PMacFileOps::ThrowIfError(ENOENT, source);
  result = GPathName(parent, GPathName(source.GetNativeLeaf()));
  const GExceptionLocation location(kCopying, source, result);
  if (PMacFileOps::IsInside(parent, source)) throw GSimpleException(40017);
  // Copying a folder into its own parent gives the source again. Without `overwrite` this goes on
  // to CopyTree, which throws because the folder exists.
  if (overwrite && IsSameItem(source, result, false)) return;
  CopyTree(source, result, overwrite, false, nullptr);
}
