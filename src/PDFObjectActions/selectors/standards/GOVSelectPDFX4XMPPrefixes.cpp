/*
 * Selects a document as soon as GOVXMPRules finds one wrong namespace prefix in its XMP metadata;
 * if it finds none, the document isn't selected.
 */
#include "PDFObjectActions/selectors/standards/GOVSelectPDFX4XMPPrefixes.h"

#include "PDFObjectActions/support/metadata/GOVXMPRules.h"

GOVSelectPDFX4XMPPrefixes::GOVSelectPDFX4XMPPrefixes()
    : GOVClass({.id = 4413, .name = kName, .certify = GOVCertify::kXMP, .barrier = GOVBarrier::kShares}) {}

bool GOVSelectPDFX4XMPPrefixes::Judge(GODocument& document) {
  return !GOVXMPRules::FindWrongPrefixes(document).empty();
}

const GOVRegistration<GOVSelectPDFX4XMPPrefixes> kRegisterSelectPDFX4XMPPrefixes;
