/*
 * Keeps the table from source to copy that lets one copying run reuse what it has made, and runs
 * the fills that FillCopy put off.
 */
#include "pdf-core/graph/GAClone.h"

GACloneStrategy::~GACloneStrategy() = default;
GAObject GACloneStrategy::GetObjectReplacement(const GAObject&) { return GANull(); }
GAObject GACloneStrategy::GetEntryReplacement(const GInternedName&, const GAObject&) { return GANull(); }

void GACloneStrategy::AddMapping(const GAObject& source, const GAObject& copy) {
  if (first_ || source.IsIndirect()) copies_[GAObjectKey(source)] = GAObjectKey(copy);
  first_ = false;
}

void GACloneStrategy::RemoveMapping(const GAObject& source) { copies_.erase(GAObjectKey(source)); }

bool GACloneStrategy::FindClone(const GAObject& source, GAObject& copy) {
  if (first_ && !source.IsIndirect()) return false;
  const auto found = copies_.find(GAObjectKey(source));
  if (found == copies_.end()) return false;
  copy = found->second.GetObject();
  return true;
}

void GACloneStrategy::FillPending() {
  while (!pending_.empty()) {
    // Taken off the list before it runs, as it may append more. depth_ is still 1 here, so each
    // gets 199 further levels before anything waits again.
    const std::function<void()> next = std::move(pending_.front());
    pending_.pop_front();
    next();
  }
}
