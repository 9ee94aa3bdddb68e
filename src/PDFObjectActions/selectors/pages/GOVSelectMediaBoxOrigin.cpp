/*
 * Tests the lower corner of a page's media box when the page begins and selects the page unless
 * both coordinates pass as in place; the test is static, so it can be asked without a visitor.
 */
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
  const GRect media = page.GetBox(GOPage::kMediaBox);
  return !GOVBoxTests::IsInPlace(media.x0, media.y0);
}

const GOVRegistration<GOVSelectMediaBoxOrigin> kRegisterSelectMediaBoxOrigin;
