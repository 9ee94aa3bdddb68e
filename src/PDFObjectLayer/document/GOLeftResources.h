#pragma once

#include <unordered_set>

#include "pdf-core/objects/GAObjectKey.h"

// Pages and forms often share one dictionary that names the resources of them all. Who changes gets a dictionary of his
// own, and the shared one goes on naming what nobody uses any more, such as images that were replaced: the file would
// keep them. This remembers the dictionaries that were left, and clears them up when the changes are over.
class GOLeftResources {
 public:
  // Contents may have stopped using this resource dictionary and its categories. A direct one is nobody else's and
  // stays as it is, but with `alsoDirect`: where pages inherit it, or where it came along with a page of another
  // document.
  void Note(const GADict& resources, bool alsoDirect);
  // Takes from them what no content names. When one that may use them can't be read, all stays.
  void Settle(const GADoc& doc);

 private:
  std::unordered_set<GAObjectKey> left_;
};
