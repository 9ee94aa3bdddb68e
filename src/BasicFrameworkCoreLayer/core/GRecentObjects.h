#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

// What a process that takes file after file keeps of the objects that no file holds any more. It settles at the sum of
// these, above what its largest file needs.
struct GRecentRoom {
  static constexpr std::int64_t kFonts = 8 << 20;
  static constexpr std::int64_t kCMaps = 4 << 20;
  static constexpr std::int64_t kProfileFiles = 4 << 20;
  static constexpr std::int64_t kEmbeddedProfiles = 4 << 20;
};

// Shares one object among all who ask for the same key. Of those that nobody else holds it keeps the last one used, and
// others as far as they fit in `room` bytes with it.
template <class Key, class Object>
class GRecentObjects {
 public:
  // Tells how many bytes of other objects an object keeps alive by now.
  using Measure = std::int64_t (*)(const Object&);
  explicit GRecentObjects(std::int64_t room, Measure measure = nullptr) : room_(room), measure_(measure) {}

  // Null when it is not here.
  GSharedObject<Object> Find(const Key& key) {
    const auto found = std::find_if(entries_.begin(), entries_.end(), [&](const Entry& e) { return e.key == key; });
    if (found == entries_.end()) return {};
    std::rotate(found, found + 1, entries_.end());
    return entries_.back().object;
  }
  // For a key that is not here yet, and about how many bytes the object takes by itself.
  void Add(Key key, GSharedObject<Object> object, std::int64_t bytes) {
    entries_.push_back({std::move(key), std::move(object), bytes});
    std::int64_t kept = 0;
    for (std::size_t i = entries_.size(); i-- > 0;) {
      if (entries_[i].object->GetRefCount() > 1) continue;
      const std::int64_t held = measure_ ? measure_(*entries_[i].object) : 0;
      const std::int64_t size = entries_[i].bytes + held + static_cast<std::int64_t>(sizeof(Entry));
      if (kept > 0 && kept + size > room_) {
        entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(i));
      } else {
        kept += size;
      }
    }
  }
  void Clear() { entries_.clear(); }
  std::int32_t GetCount() const { return static_cast<std::int32_t>(entries_.size()); }

 private:
  struct Entry {
    Key key;
    GSharedObject<Object> object;
    std::int64_t bytes;
  };
  std::int64_t room_;
  Measure measure_;
  std::vector<Entry> entries_;  // the last one used at the end
};
