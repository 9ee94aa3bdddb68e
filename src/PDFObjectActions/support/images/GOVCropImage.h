#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOImageInterface;
class GOVImageMemo;

// Cuts from a placement what lies outside a box in its content, but for two pixels on each side; whether it did. Images
// with a soft or a stencil mask or with alternates, which would no longer fit, stay whole.
bool GOVCropImage(GOImageInterface& image, const GRect& visible, GOVImageMemo& images);
