/*
 * Marks the content of each visited page as modified yet returns kUnchanged, so the page is
 * flagged for rewriting without being reported as a change.
 */
#include "PDFObjectActions/fixes/document/GOVChangeNothing.h"

#include "PDFObjectLayer/page/GOPage.h"

GOVChangeNothing::GOVChangeNothing()
    : GOVClass({.id = 10000,
                .name = kName,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kPage | GOVKinds::kPageContent | GOVKinds::kSoftMaskContent}) {}

GOVChange::Result GOVChangeNothing::ChangeBeginPage(GOPage& page) {
  page.GetContent()->SetModified();
  return kUnchanged;
}

const GOVRegistration<GOVChangeNothing> kRegisterChangeNothing;
