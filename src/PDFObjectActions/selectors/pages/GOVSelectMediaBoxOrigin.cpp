#include "PDFObjectActions/selectors/pages/GOVSelectMediaBoxOrigin.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectMediaBoxOrigin::GOVSelectMediaBoxOrigin()
    : GOVClass({.id = 4510,
                .name = kName,
                .certify = GOVCertify::kPageBoxes,
                .barrier = GOVBarrier::kShares,
                .version = 2}) {
  Ready();
}

bool GOVSelectMediaBoxOrigin::IsOffOrigin(const GOPage& page) {
  constexpr double kTolerance = 0.001;
  const GOVComparator equal = GOVBoxTests::Coordinates(GComparatorBase::Equal, kTolerance);
  const GRect media = page.GetBox(GOPage::kMediaBox);
  return !equal.Compare(media.x0, 0) || !equal.Compare(media.y0, 0);
}

const GOVRegistration<GOVSelectMediaBoxOrigin> kRegisterSelectMediaBoxOrigin;
