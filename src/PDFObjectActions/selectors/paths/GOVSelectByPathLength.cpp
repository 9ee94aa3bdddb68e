/*
 * Selects paths by node count alone. The limit itself still passes as short enough: with 1000, a
 * path of 1000 nodes is left out and one of 1001 is selected.
 */
#include "PDFObjectActions/selectors/paths/GOVSelectByPathLength.h"

#include "PDFObjectLayer/elements/GOPathBase.h"

GOVSelectByPathLength::GOVSelectByPathLength(std::int32_t nodes, std::int32_t selectType)
    : GOVClass({.id = 4219, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kShares}),
      nodes_(nodes),
      selectType_(selectType) {
  Ready();
}

bool GOVSelectByPathLength::SelectPathBase(GOPathBase& path) { return path.GetNodeCount() > nodes_; }

const GOVRegistration<GOVSelectByPathLength> kRegisterSelectByPathLength;
