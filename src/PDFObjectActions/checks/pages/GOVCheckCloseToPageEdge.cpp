/*
 * Sets up and registers a check for contents close to the page edge. The zones go straight into a
 * GOVSelectCloseToPageEdge, which the base class receives, so the check keeps no copy here.
 */
#include "PDFObjectActions/checks/pages/GOVCheckCloseToPageEdge.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckCloseToPageEdge::GOVCheckCloseToPageEdge(const GOVPageEdgeZones& zones)
    : GOVClass({.id = 4504,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares},
               std::make_unique<GOVSelectCloseToPageEdge>(zones)) {
  Ready();
}

const GOVRegistration<GOVCheckCloseToPageEdge> kRegisterCheckCloseToPageEdge;
