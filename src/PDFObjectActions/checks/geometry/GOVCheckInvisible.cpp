/*
 * Leaves the choice of paths and texts to GOVSelectInvisible, which is set once in the constructor
 * because the check has no fields that could change what it looks for.
 */
#include "PDFObjectActions/checks/geometry/GOVCheckInvisible.h"

#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"

GOVCheckInvisible::GOVCheckInvisible()
    : GOVClass({.id = 3138,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = kDefaultKinds | GOVKinds::kFormContent,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectInvisible>());
}

const GOVRegistration<GOVCheckInvisible> kRegisterCheckInvisible;
