#pragma once

#include <vector>

#include "PDFObjectActions/support/collectors/GOVCollectPaths.h"

namespace GOColorBarSupport {

struct PatchSizes {
  double smallest = 11.3386, largest = 16.5;
};

// The boxes of colour bars on the page as it is shown: 3 to 50 filled squares of one size that nearly touch, in a row,
// a column, or several of equal extent. Their colours play no part. With an outline they may as well be boxes to tick.
std::vector<GRect> FindPatchGroups(const GTable<GOCollectedPath>& paths, const PatchSizes& sizes, bool mayHaveOutline);

}  // namespace GOColorBarSupport
