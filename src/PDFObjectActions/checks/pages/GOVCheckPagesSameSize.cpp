/*
 * Reports pages whose size differs, measured on a chosen page box. The comparison is the
 * selector's work; the code here hands it the box and names that box in the message.
 */
#include "PDFObjectActions/checks/pages/GOVCheckPagesSameSize.h"

#include "PDFObjectActions/selectors/pages/GOVSelectByPageSize.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckPagesSameSize::GOVCheckPagesSameSize(GOPage::PageBoxType box)
    : GOVClass({.id = 1164,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}),
      box_(box) {
  Ready();
}

void GOVCheckPagesSameSize::FieldsChanged() {
  // The selector is given the box when it is built, so a changed box_ needs a new selector.
  SetSelector(std::make_unique<GOVSelectByPageSize>(GOVSelectByPageSize::kDifferent, box_));
}

void GOVCheckPagesSameSize::CreateMessages() { Constant("BoxType", GOVBoxTexts::Name(box_)); }

const GOVRegistration<GOVCheckPagesSameSize> kRegisterCheckPagesSameSize;
