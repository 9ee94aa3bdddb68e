#pragma once

#include <memory>

#include "renderer/inks/GprInkSet.h"
#include "renderer/pixels/GprPixelRow.h"

class GFunction;
class GOColorConversion;
struct GOConversionSettings;
struct GprLayerInfo;

// The stages of which the way from one layer's channels to another's is put together. Each owns the ones it is given.
using GprConverterPtr = std::unique_ptr<GprRowConverter>;

// From one device or CIE-based space to another; without a conversion the components are copied. Spot channels pass, or
// become 0 where the source has none.
GprConverterPtr GprMakeProcessConverter(std::unique_ptr<const GOColorConversion> conversion,
                                        const GOConversionSettings& settings, const GprLayerInfo& source,
                                        const GprLayerInfo& target);
// From tints to the channels of `inks`, which has those of CMYK where a colorant is a process ink. `next` may be null.
GprConverterPtr GprMakeInkConverter(const GprInkSet::Colorants& colorants, const GprLayerInfo& inks,
                                    GprConverterPtr next);
// From grey, with the same amount of red, green and blue.
GprConverterPtr GprMakeGreyConverter(GprConverterPtr ofRGB);
// Through a tint transform, which it borrows. `next` may be null.
GprConverterPtr GprMakeTintConverter(const GFunction& transform, std::int32_t tintCount, std::int32_t alternateCount,
                                     GprConverterPtr next);
// For a slow one: a pixel that equals the one before it, or the one at its place in the last call, is not converted.
GprConverterPtr GprSkipRepeats(GprConverterPtr converter, std::int32_t inCount, std::int32_t outCount);
