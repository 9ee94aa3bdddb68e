/*
 * Tests XMP packets in two passes that share a map of results. During the visit, the packets of
 * the root, pages, XObjects and annotations are reported on the object that refers to them. At the
 * end, the document's list of metadata streams supplies those that no visited object led to. The
 * map must therefore live through the whole run and is reset at its start and end.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataWellFormed.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOXObject.h"
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

GOVCheckMetadataWellFormed::GOVCheckMetadataWellFormed()
    : GOVClass({.id = 4402,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = kDefaultKinds | GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}) {}

void GOVCheckMetadataWellFormed::CheckDocument(GODocument& document) {
  CheckMetadataOf(document.GetGADocRef().GetRoot());
}
void GOVCheckMetadataWellFormed::CheckBeginPage(GOPage& page) { CheckMetadataOf(page.GetGAObject()); }
void GOVCheckMetadataWellFormed::CheckXObject(GOXObject& object) {
  CheckMetadataOf(object.GetXObjectResource()->GetDictionary());
}
void GOVCheckMetadataWellFormed::CheckAnnotation(GOAnnotation& annotation) {
  CheckMetadataOf(annotation.GetDictionary());
}

void GOVCheckMetadataWellFormed::CheckMetadataOf(const GADict& dict) {
  const GAObject stream = dict.Get("Metadata"_name);
  // The map spares a second test but not a second finding: two pages that share a malformed stream
  // are both reported.
  if (GOXMPMetadata::IsMetadataStream(stream) && IsMalformed(GAStream::FromObject(stream))) Finding();
}

void GOVCheckMetadataWellFormed::CheckEndVisitDocument(GODocument& document) {
  const auto facts = GOVDocumentFacts::Of(document.GetGADocRef());
  for (const GAStream& stream : facts->metadataStreams) {
    // A stream in the map was met on an object and reported there if malformed. IsMalformed() also
    // adds the stream, so one listed twice is reported once.
    if (!isMalformed_->contains(stream) && IsMalformed(stream)) SeparateFinding();
  }
}

bool GOVCheckMetadataWellFormed::IsMalformed(const GAStream& stream) {
  if (const auto known = isMalformed_->find(stream); known != isMalformed_->end()) return known->second;
  GAVCheckMetadataWellFormed test;
  test.VisitStream(stream);
  // Good results are stored too, because the end pass takes presence in the map, not its value, as
  // the sign that a stream was met.
  return (*isMalformed_)[stream] = test.GetCount() > 0;
}

const GOVRegistration<GOVCheckMetadataWellFormed> kRegisterCheckMetadataWellFormed;
