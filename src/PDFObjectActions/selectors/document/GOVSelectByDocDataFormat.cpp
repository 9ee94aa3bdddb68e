/*
 * Answers for a whole document from the facts kept about its underlying PDF document.
 */
#include "PDFObjectActions/selectors/document/GOVSelectByDocDataFormat.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVSelectByDocDataFormat::GOVSelectByDocDataFormat(Format format)
    : GOVClass({.id = 4224, .name = kName, .certify = GOVCertify::kDocumentEncoding, .barrier = GOVBarrier::kShares}),
      format_(format) {
  Ready();
}

bool GOVSelectByDocDataFormat::Judge(GODocument& document) {
  // Comparing two truth values serves both formats: with kBinary set, a document that is not ASCII
  // gives false == false and is selected.
  return GOVDocumentFacts::Of(document.GetGADocRef())->IsASCII() == (format_ == kASCII);
}

const GOVRegistration<GOVSelectByDocDataFormat> kRegisterSelectByDocDataFormat;
