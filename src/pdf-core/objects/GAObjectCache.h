#pragma once

#include <cstdint>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "pdf-core/objects/GADoc.h"

struct GADocDidSaveMessage;

// Something derived from a document's objects that is worth keeping. While the document is saved or closed its objects
// change under it: the cache is off then, keeps nothing, and is told so.
class GAObjectCache {
 public:
  explicit GAObjectCache(const GADoc& doc);
  GAObjectCache(const GAObjectCache&) = delete;
  GAObjectCache& operator=(const GAObjectCache&) = delete;
  virtual ~GAObjectCache();

  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled);
  const GADoc& GetDocument() const { return doc_; }

 protected:
  virtual void OnEnabledChanged() = 0;

 private:
  friend class GAObjectCacheRegistry;

  bool enabled_;
  GADoc doc_;
  std::uint64_t serial_ = 0;  // its place in the registry
};

// One object, computed when it is first asked for.
class GACachedObject : public GAObjectCache, public GRefCount {
 public:
  using GAObjectCache::GAObjectCache;
  GAObject GetValue();

 protected:
  void OnEnabledChanged() override;
  virtual GAObject ComputeValue() = 0;

 private:
  GAObject value_;
};

// Switches the caches of each document off and on. Documents and caches are known by identity only: nobody is kept
// alive.
class GAObjectCacheRegistry final : private GReceiver<GADoc>, private GReceiver<GADocDidSaveMessage> {
 public:
  static GAObjectCacheRegistry* GetInstance();
  static void Create();
  static void Destroy();

  void Register(GAObjectCache& cache);
  void Unregister(GAObjectCache& cache);
  bool IsDocumentActive(const GADoc& doc) const { return suspended_.count(doc.GetImp()) == 0; }
  void SetDocumentEnabled(const GADoc& doc, bool enabled);

 private:
  GAObjectCacheRegistry();
  void Receive(std::intptr_t key, const GADoc& doc) override;
  void Receive(std::intptr_t key, const GADocDidSaveMessage& message) override;

  std::unordered_set<const GAObjectImp*> suspended_;
  std::unordered_map<const GAObjectImp*, std::map<std::uint64_t, GAObjectCache*>> caches_;
  std::uint64_t registered_ = 0;
};
