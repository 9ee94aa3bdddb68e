/*
 * Declares a selector that keeps a direction, an operator and a size, and words its description
 * from two tables that are indexed by the first two.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements by the width or the height of their box on the page.
class GOVSelectSize final : public GOVClass<GOVSelectSize, GOVDefaultSelect> {
 public:
  // Starts at 1, so `kDirections` is read at the direction less `kWidth`: height, 2, finds entry
  // 1.
  enum Direction : std::int32_t { kWidth = 1, kHeight };

  explicit GOVSelectSize(Direction direction = kWidth, GComparatorBase::Operator op = GComparatorBase::Less,
                         double size = 0);
  GString GetDescription() const override;
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override {
    f("Direction", 1, direction_);
    f("Operator", 2, operator_);
    f("Size", 3, size_);
    f("UsePageRotation", 4, usePageRotation_, 2, true);
  }
  double Measure(const GRect& box) const;

  static inline const GText kName{471400, "Select size"};
  static inline const GText kDescription{471401, "Select object with %1 %2 %3"};
  static inline const GText kDirections[] = {{471405, "width"}, {471406, "height"}};
  // The order has to follow the operators of GComparatorBase from Less to Greater, because the
  // distance from Less is the index.
  static inline const GText kSigns[] = {{440100, "<"},  {440101, "<="}, {440102, "="},
                                        {440103, "!="}, {440104, ">="}, {440105, ">"}};

  Direction direction_;
  std::int32_t operator_;
  double size_;
  bool usePageRotation_ = true;
};
