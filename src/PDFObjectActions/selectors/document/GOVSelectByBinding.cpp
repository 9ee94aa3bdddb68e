/*
 * Registers the selector and hands it the side to look for; the judging itself is in the header.
 */
#include "PDFObjectActions/selectors/document/GOVSelectByBinding.h"

GOVSelectByBinding::GOVSelectByBinding(GODocument::Binding binding)
    : GOVClass({.id = 3112, .name = kName, .certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}),
      binding_(binding) {
  Ready();
}

const GOVRegistration<GOVSelectByBinding> kRegisterSelectByBinding;
