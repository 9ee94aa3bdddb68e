/*
 * Builds the selector around its own copy of the given rules, which is in place before Ready()
 * runs, and registers it.
 */
#include "PDFObjectActions/selectors/metadata/GOVSelectMetadataConsistent.h"

GOVSelectMetadataConsistent::GOVSelectMetadataConsistent(const GOVMetadataConsistency& rules)
    : GOVClass({.id = 4380, .name = kName, .certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}),
      rules_(rules) {
  Ready();
}

const GOVRegistration<GOVSelectMetadataConsistent> kRegisterSelectMetadataConsistent;
