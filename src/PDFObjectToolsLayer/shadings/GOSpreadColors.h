#pragma once

#include <functional>
#include <optional>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"

// What a soft mask lets through at a point in the space of a gradient, from 0 to 1; none where that isn't known.
using GOMaskAtPoint = std::function<std::optional<double>(const GPoint& point)>;

// Where a mask hides a part of a gradient, browsers write black there, and others any color. A clip that takes the
// place of the mask never ends exactly where viewers put the edge of the colors. So they get the gradient with the
// colors that show going on in the hidden parts. Null where there are none, or they can't be told.
GSharedObject<GOShadingResource> GOSpreadShownColors(const GOShadingResource& gradient, const GOMaskAtPoint& mask);
