/*
 * Judges a document by its XMP snapshot and selects it if at least one file identifier is missing.
 * Having no snapshot counts as missing them, so such a document is selected too.
 */
#include "PDFObjectActions/selectors/metadata/GOVSelectXMPFileIdentifiers.h"

#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVSelectXMPFileIdentifiers::GOVSelectXMPFileIdentifiers()
    : GOVClass({.id = 4410, .name = kName, .certify = GOVCertify::kXMP, .barrier = GOVBarrier::kShares}) {}

bool GOVSelectXMPFileIdentifiers::Judge(GODocument& document) {
  const GOXMPMetadata* xmp = document.GetXMPSnapshot();
  return !xmp || !GOVXMPRules::FindMissingFileIdentifiers(*xmp).empty();
}

const GOVRegistration<GOVSelectXMPFileIdentifiers> kRegisterSelectXMPFileIdentifiers;
