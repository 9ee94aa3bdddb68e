#pragma once

#include <unordered_set>

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects exactly the objects of a list, which the caller keeps alive during the run.
class GOVSelectObjects final : public GOVClass<GOVSelectObjects, GOVDefaultSelect> {
 public:
  explicit GOVSelectObjects(const GTable<GOObject*>& objects)
      : GOVClass({.barrier = GOVBarrier::kShares}), objects_(objects.begin(), objects.end()) {}
  bool SelectObject(GOObject& object) override { return objects_.contains(&object); }

 private:
  std::unordered_set<const GOObject*> objects_;
};
