/*
 * Traverses the document's objects once with a visitor that notes object streams and compressed
 * structure, then decides from these two notes. The PDF/X setting only changes which keys are
 * given to the traversal strategy, not the decision after it.
 */
#include "PDFObjectActions/checks/document/GOVCheckComprObjStreams.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/visitors/GACompressionVisitors.h"

GOVCheckComprObjStreams::GOVCheckComprObjStreams(bool forPDFX)
    : GOVClass({.id = 3242,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      forPDFX_(forPDFX) {
  Ready();
}

// Object streams are reported in any case. Compressed structure alone is reported only while the
// document is unmodified, so a document with that alone gives no finding once it has been changed.
void GOVCheckComprObjStreams::CheckDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  GAVCheckObjectCompression compression;
  GAPartialProcessingStrategy strategy;
  strategy.SelectKey("MetaData"_name);
  if (forPDFX_) strategy.SelectKey("StructTreeRoot"_name);
  {
    // The inner block ends the progress scope with the traversal, before the result is judged.
    const GProgressScope progress(0);
    doc.Traverse(compression, strategy);
  }
  // A changed document is written anew, and then as its objects are marked.
  if (compression.HasObjectStreams() || (compression.HasCompressedStructure() && !doc.IsModified())) Finding();
}

const GOVRegistration<GOVCheckComprObjStreams> kRegisterCheckComprObjStreams;
