/*
 * Gives the ranges of the three Lab components, of which only those of a* and b* can be set,
 * through the Range entry.
 */
#include "PDFObjectLayer/colourspaces/GOLabSpace.h"

#include <array>

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"

std::int32_t GOLabSpace::GetComponentRanges(GTable<GOColorRange>& ranges) const {
  // These values stay where the space has no Range. The order is the one that SetRange writes.
  double ab[4] = {-100, 100, -100, 100};
  ReadEntry("Range"_name, ab, GOCode::kGetColorRange);
  ranges = {{0, 100}, {ab[0], ab[1]}, {ab[2], ab[3]}};
  return ranges.GetCount();
}

void GOLabSpace::SetRange(double aMin, double aMax, double bMin, double bMax) {
  WriteEntry("Range"_name, std::array{aMin, aMax, bMin, bMax}, GOCode::kSetColorRange);
}
