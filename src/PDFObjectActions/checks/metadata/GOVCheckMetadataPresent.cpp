/*
 * Looks up the Metadata entry in the document's root dictionary and reports the document unless it
 * is a stream.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataPresent.h"

#include "PDFObjectLayer/document/GODocument.h"

GOVCheckMetadataPresent::GOVCheckMetadataPresent()
    : GOVClass({.id = 4734,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckMetadataPresent::CheckDocument(GODocument& document) {
  // Testing the type covers both a missing entry and one of another type.
  if (!document.GetGADocRef().GetRoot().Get("Metadata"_name).Is(kGAStream)) Finding();
}

const GOVRegistration<GOVCheckMetadataPresent> kRegisterCheckMetadataPresent;
