#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GComparator.h"

// How many objects a walk has met. When it could not see all there may be more, and then an answer holds only if these
// would not change it.
class GOVObjectCount {
 public:
  void Begin() { *this = {}; }
  void Add() { ++count_; }
  void Fail() { isWhole_ = false; }
  bool Compare(std::int32_t op, std::int32_t reference) const {
    const GComparator<std::int32_t> comparator(static_cast<GComparatorBase::Operator>(op));
    return comparator.Compare(count_, reference) &&
           (isWhole_ || op == GComparatorBase::Greater || op == GComparatorBase::GreaterOrEqual ||
            (op == GComparatorBase::NotEqual && count_ > reference));
  }

 private:
  std::int32_t count_ = 0;
  bool isWhole_ = true;
};
