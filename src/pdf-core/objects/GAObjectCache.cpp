/*
 * Keeps values derived from a document's objects and switches this off while the document is saved
 * or closed. A cache enters itself in the registry when built and leaves it when destroyed; the
 * registry turns the document's signals into SetEnabled calls. Without a registry a cache starts
 * disabled.
 */
#include "pdf-core/objects/GAObjectCache.h"

#include <memory>

#include "pdf-core/objects/GADocMessages.h"

namespace {

std::unique_ptr<GAObjectCacheRegistry>& Instance() {
  // The holder is never destroyed, so caches that go during static destruction can still ask for
  // it.
  static auto& instance = *new std::unique_ptr<GAObjectCacheRegistry>;
  return instance;
}

}  // namespace

GAObjectCache::GAObjectCache(const GADoc& doc) : doc_(doc) {
  GAObjectCacheRegistry* registry = GAObjectCacheRegistry::GetInstance();
  // Set directly, not through SetEnabled: OnEnabledChanged is still pure virtual while this
  // constructor runs. A cache made during a save starts disabled.
  enabled_ = registry && registry->IsDocumentActive(doc);
  if (registry) registry->Register(*this);
}

GAObjectCache::~GAObjectCache() {
  if (GAObjectCacheRegistry* registry = GAObjectCacheRegistry::GetInstance()) registry->Unregister(*this);
}

void GAObjectCache::SetEnabled(bool enabled) {
  if (enabled == enabled_) return;
  enabled_ = enabled;
  OnEnabledChanged();
}

GAObject GACachedObject::GetValue() {
  if (!IsEnabled()) return ComputeValue();
  // The null object is a valid handle and is kept; an empty result is not, and is computed again
  // at the next call.
  if (!value_.IsValid()) value_ = ComputeValue();
  return value_;
}

void GACachedObject::OnEnabledChanged() {
  if (!IsEnabled()) value_.Reset();
}

GAObjectCacheRegistry* GAObjectCacheRegistry::GetInstance() { return Instance().get(); }
void GAObjectCacheRegistry::Create() { Instance().reset(new GAObjectCacheRegistry); }
void GAObjectCacheRegistry::Destroy() { Instance().reset(); }

GAObjectCacheRegistry::GAObjectCacheRegistry() {
  GReceiver<GADoc>::Subscribe(kGAStateGoes);
  GReceiver<GADoc>::Subscribe(kGADidClose);
  GReceiver<GADocDidSaveMessage>::Subscribe(kGADidSave);
}

void GAObjectCacheRegistry::Register(GAObjectCache& cache) {
  // Serials grow from 1, so a document's map runs in order of registration and a walk can start
  // from 0.
  cache.serial_ = ++registered_;
  caches_[cache.GetDocument().GetImp()].emplace(cache.serial_, &cache);
}

void GAObjectCacheRegistry::Unregister(GAObjectCache& cache) {
  const auto found = caches_.find(cache.GetDocument().GetImp());
  if (found == caches_.end()) return;
  const auto entry = found->second.find(cache.serial_);
  if (entry != found->second.end() && entry->second == &cache) found->second.erase(entry);
  if (found->second.empty()) caches_.erase(found);
}

void GAObjectCacheRegistry::SetDocumentEnabled(const GADoc& doc, bool enabled) {
  if (enabled) {
    suspended_.erase(doc.GetImp());
  } else {
    suspended_.insert(doc.GetImp());
  }
  // A cache that is told may take others with it, and the table goes with its last one.
  for (std::uint64_t told = 0;;) {
    const auto found = caches_.find(doc.GetImp());
    if (found == caches_.end()) return;
    // The walk goes on by serial because an iterator might not survive the call: with 3, 5 and 8
    // registered and 3 told, the next is 5, or 8 if 5 has gone meanwhile.
    const auto next = found->second.upper_bound(told);
    if (next == found->second.end()) return;
    told = next->first;
    next->second->SetEnabled(enabled);
  }
}

void GAObjectCacheRegistry::Receive(std::intptr_t key, const GADoc& doc) {
  if (key == kGAStateGoes) {
    SetDocumentEnabled(doc, false);
  } else {
    // Caches still in the map are not told and keep their state; their own Unregister later finds
    // nothing. Both tables are keyed by address, so an entry left behind could be taken for a
    // later document's.
    caches_.erase(doc.GetImp());
    suspended_.erase(doc.GetImp());
  }
}

void GAObjectCacheRegistry::Receive(std::intptr_t, const GADocDidSaveMessage& message) {
  SetDocumentEnabled(message.doc, true);
}
