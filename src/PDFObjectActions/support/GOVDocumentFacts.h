#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "pdf-core/objects/GAStream.h"

class GADoc;
class GAVisitor;

// What the checks of a document want to know of all objects below its catalog, from one walk. The answer is kept until
// any PDF object changes, or the document is saved or closed.
struct GOVDocumentFacts {
  static std::shared_ptr<const GOVDocumentFacts> Of(const GADoc& doc);
  // Shows the visitor each of these, and nothing below them.
  void VisitMetadataStreams(GAVisitor& visitor) const;
  void VisitFilterExamples(GAVisitor& visitor) const;

  std::vector<GAStream> metadataStreams;
  std::vector<GAStream> filterExamples;  // for each kind of filter in use, the first stream that has it
};
