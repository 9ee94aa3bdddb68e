#include "PDFObjectActions/fixes/standards/GOVChangeFileStructure.h"

#include "PDFObjectActions/checks/document/GOVCheckFileEnds.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFAFileStructure.h"
#include "PDFObjectActions/selectors/document/GOVSelectHeaderGarbage.h"
#include "PDFObjectActions/support/standards/GOVKeptSignature.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/security/GADocSaveParams.h"

GOVChangeFileStructure::GOVChangeFileStructure(GOPDFXSupport::StandardCode standard)
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument | GOVKinds::kAllContents}),
      standard_(standard) {}

bool GOVChangeFileStructure::IsWellWritten(GODocument& document) const {
  const GADoc& doc = document.GetGADocRef();
  if (!doc.GetPDFFile()) return true;
  if (document.WasRepairedOnOpen() || GOVSelectHeaderGarbage().Judge(document)) return false;
  if (!IsPDFA()) return true;
  return !GOVSelectHighASCIIBytesInHeader().Judge(document) && !GOVCheckTrailingGarbage::HasGarbage(doc) &&
         GOVCheckPDFAFileStructure::IsWellWritten(doc, standard_);
}

GOVEdit::Result GOVChangeFileStructure::ChangeDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  if ((doc.GetIntSetting() & kGASaveAnew) != 0 || IsWellWritten(document) || GOVIsSignedByOthers(doc)) {
    return kUnchanged;
  }
  doc.SetIntSetting(doc.GetIntSetting() | kGASaveAnew);
  doc.SetModified(true);
  return Changed();
}

GOVEdit::Result GOVChangeFileStructure::ChangeBeginContent(GOContent& content) {
  const bool isAtFault = content.HasSyntaxIssue(GOContentSyntaxIssue::kNestingTooDeep) ||
                         content.HasSyntaxIssue(GOContentSyntaxIssue::kUnknownOperator) ||
                         content.HasSyntaxIssue(GOContentSyntaxIssue::kPropertiesMissing);
  if (!IsPDFA() || !isAtFault || content.IsModified() || !content.IsComplete()) return kUnchanged;
  content.SetModified();
  return Changed();
}

bool GOVSelectKeptBytes::Judge(GODocument& document) {
  return (document.GetGADocRef().GetIntSetting() & kGASaveAnew) == 0;
}
