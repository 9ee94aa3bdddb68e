/*
 * Builds and registers the selector that judges a whole document by its version keys for one
 * standard.
 */
#include "PDFObjectActions/selectors/standards/GOVSelectPDFXVersionKey.h"

GOVSelectPDFXVersionKey::GOVSelectPDFXVersionKey(GOPDFXSupport::StandardCode standard)
    : GOVClass({.certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}), standard_(standard) {
  Ready();
}

const GOVRegistration<GOVSelectPDFXVersionKey> kRegisterSelectPDFXVersionKey;
