/*
 * Caches hashes by object and remaining depth, as less budget can give another hash. Direct
 * objects are cached only at the full depth.
 */
#include "pdf-core/graph/GAHashing.h"

GAHashingStrategy::~GAHashingStrategy() = default;

std::uint32_t GACachingHashingStrategy::Hash(const GAObject& object) {
  if (depth_ != initialDepth_ && !object.IsIndirect()) return object.Hash(*this);
  const Key key{object, depth_};
  const auto found = cache_.find(key);
  if (found != cache_.end()) return found->second;
  const std::uint32_t hash = object.Hash(*this);
  cache_.emplace(key, hash);
  return hash;
}
