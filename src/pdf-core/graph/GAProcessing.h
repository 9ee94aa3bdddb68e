#pragma once

#include <unordered_set>

#include "pdf-core/objects/GAObjectKey.h"

// Tells a walk what to enter and remembers the indirect objects it has visited, which ends cycles and visits shared
// objects once. A strategy used for two walks skips in the second what the first visited.
class GAProcessingStrategy {
 public:
  GAProcessingStrategy() = default;
  GAProcessingStrategy(const GAProcessingStrategy&) = delete;
  GAProcessingStrategy& operator=(const GAProcessingStrategy&) = delete;
  virtual ~GAProcessingStrategy();

  virtual bool ShouldEnter(const GAObject& object) = 0;
  virtual bool ShouldEnterEntry(const GInternedName& key, const GAObject& value) = 0;
  // Remembers indirect objects, and the very first object whatever it is.
  void MarkVisited(const GAObject& object);
  bool IsProcessed(const GAObjectKey& key) const;
  bool IsProcessed(const GAObject& object) const {
    return (hasDirect_ || object.IsIndirect()) && IsProcessed(GAObjectKey(object));
  }

 private:
  std::unordered_set<GAObjectKey> processed_;
  bool first_ = true, hasDirect_ = false;
};

class GADeepProcessingStrategy final : public GAProcessingStrategy {
 public:
  bool ShouldEnter(const GAObject&) override { return true; }
  bool ShouldEnterEntry(const GInternedName&, const GAObject&) override { return true; }
};

// Leaves out given objects, and the values of given keys (or, with an inclusive list, of all others).
class GAPartialProcessingStrategy : public GAProcessingStrategy {
 public:
  explicit GAPartialProcessingStrategy(bool keyListIsInclusive = false, bool checkValues = false)
      : checkValues_(checkValues), inclusive_(keyListIsInclusive) {}
  void SetKeyListIsInclusive(bool inclusive) { inclusive_ = inclusive; }
  // Dictionary values must pass ShouldEnter, too.
  void SetCheckValues(bool check) { checkValues_ = check; }

  bool ShouldEnter(const GAObject& object) override;
  bool ShouldEnterEntry(const GInternedName& key, const GAObject& value) override;
  virtual void MarkProcessed(const GAObject& object);
  virtual void Select(const GInternedName& key);
  virtual void SelectKey(const GInternedName& key) { Select(key); }

 private:
  bool checkValues_;
  bool inclusive_;
  std::unordered_set<GAObject> excluded_;
  std::unordered_set<GInternedName> keys_;
};
