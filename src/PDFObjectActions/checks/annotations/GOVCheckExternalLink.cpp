/*
 * Sets up and registers the check for external links, whose choice is left to a selector.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckExternalLink.h"

GOVCheckExternalLink::GOVCheckExternalLink(std::int32_t types)
    : GOVClass({.id = 3182,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}),
      types_(types) {
  // Comes after types_ is set, which FieldsChanged reads.
  Ready();
}

const GOVRegistration<GOVCheckExternalLink> kRegisterCheckExternalLink;
