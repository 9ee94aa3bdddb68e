#pragma once

#include <sys/stat.h>

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"

// Saves a file so that its old content stays whole until the new one is complete. What is written goes to a temporary
// file beside the target; Commit puts it in the target's place, with the old file's owner, rights and attributes.
// Without Commit, or when it throws, the temporary file goes and the old file is as it was. The temporary file gets a
// name only when it is complete: a process that is killed leaves nothing behind.
//
//   GSafeReplace save(path);
//   ... write to save.GetStream(), flush what buffers it ...
//   save.Commit();
//
// Where the folder refuses new files but the file can be written, Commit copies the finished content into it. Only such
// a copy can damage the old file; the temporary file then stays, and the exception names it.
class GSafeReplace {
 public:
  // The target may be missing, with its folders. Throws at once when it must not be written or another process writes
  // it. A link is followed. With `replaceItem` all this does not matter: what is there gives way as if it was deleted.
  explicit GSafeReplace(const GPathName& target, bool replaceItem = false);
  GSafeReplace(const GSafeReplace&) = delete;
  GSafeReplace& operator=(const GSafeReplace&) = delete;
  ~GSafeReplace();

  GFileOutStream& GetStream() { return *stream_; }
  // Who needs no file after a power cut need not wait for the disk.
  void Commit(bool waitsForDisk = true);

 private:
  void CreateTemporary(const GPathName& folder, bool named);
  void WriteInPlace();

  GPathName target_;
  GPathName temporary_;                // empty when there is none to delete
  std::vector<GPathName> newFolders_;  // made for the target, the innermost first; they go unless it is saved
  std::unique_ptr<GFileOutStream> stream_;
  struct stat old_ = {};  // of the old file; no mode when there is none
  bool inPlace_ = false;
};
