/*
 * Has the workflow interface remove all certificates from a document that it recognises as its
 * own, and reports success or failure.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeRemoveVWInfo.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

GOVChangeRemoveVWInfo::GOVChangeRemoveVWInfo()
    : GOVClass(
          {.id = 2101, .name = kName, .finding = kFinding, .readout = kReadout, .certify = GOVCertify::kVeltracePDF}) {}

GOVEdit::Result GOVChangeRemoveVWInfo::ChangeDocument(GODocument& document) {
  // Comes before any look at the document, so this mode reports a change for each one it is given.
  if (reportOnly_) return Changed();
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  const GADoc& doc = document.GetGADocRef();
  if (!workflow || !workflow->IsVeltraceDocument(doc)) return kUnchanged;
  workflow->RemoveAllCertificates(doc);
  // Asking again is what tells success from failure.
  if (!workflow->IsVeltraceDocument(doc)) return Changed();
  Failure(kFailure);
  return kUnchanged;
}

const GOVRegistration<GOVChangeRemoveVWInfo> kRegisterChangeRemoveVWInfo;
