/*
 * Compares a box of the page, as displayed, with a stored size or a stored rectangle; checkSize_
 * tells which. For a size, width and height have a relation each, and combineWithOr_ tells how the
 * two answers are joined. For a rectangle only width_ is looked at. The precision and the
 * inversion serve both ways.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectByPageBox.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByPageBox::GOVSelectByPageBox(Relation width, Relation height, GOPage::PageBoxType box, const GSize& size,
                                       double precision, bool invert)
    : GOVClass({.id = 4220, .name = kName, .certify = GOVCertify::kPageBoxes, .barrier = GOVBarrier::kShares}),
      box_(box),
      size_(size),
      precision_(precision),
      width_(width),
      height_(height),
      invert_(invert) {
  Ready();
}

GOVSelectByPageBox::GOVSelectByPageBox(Relation relation, GOPage::PageBoxType box, const GRect& rect, double precision,
                                       bool invert)
    : GOVSelectByPageBox(relation, relation, box, {}, precision, invert) {
  // The constructor delegated to has already called Ready(), but before these two members had
  // their values, so it is called again after them.
  rect_ = rect;
  checkSize_ = false;
  Ready();
}

void GOVSelectByPageBox::Fields(GOVFields& f) {
  f("PageBoxType", 1, box_);
  f(2, rect_);
  f("PageBoxRectTop", rect_.y1);
  f("PageBoxRectBottom", rect_.y0);
  f("PageBoxRectLeft", rect_.x0);
  f("PageBoxRectRight", rect_.x1);
  f(3, size_);
  f("PageBoxSizeWidth", size_.width);
  f("PageBoxSizeHeight", size_.height);
  f("CheckSize", 4, checkSize_);
  f("Precision", 5, precision_);
  f("SelectTypeWidth", 6, width_);
  // On reading, the height takes the relation just read for the width, and its own value comes
  // after that. The order of these three lines matters.
  if (f.IsReading()) height_ = width_;
  f("SelectTypeHeight", 7, height_, 2, width_);
  f(8, invert_, 2, true);
  f("CombineWithOr", 9, combineWithOr_, 3, false);
}

GOVComparator GOVSelectByPageBox::Within(GComparatorBase::Operator op, double precision) {
  constexpr double kLeast = 1e-3;
  // A precision below 0.001, zero and negative ones included, is raised to 0.001.
  return GOVBoxTests::Coordinates(op, std::max(precision, kLeast));
}

bool GOVSelectByPageBox::Holds(Relation relation, double value, double reference, double precision) {
  using C = GComparatorBase;
  // The value of a Relation is the index: kSmaller is 2 and gives Less. A new relation needs an
  // entry here and a wider range test below, which keeps the index inside the table.
  static constexpr C::Operator kOperators[] = {C::NotEqual,    C::Equal,   C::Less,
                                               C::LessOrEqual, C::Greater, C::GreaterOrEqual};
  const C::Operator op = relation >= kNotEqual && relation <= kAtLeast ? kOperators[relation] : C::Equal;
  return Within(op, precision).Compare(value, reference);
}

bool GOVSelectByPageBox::Judge(GOPage& page) {
  const GRect box = page.GetBox(box_, true, GOPage::kDisplaySpace);
  if (!checkSize_) {
    const bool equal = GOVBoxTests::AreEqual(rect_, box, Within(GComparatorBase::Equal, precision_));
    // Each relation but kNotEqual asks for equality here. Equal rectangles with kNotEqual give
    // false, which invert_ turns into true.
    return (equal != (width_ == kNotEqual)) != invert_;
  }
  const GSize size = GOVBoxTests::GetSize(box);
  const bool width = Holds(width_, size.width, size_.width, precision_);
  const bool height = Holds(height_, size.height, size_.height, precision_);
  // The inversion applies to the joined answer, not to each side: if both must hold and only the
  // width does, the page is selected when invert_ is set.
  return (combineWithOr_ ? width || height : width && height) != invert_;
}

const GOVRegistration<GOVSelectByPageBox> kRegisterSelectByPageBox;
