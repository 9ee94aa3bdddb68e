/*
 * Reports pages whose rotation differs from a given angle. The comparison is left to a selector
 * that ExpandInto places around a copy of the check.
 */
#include "PDFObjectActions/checks/pages/GOVCheckPageRotation.h"

#include "PDFObjectActions/selectors/pages/GOVSelectPageRotation.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckPageRotation::GOVCheckPageRotation(std::int32_t degrees)
    : GOVClass({.id = 4501,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}),
      degrees_(degrees) {
  Ready();
}

void GOVCheckPageRotation::ExpandInto(GOVisitorList& list) const {
  // Without() keeps pages of the wanted angle away from the clone, and Pop() closes that scope so
  // that it does not cover visitors added later.
  GOVScopes(list).Without(GOVSelectPageRotation(degrees_)).AddClone(*this).Pop();
}

const GOVRegistration<GOVCheckPageRotation> kRegisterCheckPageRotation;
