#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "renderer/inks/GprInk.h"

class GOColorInfoReport;

// The spot inks of a page, and the channels for which the colorants of its Separation and DeviceN spaces stand. It
// never changes: the number of channels is fixed before the first band.
class GprInkSet {
 public:
  // Ink indices. 0 to 3 are cyan, magenta, yellow and black; spot inks follow.
  static constexpr std::int32_t kUnknown = -3, kAll = -2, kNone = -1, kFirstSpot = 4;

  // What a space paints with.
  struct Colorants {
    std::vector<std::int32_t> inkIndices;  // of each component
    bool isAll = false;
    bool hasProcess = false;
    bool hasSpot = false;
    bool hasUnknown = false;  // an ink without a channel

    bool PaintsNothing() const { return !isAll && !hasProcess && !hasSpot && !hasUnknown; }
  };

  explicit GprInkSet(const GOColorInfoReport& report);

  const GTable<GprInk>& GetInks() const { return inks_; }
  std::int32_t GetInkIndex(const GBuffer& name) const;
  Colorants GetInksUsed(const GOColorSpaceResource& space) const;

 private:
  const GprInk* FindPlace(const GBuffer& name) const;

  GTable<GprInk> inks_;
};
