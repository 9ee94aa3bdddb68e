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

  void VisitStream(const GAStream& stream) override {
    if (GOXMPMetadata::IsMetadataStream(stream)) facts_.metadataStreams.push_back(stream);
    GTable<GAFilter> filters;
    stream.GetFilterChain(filters);
    const std::size_t known = filterTypes_.size();
    for (const GAFilter& filter : filters) filterTypes_.insert(filter.GetFilterType());
    if (filterTypes_.size() > known) facts_.filterExamples.push_back(stream);
  }

 private:
  GOVDocumentFacts& facts_;
  std::set<std::int32_t> filterTypes_;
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
    changeCount_ = GAChangeCount::Get();
    return facts_ = facts;
  }

 private:
  void Receive(std::intptr_t, const GADoc& doc) override {
    if (doc != doc_) return;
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
