/*
 * Message texts about fill and stroke colours and ICC profiles, together with the choice of the
 * text that fits a set of painted sides.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectActions/support/GOVPaints.h"

// Words that several colour selectors, checks and fixes use.
namespace GOVColorText {
inline const GText kFill{400122, "fill"};
inline const GText kStroke{400123, "stroke"};
inline const GText kFillOrStroke{400124, "fill or stroke"};
inline const GText kNoProfile{472450, "(None)"};
inline const GText kNoProfileSelected{410624, "Line %1: No ICC profile selected"};
inline const GText kNoSideSelected{492797, "Line %1: No fill or stroke color selected"};

// Both sides together, and also no side, give "fill or stroke".
inline const GText& ForSides(GOVSide sides) {
  return sides == kGOVFill ? kFill : sides == kGOVStroke ? kStroke : kFillOrStroke;
}
}  // namespace GOVColorText
