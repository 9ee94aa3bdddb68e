/*
 * Replaces metadata streams that name a filter by streams with the decoded data and no filter.
 * WithoutFilters judges a single stream, GOVReplaceStreams applies it across the document at the
 * end of the visit, and a count above zero is reported as a change.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeMetadataFilters.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectActions/support/GOVReplaceStreams.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/filters/GAFilter.h"

namespace {

GAStream WithoutFilters(const GAStream& stream) {
  // An empty stream is the answer for whatever needs no replacement.
  if (!GOXMPMetadata::IsMetadataStream(stream) || !stream.GetDict().Contains("Filter"_name)) return GAStream();
  const std::unique_ptr<GInStream> data = stream.GetInStream(true);
  if (!data) throw GSimpleException(GErrorCode::kInvalidData);
  return GOVStreamWithData(stream, *data, {});
}

}  // namespace

GOVChangeMetadataFilters::GOVChangeMetadataFilters()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .changes = GOVFacts::kFilters}) {}

GOVChange::Result GOVChangeMetadataFilters::ChangeEndVisitDocument(GODocument& document) {
  return Changed(GOVReplaceStreams(document, GetExceptionHandler(), WithoutFilters, /*withMetadata=*/true) > 0);
}
