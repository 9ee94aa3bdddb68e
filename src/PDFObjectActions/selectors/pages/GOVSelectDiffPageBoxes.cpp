/*
 * Compares two page boxes in display space and selects the page when the difference in width or in
 * height departs from the wanted one by more than the rounding.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectDiffPageBoxes.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectDiffPageBoxes::GOVSelectDiffPageBoxes(GOPage::PageBoxType first, GOPage::PageBoxType second,
                                               const GSize& difference)
    : GOVClass({.id = 4228, .certify = GOVCertify::kPageBoxes, .barrier = GOVBarrier::kShares}),
      difference_(difference),
      first_(first),
      second_(second) {
  Ready();
}

bool GOVSelectDiffPageBoxes::Judge(GOPage& page) {
  const auto sizeOf = [&](std::int32_t type) {
    return GOVBoxTests::GetSize(page.GetBox(static_cast<GOPage::PageBoxType>(type), true, GOPage::kDisplaySpace));
  };
  const GSize first = sizeOf(first_), second = sizeOf(second_);
  // The sign counts. With boxes 620 and 600 wide, equal heights and a wanted difference of 20 by
  // 0, the page is left out; with the boxes swapped, -20 is not 20 and it is selected.
  const GOVComparator differs = GOVBoxTests::Coordinates(GComparatorBase::NotEqual, GOVBoxTests::kEdgeRounding);
  return differs.Compare(first.width - second.width, difference_.width) ||
         differs.Compare(first.height - second.height, difference_.height);
}

const GOVRegistration<GOVSelectDiffPageBoxes> kRegisterSelectDiffPageBoxes;
