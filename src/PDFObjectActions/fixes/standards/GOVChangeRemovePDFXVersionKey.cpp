/*
 * Sets up a document-wide fix around GOVRemovePDFXKey, the same helper that the PDF/X version key
 * fix calls to withdraw a claim. Changed makes the result from what it returns.
 */
#include "PDFObjectActions/fixes/standards/GOVChangeRemovePDFXVersionKey.h"

#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"

GOVChangeRemovePDFXVersionKey::GOVChangeRemovePDFXVersionKey()
    : GOVClass({.id = 4800,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangeRemovePDFXVersionKey::ChangeDocument(GODocument& document) {
  return Changed(GOVRemovePDFXKey(document));
}

const GOVRegistration<GOVChangeRemovePDFXVersionKey> kRegisterChangeRemovePDFXVersionKey;
