#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/objects/GAContainers.h"

// The named values of a PDF name tree. The tree is read once, whatever its order and limits say: what is no node or no
// string is passed over, a node counts once, and of two equal names the first. Names are bytes, not texts.
// Names that are added later are found when they stand in their place.
class GONameTree final : public GRefCount {
 public:
  explicit GONameTree(const GADict& root);

  GAObject Lookup(const GBuffer& name);  // the null object when there is no such name

 private:
  struct Place {
    std::int32_t leaf, index;
  };
  void Read();
  bool IsInItsPlace(const GBuffer& name) const;
  void ReadNode(const GADict& node, std::unordered_set<GAObject>& read, std::int32_t depth);

  GADict root_;
  std::vector<GAArray> leaves_;
  std::unordered_map<GBuffer, Place> places_;
};

// Takes the pairs out of such a tree that don't pass the test, and the nodes that this empties. Whether there were any.
bool GOPruneNameTree(const GADict& root, const std::function<bool(const GAString& name, const GAObject& value)>& stays);

// Puts a pair into such a tree, in the order of the names. False, and no change, where the name stands there.
bool GOAddToNameTree(const GADict& root, const GAString& name, const GAObject& value);

// Takes the catalogue's tree of that key away when nothing is in it. Whether there was one.
bool GORemoveEmptyNameTree(const GADoc& doc, const GInternedName& key);
