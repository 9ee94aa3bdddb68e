/*
 * Judges a page by the displayed size of one box, brought to portrait form, against a reference
 * that is either the first size met or the one in the settings.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectByPageSize.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByPageSize::GOVSelectByPageSize(SelectType type, GOPage::PageBoxType box)
    : GOVClass({.id = 4212, .certify = GOVCertify::kPageBoxes, .barrier = GOVBarrier::kShares}),
      type_(type),
      box_(box) {
  Ready();
}

bool GOVSelectByPageSize::AreSame(const GSize& a, const GSize& b) {
  return GOVBoxTests::AreEqual(a, b, GOVBoxTests::Coordinates(GComparatorBase::Equal, GOVBoxTests::kBoxRounding));
}

bool GOVSelectByPageSize::Judge(GOPage& page) {
  const GSize size = GOVBoxTests::GetPortraitSize(page.GetBox(box_, true, GOPage::kDisplaySpace));
  // The first page judged becomes the reference and matches itself, so kSame selects it and
  // kDifferent does not.
  if (firstPageAsReference_ && !*firstSize_) {
    *firstSize_ = size;
    return type_ == kSame;
  }
  const GSize reference = firstPageAsReference_ ? **firstSize_ : GOVBoxTests::MakePortrait(size_);
  return AreSame(size, reference) != (type_ == kDifferent);
}

const GOVRegistration<GOVSelectByPageSize> kRegisterSelectByPageSize;
