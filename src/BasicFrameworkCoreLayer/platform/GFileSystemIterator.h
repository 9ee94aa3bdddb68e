#pragma once

#include <sys/types.h>

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

struct stat;

// Walks a folder, sorted by name without regard to case; a folder comes before what is in it, a link before what it
// leads to:
//   for (GFileSystemIterator i(folder, kIterateFiles, 0); i.GetCurrent(); i.Next()) Use(*i.GetCurrent());
// A folder is listed whole before its first entry comes, so that entries may go meanwhile. A folder that is missing or
// cannot be read has no entries; a link that leads nowhere is not followed, and none leads round in circles.
class GFileSystemIterator {
 public:
  // Kinds of entries: those that come out, and those that are gone into.
  enum Flags : std::int32_t {
    kIterateFiles = 1,
    kIterateFolders = 2,
    kIterateAliases = 4,    // links, which are neither files nor folders here
    kIterateInvisible = 8,  // also those whose name begins with "."
  };

  GFileSystemIterator() = default;  // at the end
  GFileSystemIterator(const GPathName& folder, std::int32_t returned, std::int32_t entered);

  // Null at the end.
  const GPathName* GetCurrent() const { return current_.IsEmpty() ? nullptr : &current_; }
  void Next();
  // The system's error for the last folder or link that could not be read; 0 when all could.
  int GetError() const { return error_; }
  bool IsEqual(const GFileSystemIterator& other) const {
    return current_ == other.current_ && levels_.size() == other.levels_.size();
  }
  friend bool operator==(const GFileSystemIterator& a, const GFileSystemIterator& b) { return a.IsEqual(b); }

  static const GFileSystemIterator End;

 private:
  struct Entry {
    std::string name;
    bool isFolder;
    bool isAlias;
  };
  struct Level {
    GPathName folder;
    dev_t device;
    ino_t node;
    std::vector<Entry> entries;
    std::size_t next = 0;
  };

  bool FindStatus(const GPathName& path, struct stat& status);
  void Enter(const GPathName& folder);
  bool Visit(const GPathName& path, bool isFolder, bool isAlias);

  std::int32_t returned_ = 0;
  std::int32_t entered_ = 0;
  std::vector<Level> levels_;
  GPathName link_;  // to follow next
  GPathName current_;
  int error_ = 0;
};
