/*
 * At the end of the document a counting visitor is led through its metadata streams, and a count
 * above zero is reported in a single finding.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckDeprecatedXMPAttr.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

GOVCheckDeprecatedXMPAttr::GOVCheckDeprecatedXMPAttr()
    : GOVClass({.id = 4387,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}) {}

void GOVCheckDeprecatedXMPAttr::CheckEndVisitDocument(GODocument& document) {
  // Local to the call, so the count starts anew with each document and nothing has to be reset
  // between runs.
  GAVCheckDeprecatedXMPAttr counter;
  GOVDocumentFacts::Of(document.GetGADocRef())->VisitMetadataStreams(counter);
  if (counter.GetCount() > 0) Finding().Value("Occurrences", counter.GetCount());
}

const GOVRegistration<GOVCheckDeprecatedXMPAttr> kRegisterCheckDeprecatedXMPAttr;
