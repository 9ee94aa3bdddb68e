#pragma once

#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/objects/GADoc.h"

// While one lives, a page of another document that is inserted again shares what its first copy shows, so that terms
// behind thousands of letters are in the file once. Nobody may change the copies meanwhile.
class GOCopyOnceScope : GNonCopyable {
 public:
  GOCopyOnceScope() : outer_(current_) { current_ = this; }
  ~GOCopyOnceScope() { current_ = outer_; }

  static GOCopyOnceScope* GetCurrent() { return current_; }
  void Remember(const std::vector<GADict>& originals, const std::vector<GADict>& copies) {
    for (std::size_t i = 0; i < copies.size(); ++i) copies_.emplace(originals[i], copies[i]);
  }
  // Empty unless the document has all of them.
  std::vector<GADict> Find(const std::vector<GADict>& originals, const GADoc& doc) const {
    std::vector<GADict> copies;
    for (const GADict& original : originals) {
      const auto known = copies_.find(original);
      if (known == copies_.end() || known->second.GetDoc() != doc) return {};
      copies.push_back(known->second);
    }
    return copies;
  }

 private:
  static inline GOCopyOnceScope* current_ = nullptr;

  GOCopyOnceScope* outer_;
  std::unordered_map<GAObject, GADict> copies_;
};
