/*
 * Looks for a PresSteps key in the page object as the page begins; presence alone is reported, so
 * the navigation nodes behind the key are never read.
 */
#include "PDFObjectActions/checks/standards/GOVCheckSubPageNavigation.h"

#include "PDFObjectLayer/page/GOPage.h"

GOVCheckSubPageNavigation::GOVCheckSubPageNavigation()
    : GOVClass({.id = 4393,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckSubPageNavigation::CheckBeginPage(GOPage& page) {
  if (page.GetGAObject().Contains("PresSteps"_name)) Finding();
}

const GOVRegistration<GOVCheckSubPageNavigation> kRegisterCheckSubPageNavigation;
