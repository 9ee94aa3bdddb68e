/*
 * Leaves the comparing and writing to the document's SynchronizeMetadata, whose answer decides
 * whether a change is reported.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeMetadataConsistent.h"

#include "PDFObjectLayer/document/GODocument.h"

GOVChangeMetadataConsistent::GOVChangeMetadataConsistent(bool allowMultipleAuthors)
    : GOVClass({.id = 4382,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument}),
      allowMultipleAuthors_(allowMultipleAuthors) {
  Ready();
}

GOVEdit::Result GOVChangeMetadataConsistent::ChangeDocument(GODocument& document) {
  // The setting is handed on as it is; nothing here looks at the authors.
  return Changed(document.SynchronizeMetadata(allowMultipleAuthors_));
}

const GOVRegistration<GOVChangeMetadataConsistent> kRegisterChangeMetadataConsistent;
