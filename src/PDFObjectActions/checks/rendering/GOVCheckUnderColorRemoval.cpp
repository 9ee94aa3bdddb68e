/*
 * Sets up the undercolour-removal check for one purpose, gives it a selector for the same purpose,
 * and registers it for all elements, for text or line art, and for images.
 */
#include "PDFObjectActions/checks/rendering/GOVCheckUnderColorRemoval.h"

#include "PDFObjectActions/selectors/rendering/GOVSelectUnderColorRemoval.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckUnderColorRemoval::GOVCheckUnderColorRemoval(GOVPurpose purpose)
    : GOVClass({.name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares},
               kVariants, purpose) {
  Ready();
}

void GOVCheckUnderColorRemoval::FieldsChanged() {
  GOVPurposeVariants::FieldsChanged();
  // Made anew from the current purpose, so that a changed setting does not leave the selector of
  // the former one in use.
  SetSelector(std::make_unique<GOVSelectUnderColorRemoval>(GetPurpose()));
}

const GOVRegistration<GOVCheckUnderColorRemoval> kRegisterCheckUnderColorRemoval([](auto add) {
  for (const GOVPurpose purpose : {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages}) add(purpose);
});
