#pragma once

#include <optional>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

class GOSoftMaskDict;

// What a soft mask lets through that only says show or hide, in the mask's coordinates.
struct GOVMaskedArea {
  GOClipRef clip;        // empty: everything
  GRect hidden;          // where nothing shows, as far as that is a box
  bool isFaint = false;  // some of it may show but faintly
};

// Empty for masks that hold pictures, gradients or shades between, and for areas that no clip can have.
std::optional<GOVMaskedArea> GOVReadMaskedArea(GOSoftMaskDict& mask);
