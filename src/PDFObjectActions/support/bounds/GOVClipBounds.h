#pragma once

#include <cstdint>
#include <vector>

#include "PDFObjectLayer/state/GOClippingObject.h"

// The bounds of the clips of elements that are met one after another. Where thousands of clips lie in each other, most
// elements have those of the one before, and only new ones are measured. No clip may change meanwhile.
class GOVClipBounds {
 public:
  // In the coordinates of the element's content; everywhere without a clip, or with an empty one.
  GRect Get(const GOClipRef& clip);

 private:
  // A group, which has all members of those before it.
  struct Known {
    GOClipRef clip;
    std::int32_t depth;
    GRect bounds;
  };
  std::vector<Known> known_;
};
