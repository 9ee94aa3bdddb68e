/*
 * Reports custom halftones by purpose. Content of soft masks is taken out of the kinds to visit.
 */
#include "PDFObjectActions/checks/rendering/GOVCheckHalftone.h"

#include "PDFObjectActions/selectors/rendering/GOVSelectHalftone.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckHalftone::GOVCheckHalftone(GOVPurpose purpose)
    : GOVClass({.name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares},
               kVariants, purpose) {
  Ready();
}

void GOVCheckHalftone::FieldsChanged() {
  // Must be called here, as the override replaces the base's handling; the selector is then built
  // for the current purpose.
  GOVPurposeVariants::FieldsChanged();
  SetSelector(std::make_unique<GOVSelectHalftone>(GetPurpose()));
}

const GOVRegistration<GOVCheckHalftone> kRegisterCheckHalftone([](auto add) {
  // Adds one preset for each purpose, since the constructor has no default.
  for (const GOVPurpose purpose : {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages}) add(purpose);
});
