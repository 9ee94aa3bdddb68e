#pragma once

#include "MutatorLayer/profiles/GfmFile.h"
#include "VeltracePDFCoreLayer/manager/GvwStreamFilter.h"
#include "pdf-core/objects/GADoc.h"

// The small PDF file of a session in progress, which each save puts into the document as it then is.
class GvwSessionScratchFile : GNonCopyable {
 public:
  GvwSessionScratchFile();
  ~GvwSessionScratchFile();

  const GADoc& GetDoc() const { return doc_; }
  // After this its objects are others.
  GAStream EmbedAsStream(const GADoc& target, const GvwStreamFilter& filter);

 private:
  const GfmTemporaryFile file_;
  GADoc doc_;
};
