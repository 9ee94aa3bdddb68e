/*
 * Reports a document when its XMP entry MetadataDate is empty; the check has no settings.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataDate.h"

#include "PDFObjectLayer/document/GODocument.h"

GOVCheckMetadataDate::GOVCheckMetadataDate()
    : GOVClass({.id = 4398,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckMetadataDate::CheckDocument(GODocument& document) {
  // Only emptiness is tested here, not whether the value is a valid date.
  if (document.GetXMPInfoEntry("MetadataDate"_name).IsEmpty()) Finding();
}

const GOVRegistration<GOVCheckMetadataDate> kRegisterCheckMetadataDate;
