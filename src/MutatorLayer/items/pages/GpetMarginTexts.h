#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// The four margins of a page, in words.
namespace GpetMarginText {
inline const GText kLeft{200587, "left"};
inline const GText kRight{200588, "right"};
inline const GText kTop{200589, "top"};
inline const GText kBottom{200590, "bottom"};
inline const GText kOuter{200591, "outside"};
inline const GText kInner{200592, "inside"};
}  // namespace GpetMarginText
