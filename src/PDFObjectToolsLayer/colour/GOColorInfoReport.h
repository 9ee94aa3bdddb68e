#pragma once

#include <cstdint>
#include <set>
#include <unordered_map>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "pdf-core/graph/GAHashing.h"

// The distinct colour spaces among the colours that it is given, and on request the distinct values in each. Spaces
// that are defined exactly alike count once; the first of them stands for all.
class GOColorInfoReport : private GNonCopyable {
 public:
  enum Mode : std::int32_t { kSpaces = 0, kSpacesAndValues = 1 };

  explicit GOColorInfoReport(Mode mode = kSpaces) : mode_(mode) {}

  // One without a space is passed over.
  void AddColor(const GOColor& color);

  // Its place among GetColorSpaces.
  std::size_t FindOrAdd(const GOColorSpaceRef& space);
  // In the order of their first use.
  const std::vector<GOColorSpaceRef>& GetColorSpaces() const { return spaces_; }
  // Space by space, and in each by the kind of value and then its components. None in the mode kSpaces.
  std::vector<GOColor> GetColors() const;

 private:
  struct ValueLess {
    bool operator()(const GOColor& a, const GOColor& b) const;
  };
  std::uint32_t Hash(const GOColorSpaceResource& space);
  static constexpr std::int32_t kHashDepth = 6;

  Mode mode_;
  std::vector<GOColorSpaceRef> spaces_;
  std::vector<std::set<GOColor, ValueLess>> values_;  // for each of them
  std::unordered_map<GOColorSpaceRef, std::size_t> met_;
  std::unordered_map<std::uint32_t, std::vector<std::size_t>> byHash_;
  GACachingHashingStrategy hashing_{kHashDepth};
};
