/*
 * Texts about layers, shared by their users; %1 takes the number of a line.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

namespace GOVLayerText {
inline const GText kVisible{494203, "visible"};
inline const GText kInvisible{494204, "invisible"};
inline const GText kNoName{494176, "Line %1: Empty layer name is not allowed"};
}  // namespace GOVLayerText
