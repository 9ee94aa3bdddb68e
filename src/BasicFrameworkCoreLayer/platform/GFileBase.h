#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// An open file. Several streams may share it, each with a position of its own: reading and writing take one. Opening
// locks the whole file against other processes, for writing or for reading, and fails at once when one of them is in
// the way. The system drops such a lock when any descriptor of the file is closed in this process. Failures are
// PUNIXSystemExceptions that name the path.
class GFileBase {
 public:
  enum Mode : std::uint32_t {
    kRead = 1,
    kWrite = 2,
    kCreate = 4,       // with its folders; readable for the owner only
    kTruncate = 8,     // once the lock is there
    kNoReadLock = 16,  // a shared lock of the other kind (flock) instead
    kNoWriteLock = 32,
    kExclusive = 64,     // the file must be new
    kUsualRights = 128,  // what is created gets the rights of any file that the user makes
    kUnnamed = 256,      // made without its name, which GiveName gives it; goes with the process whatever happens
  };

  // Opens nothing. With `temporary` the name goes as soon as the file is open, or with this object.
  explicit GFileBase(const GPathName& path, bool temporary = false) : path_(path), temporary_(temporary) {}
  GFileBase(const GPathName& path, std::uint32_t mode, bool temporary = false) : GFileBase(path, temporary) {
    Open(mode);
  }
  GFileBase(const GFileBase&) = delete;
  GFileBase& operator=(const GFileBase&) = delete;
  ~GFileBase();

  // Does nothing for a file that has its name: one on a system that knows no other, too.
  void GiveName();
  bool HasName() const { return !unnamed_; }
  // Replaces an open descriptor; keeps it when the file cannot be opened.
  void Open(std::uint32_t mode);
  // Reports what closing finds; the destructor closes silently.
  void Close();
  bool IsOpen() const { return descriptor_ >= 0; }
  const GPathName& GetPathName() const { return path_; }
  GFileIdentity GetIdentity() const { return GFileIdentity::OfDescriptor(descriptor_); }
  // For a file that stands in for another: failures name that one, which the user knows.
  void ReportAs(const GPathName& path) { reportedPath_ = path; }

  // Up to `count` bytes, 0 at the end.
  std::int64_t ReadAt(std::int64_t position, void* out, std::int64_t count) const;
  // All of them.
  void WriteAt(std::int64_t position, const void* data, std::int64_t count);
  // Of a closed file too; -1 when there is none.
  std::int64_t GetLength() const;
  void SetLength(std::int64_t length);
  // Takes the disk space that a content of this length needs; the file is as before when there is none.
  void Reserve(std::int64_t length);
  // Until the bytes are on the disk.
  void Sync();

  // Whether opening the file for writing would meet another process's lock, or for reading with `forReading`.
  static bool IsLockedByOtherProcess(const GPathName& path, bool forReading = false);

 private:
  void Check(bool succeeded) const;
  void Lock(std::uint32_t mode);

  GPathName path_;
  GPathName reportedPath_;
  int descriptor_ = -1;
  bool temporary_;
  bool unnamed_ = false;
};
