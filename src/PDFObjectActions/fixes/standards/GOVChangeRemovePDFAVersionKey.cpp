/*
 * Sets up a fix that works on the document as a whole. ChangeDocument hands the removal to
 * GOVRemovePDFAKey and lets Changed turn the outcome into the fix's result.
 */
#include "PDFObjectActions/fixes/standards/GOVChangeRemovePDFAVersionKey.h"

#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"

GOVChangeRemovePDFAVersionKey::GOVChangeRemovePDFAVersionKey()
    : GOVClass({.id = 4799,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangeRemovePDFAVersionKey::ChangeDocument(GODocument& document) {
  return Changed(GOVRemovePDFAKey(document));
}

const GOVRegistration<GOVChangeRemovePDFAVersionKey> kRegisterChangeRemovePDFAVersionKey;
