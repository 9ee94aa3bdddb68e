#pragma once

#include <cstdint>
#include <vector>

#include "renderer/GraphicsTools/regions/RasterPath.h"
#include "renderer/GraphicsTools/regions/Ress.h"

namespace GraphicsTools {

// Lengths are in user space; the path is in device space all the same.
struct StrokeParams {
  enum Cap : std::int16_t { kButtCap, kRoundCap, kSquareCap };
  enum Join : std::int16_t { kMiterJoin, kRoundJoin, kBevelJoin };

  GMatrix matrix = {};          // from user space to the device
  GSize resolution = {72, 72};  // pixels per inch
  double halfWidth = 0.5;
  Cap cap = kButtCap;
  Join join = kMiterJoin;
  double miterLimit = 10;
  double dashPhase = 0;
  std::vector<double> dashArray = {};  // solid when it is empty, all zero, or has a negative entry
  bool strokeAdjust = false;           // thin lines become hairlines, and medium ones snap to the pixels
};

// The pixels that the stroke touches in these rows; a hairline or a single straight line may go beyond them.
Ress StrokeToRegion(const RasterPath& path, std::int32_t y0, std::int32_t y1, const StrokeParams& params,
                    double tolerance);

}  // namespace GraphicsTools
