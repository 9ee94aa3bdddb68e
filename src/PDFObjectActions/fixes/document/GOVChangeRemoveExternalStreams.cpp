/*
 * Replaces streams whose data lie in another file by streams that hold those bytes, once the visit
 * of the document ends. GOVReplaceStreams calls EmbedExternalFile for the streams; a null stream
 * from it means that the old one stays.
 */
#include "PDFObjectActions/fixes/document/GOVChangeRemoveExternalStreams.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectActions/support/GOVReplaceStreams.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/visitors/GAFileSpecVisitors.h"

namespace {

// A file that is not there leaves its stream as it is; so does one that may not be read, with a failure.
GAStream EmbedExternalFile(const GAStream& stream) {
  const GADict old = stream.GetDict();
  if (!GAVCheckExternalStreams::HasExternalFile(old)) return GAStream();
  const GADoc doc = stream.GetDoc();
  std::unique_ptr<GInStream> data;
  try {
    // Needs the document's own path, since the files are looked for in its folder.
    data = GAOpenExternalFile(old, doc.GetPathName());
  } catch (const GException& failure) {
    if (failure.GetCode() == GACode::kExternalFileOutside) throw;
    return GAStream();
  }
  GTable<GAFilter> filters;
  // The data go in under the filters of the stream; nothing is decoded or encoded here.
  stream.GetFilterChain(filters);
  return GOVStreamWithData(stream, *data, filters);
}

}  // namespace

GOVChangeRemoveExternalStreams::GOVChangeRemoveExternalStreams()
    : GOVClass({.id = 4320,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata | GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument,
                .changes = GOVFacts::kFilters}) {}

GOVChange::Result GOVChangeRemoveExternalStreams::ChangeEndVisitDocument(GODocument& document) {
  const std::int32_t count = GOVReplaceStreams(document, GetExceptionHandler(), EmbedExternalFile);
  if (count == 0) return kUnchanged;
  // The key must be spelt like the placeholder in kFinding; with 3 streams embedded, the text
  // shows 3 there.
  Finding().Value("Occurences", count);
  return kChanged;
}

const GOVRegistration<GOVChangeRemoveExternalStreams> kRegisterChangeRemoveExternalStreams;
