#pragma once

#include "renderer/pixels/GprLayer.h"

class GprBudget;

// How an object meets what lies under it. The default is opaque, Normal and without overprint.
struct GprPaintMode {
  // Whether it hides what it covers fully.
  bool Hides() const { return transparency.IsOpaque() && !ReadsBackdrop(); }
  bool ReadsBackdrop() const {
    return blendMode != GprBlendMode::kNormal || overprint.mode != GprOverprintRecord::kOff;
  }

  GprTransparency transparency = {};
  GprBlendMode blendMode = GprBlendMode::kNormal;
  GprOverprintRecord overprint = {};
  bool isArea = false;  // the fill of a path, an image or a shading, which may share its edges with others
};

// These paint on the part of the target that the region covers, and charge the budget for it. An object that overprints
// and blends is first overprinted in a group of its own, which is then blended (ISO 32000, 11.7.4.3).
// `color` has all channels of the target.
void GprCompositeColorRegion(const GprScanlines& region, const double* color, const GprPaintMode& mode,
                             GprLayer& target, GprBudget& budget);
// Without a converter the source has the channels of the target. Without a region all of it is painted.
void GprCompositeLayerRegion(const GprScanlines* region, const GprLayer& source, GprRowConverter* converter,
                             const GprPaintMode& mode, GprLayer& target, GprBudget& budget);
