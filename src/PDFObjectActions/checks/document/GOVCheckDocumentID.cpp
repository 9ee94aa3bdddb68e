/*
 * Reads both parts of the file identifier and reports the document if either is empty.
 */
#include "PDFObjectActions/checks/document/GOVCheckDocumentID.h"

#include "PDFObjectLayer/document/GODocument.h"

GOVCheckDocumentID::GOVCheckDocumentID()
    : GOVClass({.id = 4316,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP | GOVCertify::kDocumentInfo,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckDocumentID::CheckDocument(GODocument& document) {
  // A repaired identifier ends the check before its parts are looked at, so such a document gives
  // no finding here.
  if (document.IsFileIDRepaired()) return;
  GBuffer first, second;
  document.GetFileID(first, second);
  if (first.IsEmpty() || second.IsEmpty()) Finding();
}

const GOVRegistration<GOVCheckDocumentID> kRegisterCheckDocumentID;
