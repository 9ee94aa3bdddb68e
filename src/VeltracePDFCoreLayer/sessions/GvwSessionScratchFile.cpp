/*
 * Holds a document with one blank page and turns it into a stream for another document by way of a
 * temporary file.
 */
#include "VeltracePDFCoreLayer/sessions/GvwSessionScratchFile.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/security/GADocSaveParams.h"

GvwSessionScratchFile::GvwSessionScratchFile() : file_("ActSes_XXXXX.pdf") {
  doc_.Open();
  GODocument document(doc_);
  document.EnsureCatalogStructure();
  document.InsertBlankPage(0, {0, 0, 500, 500});
}

GvwSessionScratchFile::~GvwSessionScratchFile() { doc_.Close(); }

GAStream GvwSessionScratchFile::EmbedAsStream(const GADoc& target, const GvwStreamFilter& filter) {
  const GProgressScope progress(0);
  // The filter reads the file on disk, so the document must be written there first.
  doc_.Save(GADocSaveParams(GADocSaveParams::kMerge, file_.GetPath()));
  GFileInStream in(file_.GetPath());
  return filter.MakeStream(target, in);
}
