#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

namespace GOVLayerText {
inline const GText kVisible{494203, "visible"};
inline const GText kInvisible{494204, "invisible"};
}  // namespace GOVLayerText
