#pragma once

#include <cmath>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GComparator.h"

// A test of total ink, which is made in whole per cent.
class GOVInkLimit {
 public:
  static constexpr double kFullInk = 100;

  GOVInkLimit(GComparatorBase::Operator op, std::int32_t percent) : comparator_(op), percent_(percent) {}

  std::int32_t GetPercent() const { return percent_; }
  // `ink` is 1 for one ink at full strength.
  bool IsMetBy(double ink) const {
    constexpr double kHalfUp = 0.50001;  // 0.285 is a little less in binary, and has to give 29
    return comparator_.Compare(std::floor(ink * kFullInk + kHalfUp), percent_);
  }

 private:
  GComparator<double> comparator_;
  std::int32_t percent_;
};
