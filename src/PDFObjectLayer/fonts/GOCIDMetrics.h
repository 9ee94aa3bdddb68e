#pragma once

#include <array>
#include <cstdint>
#include <vector>

class GAObject;

// What the array "W" or "W2" of a CIDFont says, as ranges of CIDs, and the values for all other CIDs.
class GOCIDMetrics {
 public:
  static constexpr std::int32_t kMaxCID = 65535;
  // The width; or the vertical displacement and the position vector.
  using Values = std::array<double, 3>;
  // ISO 32000-1, table 117.
  static constexpr double kDefaultWidth = 1000, kDefaultVerticalOrigin = 880, kDefaultVerticalDisplacement = -1000;

  // `count` values for each CID. What is no array lists nothing. A CID without all its numbers is not listed, and a
  // number that belongs to no entry is passed over, as viewers do. Later entries replace earlier ones.
  GOCIDMetrics(const GAObject& array, std::int32_t count, const Values& defaults);

  // Null for a CID that is not listed.
  const Values* Find(std::int32_t cid) const;
  const Values& GetDefaults() const { return defaults_; }

 private:
  struct Range {
    std::int32_t first, last;
    Values values;
  };

  std::vector<Range> ranges_;  // ascending, apart from each other
  Values defaults_;
};
