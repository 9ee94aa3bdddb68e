/*
 * Reports a page when its media box is off the origin. It calls the static test of
 * GOVSelectMediaBoxOrigin directly instead of installing that selector, so check and selector
 * share one rule.
 */
#include "PDFObjectActions/checks/pages/GOVCheckMediaBoxOrigin.h"

#include "PDFObjectActions/selectors/pages/GOVSelectMediaBoxOrigin.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckMediaBoxOrigin::GOVCheckMediaBoxOrigin()
    : GOVClass({.id = 4502,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckMediaBoxOrigin::CheckBeginPage(GOPage& page) {
  if (GOVSelectMediaBoxOrigin::IsOffOrigin(page)) Finding();
}

const GOVRegistration<GOVCheckMediaBoxOrigin> kRegisterCheckMediaBoxOrigin;
