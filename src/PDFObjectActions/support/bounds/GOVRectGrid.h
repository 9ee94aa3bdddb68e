#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

// Finds, among many numbered rectangles, those that may touch another one. It keeps only the numbers, so the caller
// makes the exact test. Rectangles outside the extent are found too, but slowly.
class GOVRectGrid {
 public:
  GOVRectGrid() = default;
  explicit GOVRectGrid(const GRect& extent) : extent_(extent) {}

  // A number that is added again covers both rectangles.
  void Add(std::int32_t number, const GRect& rect) {
    Prepare(number);
    AnyCell(rect, [&](int cell) {
      if (cells_[cell].empty() || cells_[cell].back() != number) cells_[cell].push_back(number);
      return false;
    });
  }

  // For a number that comes after higher ones, where their order counts.
  void AddLate(std::int32_t number, const GRect& rect) {
    Prepare(number);
    AnyCell(rect, [&](int cell) {
      std::vector<std::int32_t>& numbers = cells_[cell];
      const auto place = std::lower_bound(numbers.begin(), numbers.end(), number);
      if (place == numbers.end() || *place != number) numbers.insert(place, number);
      return false;
    });
  }

  // `bool test(number)`, until it answers true. With an end, which needs numbers that were added in ascending order,
  // only those below it.
  template <class Test>
  bool AnyNear(const GRect& rect, Test test, std::int32_t end = std::numeric_limits<std::int32_t>::max()) const {
    return !cells_.empty() && AnyCell(rect, [&, query = ++queries_](int cell) {
      for (const std::int32_t number : cells_[cell]) {
        if (number >= end) break;
        if (IsFirst(number, query) && test(number)) return true;
      }
      return false;
    });
  }

  // The lowest number that passes, for those that were added in ascending order; `end` where none does.
  template <class Test>
  std::int32_t FindFirstNear(const GRect& rect, Test test, std::int32_t end) const {
    if (cells_.empty()) return end;
    AnyCell(rect, [&, query = ++queries_](int cell) {
      for (const std::int32_t number : cells_[cell]) {
        if (number >= end) break;
        if (IsFirst(number, query) && test(number)) end = number;
      }
      return false;
    });
    return end;
  }

  // The same at a point, the highest number first, for those that were added in ascending order.
  template <class Test>
  bool AnyAtFromLast(const GPoint& point, Test test, std::int32_t end) const {
    return !cells_.empty() && AnyCell({point.x, point.y, point.x, point.y}, [&](int cell) {
      const std::vector<std::int32_t>& numbers = cells_[cell];
      auto next = std::lower_bound(numbers.begin(), numbers.end(), end);
      while (next != numbers.begin()) {
        if (test(*--next)) return true;
      }
      return false;
    });
  }

 private:
  static constexpr int kSide = 64;

  void Prepare(std::int32_t number) {
    cells_.resize(kSide * kSide);
    if (std::ssize(lastQueries_) <= number) lastQueries_.resize(number + 1);
  }
  // Large ones come up in many cells.
  bool IsFirst(std::int32_t number, std::int64_t query) const {
    return std::exchange(lastQueries_[number], query) != query;
  }

  static int Place(double offset, double length) {
    const double place = offset / length * kSide;
    return place > 0 ? (place < kSide ? static_cast<int>(place) : kSide - 1) : 0;
  }
  template <class Test>
  bool AnyCell(const GRect& rect, Test test) const {
    const double width = extent_.GetWidth(), height = extent_.GetHeight();
    const int left = Place(rect.x0 - extent_.x0, width), right = Place(rect.x1 - extent_.x0, width);
    for (int y = Place(rect.y0 - extent_.y0, height), last = Place(rect.y1 - extent_.y0, height); y <= last; ++y) {
      for (int x = left; x <= right; ++x) {
        if (test(y * kSide + x)) return true;
      }
    }
    return false;
  }

  GRect extent_;
  std::vector<std::vector<std::int32_t>> cells_;
  mutable std::vector<std::int64_t> lastQueries_;  // that came upon each number
  mutable std::int64_t queries_ = 0;
};
