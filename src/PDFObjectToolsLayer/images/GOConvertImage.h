#pragma once

#include <optional>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GOImageInterface;

// Converts the samples or the palette of an image with its colour key and "Matte", or the colour of a stencil mask;
// whether anything changed. The element's transfer functions are worked in and removed. The target is a device,
// CIE-based or Separation space of any document. An image of one component and fewer than 8 bits becomes an Indexed
// one where its depth could not hold the new colours.
bool GOConvertImageToColorSpace(GOImageInterface& image, const GOColorSpaceRef& target);
// The tints of a Separation target follow the lightness in `reference`, a Lab space, instead of the gray level. That of
// the full tint is what the target looks like, unless it is given.
bool GOConvertImageToColorSpaceWithReference(GOImageInterface& image, const GOColorSpaceRef& target,
                                             const GOColorSpaceRef& reference,
                                             std::optional<double> fullTintLightness = {});
