#pragma once

#include <cstdint>
#include <unordered_map>

#include "pdf-core/objects/GAObject.h"

// Structural hash of objects, finer than equality: equal objects may hash apart. Containers spend one unit of the depth
// budget; without any left they hash by their count alone.
class GAHashingStrategy {
 public:
  explicit GAHashingStrategy(std::int32_t depth) : depth_(depth) {}
  virtual ~GAHashingStrategy();
  virtual std::uint32_t Hash(const GAObject& object) = 0;

  // Spends a unit while it lives.
  class Level {
   public:
    explicit Level(GAHashingStrategy& strategy) : strategy_(strategy) { --strategy_.depth_; }
    Level(const Level&) = delete;
    Level& operator=(const Level&) = delete;
    ~Level() { ++strategy_.depth_; }
    bool IsTooDeep() const { return strategy_.depth_ < 0; }

   private:
    GAHashingStrategy& strategy_;
  };

 protected:
  std::int32_t depth_;
};

// Remembers the hashes of indirect objects by depth; use one while nothing changes.
class GACachingHashingStrategy final : public GAHashingStrategy {
 public:
  explicit GACachingHashingStrategy(std::int32_t depth) : GAHashingStrategy(depth), initialDepth_(depth) {}
  std::uint32_t Hash(const GAObject& object) override;

 private:
  struct Key {
    GAObject object;
    std::int32_t depth;
    bool operator==(const Key&) const = default;
  };
  struct KeyHash {
    std::size_t operator()(const Key& key) const noexcept {
      return std::hash<GAObject>()(key.object) ^ static_cast<std::size_t>(key.depth);
    }
  };
  std::unordered_map<Key, std::uint32_t, KeyHash> cache_;
  std::int32_t initialDepth_;
};
