/*
 * Tells whether a signature would outlast the next save, and selects a document and its objects
 * only while there is none to keep.
 */
#include "PDFObjectActions/support/standards/GOVKeptSignature.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

bool GOVIsSignedByOthers(const GADoc& doc) {
  const GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  for (const auto& field : GODigitalSignatureSupport::GetSignedFields(doc)) {
    // Without a workflow no signature can be told to be that of a history, so each one counts.
    if (!workflow || !workflow->IsHistorySignature(*field)) return true;
  }
  return false;
}

bool GOVKeepsSignature(const GADoc& doc) { return !doc.IsModified() && GOVIsSignedByOthers(doc); }

bool GOVSelectWithoutKeptSignature::SelectDocument(GODocument& document) {
  return !(*isKept_ = GOVKeepsSignature(document.GetGADocRef()));
}

// The answer can only turn from kept to not kept here: once the document is modified, its objects
// are selected.
bool GOVSelectWithoutKeptSignature::SelectObject(GOObject&) {
  *isKept_ = *isKept_ && !GOContextStack::GetCurrentDocument()->GetGADocRef().IsModified();
  return !*isKept_;
}
