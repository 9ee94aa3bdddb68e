/*
 * Keeps the record of visited objects that ends cycles in a walk, and the lists by which a partial
 * walk leaves things out.
 */
#include "pdf-core/graph/GAProcessing.h"

GAProcessingStrategy::~GAProcessingStrategy() = default;

void GAProcessingStrategy::MarkVisited(const GAObject& object) {
  if (!first_ && !object.IsIndirect()) return;
  // Only the first object gets here when direct. From then on IsProcessed looks direct objects up
  // too, so a way back to the start is noticed.
  hasDirect_ = hasDirect_ || !object.IsIndirect();
  first_ = false;
  processed_.insert(GAObjectKey(object));
}

bool GAProcessingStrategy::IsProcessed(const GAObjectKey& key) const { return processed_.count(key) != 0; }

bool GAPartialProcessingStrategy::ShouldEnter(const GAObject& object) { return excluded_.count(object) == 0; }

bool GAPartialProcessingStrategy::ShouldEnterEntry(const GInternedName& key, const GAObject& value) {
  if ((keys_.count(key) != 0) != inclusive_) return false;
  return !checkValues_ || ShouldEnter(value);
}

void GAPartialProcessingStrategy::MarkProcessed(const GAObject& object) { excluded_.insert(object); }
void GAPartialProcessingStrategy::Select(const GInternedName& key) { keys_.insert(key); }
