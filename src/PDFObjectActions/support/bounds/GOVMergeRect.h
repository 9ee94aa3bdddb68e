#pragma once

#include <algorithm>
#include <vector>

#include "renderer/coverage/GIntRect.h"

// Adds a rectangle to some of which no two meet; it takes in those that it meets.
inline void GOVMergeRect(GIntRect rect, std::vector<GIntRect>& rects) {
  for (;;) {
    const auto met = std::find_if(rects.begin(), rects.end(), [&](const GIntRect& other) { return other.Meets(rect); });
    if (met == rects.end()) return rects.push_back(rect);
    if (met->Contains(rect)) return;
    rect = rect.Unite(*met);
    rects.erase(met);
  }
}
