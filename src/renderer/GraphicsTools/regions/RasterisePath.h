#pragma once

#include <cstdint>

#include "renderer/GraphicsTools/regions/RasterPath.h"
#include "renderer/GraphicsTools/regions/Ress.h"

namespace GraphicsTools {

struct StrokeParams;

enum class PaintMode : std::int32_t {
  kTouch = 0,  // every pixel that the shape reaches in a row
  kTouchEvenOdd = 1,
  kTouchClip = 2,  // as the two before
  kTouchClipEvenOdd = 3,
  kStroke = 4,
  kCentre = 5,         // the pixels whose centres lie inside
  kCentreDropout = 6,  // and as many more as keep thin parts from vanishing; all rows
};

struct PaintSpec {
  PaintMode mode = PaintMode::kTouch;
  double flatness = 1;                   // in pixels
  const StrokeParams* stroke = nullptr;  // for kStroke
};

// The pixels of a path in the rows of `clip`. Columns are not limited, nor always the rows: the caller intersects.
// Throws for a path that does not begin with a move.
Ress RasterisePath(const RasterPath& path, const PixelBox& clip, const PaintSpec& spec);

// What a shading paints of the area: by the centres, or where that is nothing, what it touches.
Ress RasteriseCoverage(const RasterPath& path, const PixelBox& area);

}  // namespace GraphicsTools
