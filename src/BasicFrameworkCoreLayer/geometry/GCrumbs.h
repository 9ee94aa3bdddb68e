#pragma once

#include <cmath>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

// A coordinate that went through a matrix and back differs from what it was by a crumb of 1e-14, which is enough to
// lie outside its own box. Who brings one back drops the crumb: nine decimals are more than any file needs.
inline double GWithoutCrumbs(double coordinate) {
  constexpr double kSteps = 1e9;
  const double rounded = std::round(coordinate * kSteps) / kSteps;
  return std::isfinite(rounded) ? rounded + 0.0 : coordinate;  // no negative 0
}

inline GRect GWithoutCrumbs(const GRect& rect) {
  return {GWithoutCrumbs(rect.x0), GWithoutCrumbs(rect.y0), GWithoutCrumbs(rect.x1), GWithoutCrumbs(rect.y1)};
}
