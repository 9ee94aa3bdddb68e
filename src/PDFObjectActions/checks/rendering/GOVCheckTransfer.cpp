/*
 * Builds the transfer-function check for one purpose, renews its selector when the settings
 * change, and registers a variant for each of five purposes.
 */
#include "PDFObjectActions/checks/rendering/GOVCheckTransfer.h"

#include "PDFObjectActions/selectors/rendering/GOVSelectTransfer.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

// kDocument is among the kinds because a finding can also be filed for the document itself, at the
// end of its visit.
GOVCheckTransfer::GOVCheckTransfer(GOVPurpose purpose)
    : GOVClass({.certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents | GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares},
               kVariants, purpose) {
  Ready();
}

void GOVCheckTransfer::FieldsChanged() {
  GOVPurposeVariants::FieldsChanged();
  SetSelector(std::make_unique<GOVSelectTransfer>(GetPurpose()));
}

const GOVRegistration<GOVCheckTransfer> kRegisterCheckTransfer([](auto add) {
  for (const GOVPurpose purpose :
       {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages, kGOVForAllTransfers, kGOVForNonDefaultTransfers})
    add(purpose);
});
