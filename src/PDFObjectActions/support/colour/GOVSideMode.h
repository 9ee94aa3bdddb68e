#pragma once

#include "PDFObjectActions/support/GOVPaints.h"

// Which colours a visitor treats, as many settings number it. Images and shadings count as fills.
enum GOVSideMode : std::int32_t { kGOVFillsOnly = 0, kGOVStrokesOnly = 1, kGOVFillsAndStrokes = 2 };

constexpr GOVSide GOVSidesOfMode(GOVSideMode mode) {
  return GOVSidesOf(mode != kGOVStrokesOnly, mode != kGOVFillsOnly);
}

// For settings that hold a GOVSide itself: any other number means no side.
constexpr GOVSide GOVKnownSides(GOVSide sides) {
  return sides >= kGOVFill && sides <= kGOVBothSides ? sides : kGOVNoSide;
}
