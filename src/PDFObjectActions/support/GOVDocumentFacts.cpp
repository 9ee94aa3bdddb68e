/*
 * Walks all that lies below the root of a document once and fills lists and small visitors with
 * what it meets. A memo holds the facts of one document and gives them out again while the
 * document and the global change count are the same. Whether the data are 7-bit text is settled
 * later, at the first question, from the streams that the walk set aside.
 */
#include "PDFObjectActions/support/GOVDocumentFacts.h"

#include <set>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GAChangeCount.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GADocMessages.h"

namespace {

class DocumentFactsGatherer final : public GAVisitor {
 public:
  explicit DocumentFactsGatherer(GOVDocumentFacts& facts) : facts_(facts) {}

  void VisitDictKey(const GInternedName& key) override {
    isMetadataEntry_ = key == "Metadata"_name;
    facts_.oldFilters.VisitDictKey(key);
    facts_.oldFiltersOrNone.VisitDictKey(key);
  }
  void EndDict(const GADict& dict) override {
    // The last key of a finished dictionary must not mark the object that follows it.
    isMetadataEntry_ = false;
    facts_.oldFilters.EndDict(dict);
    facts_.oldFiltersOrNone.EndDict(dict);
  }
  void VisitDict(const GADict& dict) override {
    facts_.actions.VisitDict(dict);
    facts_.usedDests.VisitDict(dict);
    if (!facts_.hasBinaryData) facts_.hasBinaryData = dict.IsInObjectStream();
    if (GAVCheckFileSpecs::IsFileSpec(dict)) facts_.fileSpecs.push_back(dict);
  }
  void VisitStream(const GAStream& stream) override {
    facts_.externalStreams.VisitStream(stream);
    facts_.oldFilters.VisitStream(stream);
    facts_.oldFiltersOrNone.VisitStream(stream);
    if (GOXMPMetadata::IsMetadataStream(stream)) facts_.metadataStreams.push_back(stream);
    GTable<GAFilter> filters;
    stream.GetFilterChain(filters);
    // A stream becomes an example when its chain grows the set of types. One that brings two new
    // types is listed once, one with known types not at all.
    const std::size_t known = filterTypes_.size();
    for (const GAFilter& filter : filters) filterTypes_.insert(filter.GetFilterType());
    if (filterTypes_.size() > known) facts_.filterExamples.push_back(stream);
    // Up to here metadata count like other streams; only the test for binary data leaves them out.
    if (isMetadataEntry_) return;
    if (filters.IsEmpty()) {
      // The first filter of a chain is the one that made the bytes in the file. ASCII85 around
      // Flate is therefore text, while Flate alone is binary. Unfiltered streams have to be read
      // to know, which waits for IsASCII.
      facts_.unfilteredStreams.push_back(stream);
    } else if (filters[0].GetFilterType() != kGAASCIIHexFilter && filters[0].GetFilterType() != kGAASCII85Filter) {
      facts_.hasBinaryData = true;
    }
  }

 private:
  GOVDocumentFacts& facts_;
  std::set<std::int32_t> filterTypes_;
  bool isMetadataEntry_ = false;  // the next object is the value of a "Metadata" entry
};

// Those of the document that was asked about last.
class DocumentFactsMemo final : private GReceiver<GADoc> {
 public:
  DocumentFactsMemo() { Subscribe(kGAStateGoes); }

  std::shared_ptr<const GOVDocumentFacts> Get(const GADoc& doc) {
    if (doc == doc_ && changeCount_ == GAChangeCount::Get()) return facts_;
    const auto facts = std::make_shared<GOVDocumentFacts>();
    DocumentFactsGatherer gatherer(*facts);
    const GProgressScope progress(0);
    GAVTraverseDeep(gatherer, doc.GetRoot());
    doc_ = doc;
    // Read after the walk, so that a change counted during it does not make the new answer stale
    // at once.
    changeCount_ = GAChangeCount::Get();
    // Callers that still hold the former facts keep them alive through their own shared pointer.
    return facts_ = facts;
  }

 private:
  void Receive(std::intptr_t, const GADoc& doc) override {
    if (doc != doc_) return;
    // Forgetting the document as well makes the next Get walk again instead of returning null.
    facts_.reset();
    doc_ = GADoc();
  }

  GADoc doc_;
  std::uint64_t changeCount_ = 0;
  std::shared_ptr<const GOVDocumentFacts> facts_;
};

}  // namespace

std::shared_ptr<const GOVDocumentFacts> GOVDocumentFacts::Of(const GADoc& doc) {
  return GOKeptUntilStop<DocumentFactsMemo>().Get(doc);
}

void GOVDocumentFacts::VisitMetadataStreams(GAVisitor& visitor) const {
  for (const GAStream& stream : metadataStreams) visitor.VisitStream(stream);
}

void GOVDocumentFacts::VisitFilterExamples(GAVisitor& visitor) const {
  for (const GAStream& stream : filterExamples) visitor.VisitStream(stream);
}

void GOVDocumentFacts::VisitFileSpecs(GAVisitor& visitor) const {
  for (const GADict& spec : fileSpecs) visitor.VisitDict(spec);
}

bool GOVDocumentFacts::IsASCII() const {
  // The facts are handed out as const, so the answer is kept in a mutable member. Streams are read
  // only if the walk found no binary data, since otherwise the answer is already no.
  if (!isASCII_) {
    GAVGetFilterFormatCompr format(true);
    if (!hasBinaryData) {
      for (const GAStream& stream : unfilteredStreams) format.VisitStream(stream);
    }
    isASCII_ = !hasBinaryData && format.IsSevenBit();
  }
  return *isASCII_;
}
