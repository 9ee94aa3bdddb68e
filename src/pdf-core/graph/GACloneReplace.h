#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <unordered_set>

#include "pdf-core/graph/GAClone.h"

// What stands in the place of which object. Its owner outlives the strategies that use it.
using GAReplacementMap = std::unordered_map<GAObject, GAObject>;

// Copies everything, and puts the replacement wherever a replaced object is met.
class GADeepCloneReplaceStrategy final : public GACloneStrategy {
 public:
  explicit GADeepCloneReplaceStrategy(const GAReplacementMap& replacements) : replacements_(replacements) {}
  std::int32_t GetObjectAction(const GAObject& element) override {
    return replacements_.count(element) ? kGAReplace : kGACopy;
  }
  std::int32_t GetEntryAction(const GInternedName&, const GAObject& value) override { return GetObjectAction(value); }
  GAObject GetObjectReplacement(const GAObject& element) override;
  GAObject GetEntryReplacement(const GInternedName&, const GAObject& value) override {
    return GetObjectReplacement(value);
  }

 private:
  const GAReplacementMap& replacements_;
};

// Shares whatever needs no change; only the containers on the way to a replaced object are copied. The copies join the
// map, so that each source is copied once.
class GAShallowCloneReplaceStrategy final : public GACloneStrategy {
 public:
  explicit GAShallowCloneReplaceStrategy(GAReplacementMap& replacements) : replacements_(replacements) {}
  std::int32_t GetObjectAction(const GAObject& element) override;
  std::int32_t GetEntryAction(const GInternedName&, const GAObject& value) override { return GetObjectAction(value); }
  GAObject GetObjectReplacement(const GAObject& element) override { return local_[element]; }
  GAObject GetEntryReplacement(const GInternedName&, const GAObject& value) override { return local_[value]; }
  void AddMapping(const GAObject& source, const GAObject& copy) override;
  // Looks into the map itself, which is large by the end of a run and serves many strategies.
  bool FindClone(const GAObject& source, GAObject& copy) override;

 private:
  GAReplacementMap& replacements_;
  GAReplacementMap local_;
  // What the walks have been through is not walked again, while the map has no key that they did not know of.
  static constexpr std::size_t kUnknownSize = SIZE_MAX;
  std::unordered_set<GAObject> seen_;
  std::size_t knownSize_ = kUnknownSize;
  GAObject lastShared_;
};

// The object with every replacement below it applied: itself when there was none.
GAObject GAApplyReplacements(const GAObject& object, GAReplacementMap& replacements);
