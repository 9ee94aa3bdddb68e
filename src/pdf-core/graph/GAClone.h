#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "pdf-core/objects/GAObjectKey.h"

// What becomes of a child when its container is copied.
enum GACloneAction : std::int32_t {
  kGACopy = 0,
  kGAShare = 1,    // an indirect child stays the same object, a direct one is copied
  kGAReplace = 3,  // by the strategy's replacement
  kGAOmit = 4,     // any other value does the same
};

// Drives the copying of object graphs and remembers what was copied to what, so that shared objects stay shared and
// cycles end. One kept for several copies needs ResetFirstMapping before each.
class GACloneStrategy {
 public:
  GACloneStrategy() = default;
  GACloneStrategy(const GACloneStrategy&) = delete;
  GACloneStrategy& operator=(const GACloneStrategy&) = delete;
  virtual ~GACloneStrategy();

  virtual std::int32_t GetObjectAction(const GAObject& element) = 0;
  virtual std::int32_t GetEntryAction(const GInternedName& key, const GAObject& value) = 0;
  virtual GAObject GetObjectReplacement(const GAObject& element);
  virtual GAObject GetEntryReplacement(const GInternedName& key, const GAObject& value);

  // Remembers indirect sources, and the first source whatever it is.
  virtual void AddMapping(const GAObject& source, const GAObject& copy);
  virtual void RemoveMapping(const GAObject& source);
  virtual bool FindClone(const GAObject& source, GAObject& copy);
  void ResetFirstMapping() { first_ = true; }

  // For containers: `fill` copies the children of one that was just made and recorded. Chains of any length are safe:
  // far down it waits until the outermost copy comes to it.
  template <class Fill>
  void FillCopy(Fill&& fill) {
    if (depth_ == kMaxDepth) {
      pending_.emplace_back(std::forward<Fill>(fill));
      return;
    }
    const Level level(*this);
    fill();
    if (depth_ == 1) FillPending();
  }

 private:
  static constexpr std::int32_t kMaxDepth = 200;
  struct Level {
    explicit Level(GACloneStrategy& owner) : strategy(owner) { ++strategy.depth_; }
    ~Level() {
      if (--strategy.depth_ == 0) strategy.pending_.clear();  // what a failure left
    }
    GACloneStrategy& strategy;
  };
  void FillPending();

  std::unordered_map<GAObjectKey, GAObjectKey> copies_;
  bool first_ = true;
  std::int32_t depth_ = 0;
  std::list<std::function<void()>> pending_;
};

// Copies everything reachable.
class GADeepCloneStrategy : public GACloneStrategy {
 public:
  std::int32_t GetObjectAction(const GAObject&) override { return kGACopy; }
  std::int32_t GetEntryAction(const GInternedName&, const GAObject&) override { return kGACopy; }
};

// Copies the direct structure, shares indirect objects.
class GAShallowCloneStrategy final : public GACloneStrategy {
 public:
  std::int32_t GetObjectAction(const GAObject&) override { return kGAShare; }
  std::int32_t GetEntryAction(const GInternedName&, const GAObject&) override { return kGAShare; }
};

// Shares indirect objects except those given and the values of the keys given, which are copied.
class GACloneKeepStrategy final : public GACloneStrategy {
 public:
  void AddCopyKey(const GInternedName& key) { keys_.insert(key); }
  void AddCopyObject(const GAObject& object) { objects_.insert(object); }
  std::int32_t GetObjectAction(const GAObject& element) override {
    return objects_.count(element) ? kGACopy : kGAShare;
  }
  std::int32_t GetEntryAction(const GInternedName& key, const GAObject& value) override {
    return keys_.count(key) ? kGACopy : GetObjectAction(value);
  }

 private:
  std::unordered_set<GAObject> objects_;
  std::unordered_set<GInternedName> keys_;
};
