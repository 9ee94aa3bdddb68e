#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"

// Finds the elements of a list that somebody else keeps, by their hashes. Element i is the i-th that was added. It
// costs twelve bytes for each, and rising hashes (creation numbers, positions) touch memory in rising order.
class GrHashIndex {
 public:
  static constexpr std::uint32_t kNone = UINT32_MAX;

  std::uint32_t GetCount() const { return static_cast<std::uint32_t>(links_.size()); }
  // An element with this hash for whose number `isWanted` holds, or kNone.
  template <class IsWanted>
  std::uint32_t Find(std::uint32_t hash, IsWanted&& isWanted) const {
    if (heads_.empty()) return kNone;
    std::uint32_t at = heads_[GetBucket(hash)];
    while (at != kNone && !(links_[at].hash == hash && isWanted(at))) at = links_[at].next;
    return at;
  }
  void Add(std::uint32_t hash) {
    if (links_.size() >= heads_.size()) Reserve(2 * GetCount() + 1);
    links_.push_back({hash, kNone});
    Link(GetCount() - 1);
  }
  void Reserve(std::uint32_t count) {
    links_.reserve(count);
    heads_.assign(static_cast<std::size_t>(GHashTableNextSize(static_cast<std::int32_t>(count))), kNone);
    for (std::uint32_t i = 0; i < GetCount(); ++i) Link(i);
  }
  // Gives the memory back.
  void Clear() { *this = GrHashIndex(); }

 private:
  struct Entry {
    std::uint32_t hash, next;
  };
  std::uint32_t GetBucket(std::uint32_t hash) const { return hash % static_cast<std::uint32_t>(heads_.size()); }
  void Link(std::uint32_t i) { links_[i].next = std::exchange(heads_[GetBucket(links_[i].hash)], i); }

  std::vector<std::uint32_t> heads_;
  std::vector<Entry> links_;
};
