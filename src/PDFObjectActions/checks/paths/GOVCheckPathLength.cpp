/*
 * Reports paths with too many nodes. The selector applies the maximum, and CheckPathBase adds the
 * actual node count to each finding.
 */
#include "PDFObjectActions/checks/paths/GOVCheckPathLength.h"

#include "PDFObjectActions/selectors/paths/GOVSelectByPathLength.h"
#include "PDFObjectLayer/elements/GOPathBase.h"

GOVCheckPathLength::GOVCheckPathLength(std::int32_t nodes)
    : GOVClass({.id = 1123,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents | GOVKinds::kClipPath,
                .barrier = GOVBarrier::kShares}),
      nodes_(nodes) {
  Ready();
}

void GOVCheckPathLength::FieldsChanged() { SetSelector(std::make_unique<GOVSelectByPathLength>(nodes_)); }

// Does not compare with nodes_ itself but relies on the selector set in FieldsChanged. The count
// differs from path to path, so it goes with the finding and not into a constant.
void GOVCheckPathLength::CheckPathBase(GOPathBase& path) { Finding().Value("NumNodes", path.GetNodeCount()); }

void GOVCheckPathLength::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kMaximumTag = 16, kNodesTag = 17;
  // The order is the reverse of the tags: 1200 under tag 17 and 1000 under tag 16 read "(1200) ...
  // more than 1000".
  entry.PutAtObject(kOldFinding.Format(entry.GetInteger(kNodesTag), entry.GetInteger(kMaximumTag)));
}

const GOVRegistration<GOVCheckPathLength> kRegisterCheckPathLength;
