/*
 * Sends one completing visitor through the document's file specifications. Its HasChanged covers
 * the whole pass, so it is asked only after VisitFileSpecs has returned.
 */
#include "PDFObjectActions/fixes/document/GOVChangeFileSpecKeys.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVChangeFileSpecKeys::GOVChangeFileSpecKeys()
    : GOVClass({.name = kName, .finding = kFinding, .certify = GOVCertify::kMetadata, .kinds = GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangeFileSpecKeys::ChangeDocument(GODocument& document) {
  GAVCompleteFileSpecs specs;
  GOVDocumentFacts::Of(document.GetGADocRef())->VisitFileSpecs(specs);
  return Changed(specs.HasChanged());
}
