/*
 * Lets a counting visitor go through the document's metadata streams when the run ends and turns a
 * count above zero into one finding.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFAXMPSchemas.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

GOVCheckPDFAXMPSchemas::GOVCheckPDFAXMPSchemas(GOPDFXSupport::StandardCode standard)
    : GOVClass({.id = 4613,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}),
      standard_(standard) {
  Ready();
}

void GOVCheckPDFAXMPSchemas::CheckEndVisitDocument(GODocument& document) {
  // Only kPDFA2 selects the rules of PDF/A-2; every other standard code is counted by those of
  // PDF/A-1.
  GAVCheckPDFAXMPSchemas counter(standard_ == GOPDFXSupport::kPDFA2 ? GOPDFAStandard::kPDFA2 : GOPDFAStandard::kPDFA1);
  GOVDocumentFacts::Of(document.GetGADocRef())->VisitMetadataStreams(counter);
  // A count of three gives one finding whose Occurrences is 3, not three findings.
  if (counter.GetCount() > 0) Finding().Value("Occurrences", counter.GetCount());
}

const GOVRegistration<GOVCheckPDFAXMPSchemas> kRegisterCheckPDFAXMPSchemas;
