#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GAContainers.h"

// The numbered values of a PDF number tree. The tree is read once, as it is: what is no node or no number is passed
// over, a node counts once, and of two equal keys the first. Changes go to the document at once and touch no more of
// the tree than they need; one that is not in order is written anew before its first change. Whoever changes the tree
// by other ways makes a new one of these.
class GONumberTree final : public GRefCount {
 public:
  struct Entry {
    std::int32_t key;
    GAObject value;
  };

  explicit GONumberTree(const GADict& root);

  // The null object, and false, when there is no such key.
  bool Lookup(std::int32_t key, GAObject& value) const;
  void Insert(std::int32_t key, const GAObject& value);
  bool Remove(std::int32_t key);  // false when there is no such key
  // Moves the keys from `first` on. Entries whose key would be too great go; keys below them must leave room.
  void ShiftKeys(std::int32_t first, std::int32_t distance);
  // From Hold to Write, the document does not see the changes: of many in a row, each would write most of the tree.
  void Hold() { isHeld_ = true; }
  void Write();
  GTable<std::int32_t> GetKeys() const;
  // By key.
  const std::vector<Entry>& GetEntries() const { return entries_; }

 private:
  bool ReadNode(const GADict& node, std::unordered_set<GAObject>& read, std::int32_t depth);
  std::vector<Entry>::const_iterator Find(std::int32_t key) const;
  // Before each change: whether it goes to the document, where the tree is then in order.
  bool WritesNow();
  void PutInOrder();
  void InsertIntoTree(std::int32_t key, const GAObject& value);
  void InsertIntoNode(const GADict& node, std::int32_t key, const GAObject& value);
  bool RemoveFromNode(const GADict& node, std::int32_t key);

  GADict root_;
  std::vector<Entry> entries_;
  bool inOrder_;
  bool isHeld_ = false, hasHeldChanges_ = false;
};
