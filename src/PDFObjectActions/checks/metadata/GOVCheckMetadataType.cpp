/*
 * Has the XMP type registry compare a document's properties with their required types and reports
 * each mismatch separately, with the property's name and the type it should have.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataType.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/metadata/GotXMPTypeRegistry.h"

GOVCheckMetadataType::GOVCheckMetadataType()
    : GOVClass({.id = 4746,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckMetadataType::CheckDocument(GODocument& document) {
  const GOXMPMetadata* xmp = document.GetXMPSnapshot();
  // Without XMP metadata there are no properties to judge, so nothing is reported.
  if (!xmp) return;
  for (const auto& [name, type, isMendedByWriting] : GotXMPTypeRegistry().FindInvalidProperties(*xmp)) {
    SeparateFinding()
        .Value("MetadataProperty", GBuffer::FromStdString(name))
        .Value("RequiredType", GBuffer::FromStdString(type));
  }
}

const GOVRegistration<GOVCheckMetadataType> kRegisterCheckMetadataType;
