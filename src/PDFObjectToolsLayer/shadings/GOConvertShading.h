#pragma once

#include <optional>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"

// Shadings in other colour spaces. The old shading never changes: each function answers a new one in its document,
// which the caller puts in its place, or null when there is nothing to do.
using GOShadingRef = GSharedObject<GOShadingResource>;

// Background, functions and the colours of a mesh go through the converter, which leads from the components of the
// shading's space to those of the target. Null for an unknown type; throws for a mesh that can't be read.
GOShadingRef GOConvertShading(const GOShadingResource& shading, const GOColorSpaceRef& target,
                              const GFunction& converter);

// False when it is in the target already, or would convert to itself, or paints nothing, or the converters do not know
// the target.
bool GOShadingNeedsConversion(const GOShadingResource& shading, const GOColorSpaceRef& target);

// Into a device, CIE-based or Separation space; the tint is 1 - gray. `force` converts also what needs no conversion.
GOShadingRef GOConvertShadingToSpace(const GOShadingResource& shading, const GOColorSpaceRef& target,
                                     const GOConversionSettings& settings, bool force = false);
// Into a Separation space, by the lightness in `reference`, a Lab space. That of the full tint is what the ink looks
// like, unless it is given.
GOShadingRef GOConvertShadingToSpot(const GOShadingResource& shading, const GOColorSpaceRef& spot,
                                    const GOColorSpaceRef& reference, const GOConversionSettings& settings,
                                    std::optional<double> fullTintLightness = {});

// The same two with the settings of the element that is being visited; null when there is none. Its transfer functions
// are left out: the element keeps them, and others share the shading.
GOShadingRef GOConvertShadingToSpace(const GOShadingResource& shading, const GOColorSpaceRef& target,
                                     bool force = false);
GOShadingRef GOConvertShadingToSpot(const GOShadingResource& shading, const GOColorSpaceRef& spot,
                                    const GOColorSpaceRef& reference, std::optional<double> fullTintLightness = {});
