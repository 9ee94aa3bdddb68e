/*
 * Counts the metadata streams that have a filter when the visit of the document ends, and reports
 * them in one finding that carries the number.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataFilter.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

GOVCheckMetadataFilter::GOVCheckMetadataFilter()
    : GOVClass({.id = 4384,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}) {}

void GOVCheckMetadataFilter::CheckEndVisitDocument(GODocument& document) {
  // A new counter for each call, so that no count is carried over from one document to the next.
  GAVCheckMetadataFilter counter;
  GOVDocumentFacts::Of(document.GetGADocRef())->VisitMetadataStreams(counter);
  if (counter.GetCount() > 0) Finding().Value("Occurences", counter.GetCount());
}

const GOVRegistration<GOVCheckMetadataFilter> kRegisterCheckMetadataFilter;
