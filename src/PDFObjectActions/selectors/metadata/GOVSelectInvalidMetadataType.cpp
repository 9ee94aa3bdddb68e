/*
 * Judges a whole document by its XMP snapshot. The type registry lists the properties whose values
 * do not fit, and one of them is enough to select the document; without a snapshot it is not
 * selected.
 */
#include "PDFObjectActions/selectors/metadata/GOVSelectInvalidMetadataType.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/metadata/GotXMPTypeRegistry.h"

GOVSelectInvalidMetadataType::GOVSelectInvalidMetadataType()
    : GOVClass({.id = 4745, .name = kName, .certify = GOVCertify::kDocumentInfo, .barrier = GOVBarrier::kShares}) {}

bool GOVSelectInvalidMetadataType::Judge(GODocument& document) {
  const GOXMPMetadata* xmp = document.GetXMPSnapshot();
  return xmp && !GotXMPTypeRegistry().FindInvalidProperties(*xmp).empty();
}

const GOVRegistration<GOVSelectInvalidMetadataType> kRegisterSelectInvalidMetadataType;
