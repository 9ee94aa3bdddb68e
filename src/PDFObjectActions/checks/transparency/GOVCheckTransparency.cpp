/*
 * Sets up the check around a selector of transparency, to which it hands its three options
 * unchanged, and gives entries of older reports their text.
 */
#include "PDFObjectActions/checks/transparency/GOVCheckTransparency.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckTransparency::GOVCheckTransparency(bool fillOverprints, bool strokeOverprints, bool hasSpotColor)
    : GOVClass({.id = 3004,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents | GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares},
               std::make_unique<GOVSelectTransparency>(fillOverprints, strokeOverprints, hasSpotColor)) {
  Ready();
}

void GOVCheckTransparency::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kCountTag = 8;
  // Entries without this tag get no text here.
  if (entry.Has(kCountTag)) entry.PutAtObject(kReadout.ToString());
}

const GOVRegistration<GOVCheckTransparency> kRegisterCheckTransparency;
