#pragma once

#include "PDFObjectLayer/shadings/GOShadingResource.h"

class GOColor;
class GOImageInterface;

// What half-transparent colors, gradients and pictures look like on paper.

// Changes the color. False for gradients, and for patterns that have colors of their own.
bool GOVMixWithPaper(GOColor& color, double opacity);
// Answers a new one; null where it has no colors.
GSharedObject<GOShadingResource> GOVMixWithPaper(const GOShadingResource& gradient, double opacity);
// Changes this placement, see GOVSamples. False for stencil masks.
bool GOVMixWithPaper(GOImageInterface& picture, double opacity);
