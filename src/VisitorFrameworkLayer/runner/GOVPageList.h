#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "PDFObjectLayer/document/GOPageIndexMap.h"

// The pages of a run, with who inserted and who removed each. Visitors are known by their place in the list, and each
// sees the pages as if those behind it had not yet done anything; -1 sees them as they were before the run.
class GOVPageList {
 public:
  struct Page {
    std::int32_t position;    // in the page tree
    std::int32_t insertedBy;  // -1: it was there before
    std::int32_t original;    // its index then
  };

  explicit GOVPageList(std::int32_t pageCount);
  ~GOVPageList();

  // The index is as that visitor sees it.
  void Insert(std::int32_t visitor, std::int32_t index, std::int32_t count);
  void Remove(std::int32_t visitor, std::int32_t index);
  // Null when the visitor sees the page tree as it is. It lives as long as the list, and follows all edits.
  const GOPageIndexMapBase* GetMap(std::int32_t visitor);

  // The first page of the tree that was not yet taken. Of those that were there before, none behind `lastOriginal`.
  std::optional<Page> TakeNext(std::int32_t lastOriginal);
  // Those that are still there, in order and where they are now.
  std::vector<Page> GetTaken() const;
  // Of the page that was taken last.
  bool IsTakenPageRemoved() const { return taken_ >= 0 && !entries_[taken_].IsThere(); }

 private:
  class GOPageIndexMap;
  static constexpr std::int32_t kBeforeRun = -1, kNobody = INT32_MAX;
  struct Entry {
    std::int32_t insertedBy, removedBy, original;
    bool taken;
    bool IsThere() const { return removedBy == kNobody; }
    bool IsSeenBy(std::int32_t visitor) const { return insertedBy <= visitor && removedBy > visitor; }
  };
  bool Extend();
  std::int32_t GetSlotCount() const { return static_cast<std::int32_t>(entries_.size()); }
  std::int32_t FindSlot(std::int32_t visitor, std::int32_t index);
  GOPageIndexMap& MapOf(std::int32_t visitor);
  void NoteEdit(std::int32_t visitor, std::int32_t slot);

  // A file may claim any number of pages: entries are made as far as they are needed, and the rest is a count.
  std::vector<Entry> entries_;
  std::int32_t untouched_;
  std::int32_t originals_ = 0;  // among the entries
  std::int32_t taken_ = -1;
  std::int32_t cursor_ = 0, cursorPosition_ = 0;  // all before this slot are taken or gone
  std::int32_t lastEditor_ = kBeforeRun;
  // Visitors between two that have edited see alike, but any of them may edit next: each has its own.
  std::map<std::int32_t, std::unique_ptr<GOPageIndexMap>> maps_;
};
