#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "pdf-core/visitors/GAActionVisitors.h"
#include "pdf-core/visitors/GACompressionVisitors.h"
#include "pdf-core/visitors/GAFileSpecVisitors.h"

class GADoc;

// What the checks of a document want to know of all objects below its catalog, from one walk. The answer is kept until
// any PDF object changes, or the document is saved or closed.
struct GOVDocumentFacts {
  static std::shared_ptr<const GOVDocumentFacts> Of(const GADoc& doc);
  // Shows the visitor each of these, and nothing below them.
  void VisitMetadataStreams(GAVisitor& visitor) const;
  void VisitFilterExamples(GAVisitor& visitor) const;
  void VisitFileSpecs(GAVisitor& visitor) const;
  // Whether all data but metadata are 7-bit text, as the next save writes them.
  bool IsASCII() const;

  std::vector<GAStream> metadataStreams;
  std::vector<GAStream> filterExamples;  // for each kind of filter in use, the first stream that has it
  std::vector<GADict> fileSpecs;         // those that say they are one
  GAVCountActionsByType actions;
  GAVGetUsedDests usedDests;
  GAVCheckExternalStreams externalStreams;
  GAVCheckModernCompression oldFilters{true, false}, oldFiltersOrNone{false, false};
  // Without metadata.
  bool hasBinaryData = false;  // by their filters, or since objects lie in object streams
  std::vector<GAStream> unfilteredStreams;

 private:
  mutable std::optional<bool> isASCII_;
};
