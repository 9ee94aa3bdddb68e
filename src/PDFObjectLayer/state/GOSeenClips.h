#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GOVisitor;

// The chains of nested clips of which a visitor has met every member, and of which none was replaced since. Chains
// share what lies below, so a walk down that ends at one of them meets each clip once, however deep it lies.
class GOSeenClips : GNonCopyable {
 public:
  // While a strategy shows the visitor a clip, groups find its chains by For.
  class Scope : GNonCopyable {
   public:
    Scope(GOSeenClips& seen, const GOVisitor& visitor) : outer_(std::exchange(current_, {&seen, &visitor})) {}
    ~Scope() { current_ = outer_; }

   private:
    std::pair<GOSeenClips*, const GOVisitor*> outer_;
  };
  // Null for a visitor whom no strategy shows anything just now.
  static GOSeenClips* For(const GOVisitor& visitor) { return current_.second == &visitor ? current_.first : nullptr; }

  bool Contains(const GRefCount* chain) const { return chains_.count(chain) > 0; }
  void Add(const GSharedObject<const GRefCount>& chain) { chains_.emplace(chain.Get(), chain); }
  void Forget() {
    ++forgotten_;
    if (!chains_.empty()) chains_ = {};
  }
  std::uint32_t CountForgotten() const { return forgotten_; }

 private:
  static inline std::pair<GOSeenClips*, const GOVisitor*> current_{};

  std::unordered_map<const GRefCount*, GSharedObject<const GRefCount>> chains_;
  std::uint32_t forgotten_ = 0;
};
