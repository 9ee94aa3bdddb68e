#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/frame/GOVFields.h"

// The field of a side of the window over which ink is measured. Settings hold half of it.
inline void GOVInkWindowField(GOVFields& f, const char* key, std::int32_t tag, double& side) {
  f(key, side);
  double half = side / 2;
  f(tag, half);
  side = half * 2;
}

// The whole pixels of such a side: at least one, and no more than a raster can have.
inline std::int32_t GOVInkWindowPixels(double pixels) {
  constexpr std::int32_t kMost = 1 << 30;
  return pixels >= 1 ? (pixels < kMost ? static_cast<std::int32_t>(pixels) : kMost) : 1;
}
