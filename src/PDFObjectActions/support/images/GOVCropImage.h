#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOImageInterface;
class GOVImageMemo;

enum class GOVCropped { kNotNeeded, kNotPossible, kDone };

// Cuts from a placement what lies outside a box in its content, but for two pixels on each side. That is not possible
// for images with a soft or a stencil mask or with alternates, which would no longer fit.
GOVCropped GOVCropImage(GOImageInterface& image, const GRect& visible, GOVImageMemo& images);
