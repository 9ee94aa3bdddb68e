#pragma once

#include <algorithm>
#include <vector>

#include "pdf-core/objects/GAContainers.h"

// Leads a walk down arrays that hold arrays. Hostile files let them contain themselves, or each other so often that the
// walk would never end.
class GOOCArrayWalk {
 public:
  // False for an array that must be passed over; after any other comes a Leave.
  bool Enter(const GAArray& array) {
    left_ -= array.GetCount() + 1;
    if (left_ < 0 || path_.size() == kMaxDepth || std::find(path_.begin(), path_.end(), array) != path_.end()) {
      return false;
    }
    path_.push_back(array);
    return true;
  }
  void Leave() { path_.pop_back(); }

 private:
  static constexpr std::size_t kMaxDepth = 100;
  std::vector<GAArray> path_;
  std::int64_t left_ = 200000;  // elements
};
