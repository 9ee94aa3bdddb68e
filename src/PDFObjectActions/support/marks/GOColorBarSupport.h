#pragma once

#include <vector>

#include "PDFObjectActions/support/collectors/GOVCollectPaths.h"

namespace GOColorBarSupport {

struct PatchSizes {
  double smallest = 11.3386, largest = 16.5;
};

// The boxes of colour bars in the page's user space: rows and columns of 3 to 50 filled squares of one size that nearly
// touch. Their colours play no part.
std::vector<GRect> FindPatchGroups(const GTable<GOCollectedPath>& paths, const PatchSizes& sizes);

}  // namespace GOColorBarSupport
