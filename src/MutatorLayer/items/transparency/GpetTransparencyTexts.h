/*
 * Holds a text about removing transparency, for use by several items.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

namespace GpetTransparencyText {
inline const GText kRemove{201931, "Remove transparency"};
}  // namespace GpetTransparencyText
