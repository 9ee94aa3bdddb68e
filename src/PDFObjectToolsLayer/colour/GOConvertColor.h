#pragma once

#include <memory>
#include <optional>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"

// The conversion of one colour. Each function answers null, or nothing, for what can't be converted: a colour without
// a value, or a target that is Indexed, a pattern or a DeviceN space of several colorants. With the engine a missing
// profile throws 1121011 to 1121014.

// Whether all its colorants, or those below its palette or pattern, are "None". What is painted in it shows what lies
// beneath, in whatever look its alternate space gives it; converted it would cover that.
bool GOPaintsNothing(const GOColorSpaceResource& space);

// Spot colours go through CMYK when they are all process colorants, else through their tint transform. A target of one
// colorant gets 1 - gray. A colour of an uncoloured pattern keeps its pattern. `changed` tells whether the result is
// worth putting in the colour's place, which it never is for one that paints nothing.
std::unique_ptr<GOColor> GOConvertColor(const GOColor& color, const GOColorSpaceRef& target,
                                        const GOConversionSettings& settings, bool* changed = nullptr);
// Without the functions of a graphics state.
std::unique_ptr<GOColor> GOConvertColorSimple(const GOColor& color, const GOColorSpaceRef& target, GOColorUse use,
                                              bool isFill, bool useEngine, GORenderingIntent intent);

// Only into a Separation space or a DeviceN space of one colorant. With a `reference`, a Lab space, the tint is the one
// that is as light as the colour; without, 1 - gray.
std::unique_ptr<GOColor> GOConvertColorToSingleColorant(const GOColor& color, const GOColorSpaceRef& target,
                                                        const GOColorSpaceRef& reference,
                                                        const GOConversionSettings& settings, bool* changed = nullptr);
// From 0 to 100: the first component in the reference space, or without one 100 times the gray level.
std::optional<double> GOColorLightness(const GOColor& color, const GOColorSpaceRef& reference,
                                       const GOConversionSettings& settings);
// That of the darkest colour of a space.
std::optional<double> GOFullTintLightness(const GOColorSpaceRef& space, const GOColorSpaceRef& reference,
                                          const GOConversionSettings& settings);

// A colour that belongs to an image, with the image's settings. The reference serves Separation targets only.
std::unique_ptr<GOColor> GOConvertImageColor(const GOImageInterface& image, const GOColor& color,
                                             const GOColorSpaceRef& target, const GOColorSpaceRef& reference = {},
                                             bool* changed = nullptr);

// CIE XYZ scaled so that the D50 white is 1 1 1: inks that print over each other multiply. The colour and the space
// are device or CIE-based ones; for others the answer is false, or null.
bool GOConvertColorToXYZ(const GOColor& color, GOColorNValue& xyz);
std::unique_ptr<GOColorValue> GOConvertXYZToColor(const GOColorValue& xyz, const GOColorSpaceResource& space);
