/*
 * Measures the box of an element along one side and compares that with a set size. The box is
 * taken in display or in user space, so on a page turned by 90 degrees `usePageRotation_` decides
 * which side is the width.
 */
#include "PDFObjectActions/selectors/geometry/GOVSelectSize.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"

GOVSelectSize::GOVSelectSize(Direction direction, GComparatorBase::Operator op, double size)
    : GOVClass({.id = 2053, .name = kName, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kShares}),
      direction_(direction),
      operator_(op),
      size_(size) {
  Ready();
}

GString GOVSelectSize::GetDescription() const {
  // Both values index a table, so they are checked first; one out of range leaves its word empty.
  const bool hasDirection = direction_ == kWidth || direction_ == kHeight;
  const bool hasOperator = operator_ >= GComparatorBase::Less && operator_ <= GComparatorBase::Greater;
  return kDescription.Format(hasDirection ? kDirections[direction_ - kWidth].ToString() : GString(),
                             hasOperator ? kSigns[operator_ - GComparatorBase::Less].ToString() : GString(),
                             GString::FromLength(size_, 2));
}

double GOVSelectSize::Measure(const GRect& box) const {
  const GSize size = GOVBoxTests::GetSize(box);
  // An unbounded box gives its width for either direction.
  if (direction_ == kWidth || box.IsUnbounded()) return size.width;
  return direction_ == kHeight ? size.height : 0;
}

bool GOVSelectSize::SelectElement(GOElement& element) {
  constexpr double kTolerance = 0.01;
  // Content of patterns, glyphs and soft masks has no one size on the page, so it is not selected.
  if (GOContextStack::GetSpecialContentDepth() > 0) return false;
  const GRect box = GOVGetRoughBox(element, usePageRotation_ ? kGODisplaySpace : kGOUserSpace);
  return GOVBoxTests::Coordinates(static_cast<GComparatorBase::Operator>(operator_), kTolerance)
      .Compare(Measure(box), size_);
}

const GOVRegistration<GOVSelectSize> kRegisterSelectSize;
