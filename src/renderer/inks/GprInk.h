#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

// A spot ink of a rendered page.
struct GprInk {
  GBuffer name;                // the bytes of the colorant's name
  GOColorSpaceRef colorSpace;  // the Separation or DeviceN space in which it was first met
  std::int32_t component = 0;  // its place in that space
};
