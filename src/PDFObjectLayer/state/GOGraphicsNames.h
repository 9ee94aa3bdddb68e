/*
 * Provides the names of rendering intents and blend modes as shared constants, together with
 * numbers for the intents and the conversions between the two forms. Blend modes have names only,
 * so code that handles them compares or passes on interned names.
 */
#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"

// The rendering intents as the colour converters and stored settings number them.
enum GORenderingIntent : std::int32_t {
  kGONoIntent = 0,  // converts as kGORelativeColorimetric
  kGOPerceptual = 1,
  kGOSaturation = 2,
  kGORelativeColorimetric = 3,
  kGOAbsoluteColorimetric = 4,
};

// An unknown name, and no name, mean relative colorimetric (ISO 32000-1, 8.6.5.8).
GORenderingIntent GORenderingIntentOfName(const GInternedName& name);
// Gives a reference to one of the constants below; a number outside the enumeration yields
// RelativeColorimetric.
const GInternedName& GONameOfRenderingIntent(GORenderingIntent intent);

namespace GOIntentName {
// Inline references, so every source that includes this header uses the same objects.
inline const GInternedName& kAbsoluteColorimetric = "AbsoluteColorimetric"_name;
inline const GInternedName& kRelativeColorimetric = "RelativeColorimetric"_name;
inline const GInternedName& kSaturation = "Saturation"_name;
inline const GInternedName& kPerceptual = "Perceptual"_name;
}  // namespace GOIntentName

namespace GOBlendModeName {
inline const GInternedName& kCompatible = "Compatible"_name;
inline const GInternedName& kNormal = "Normal"_name;
inline const GInternedName& kMultiply = "Multiply"_name;
inline const GInternedName& kScreen = "Screen"_name;
inline const GInternedName& kOverlay = "Overlay"_name;
inline const GInternedName& kDarken = "Darken"_name;
inline const GInternedName& kLighten = "Lighten"_name;
inline const GInternedName& kColorDodge = "ColorDodge"_name;
inline const GInternedName& kColorBurn = "ColorBurn"_name;
inline const GInternedName& kHardLight = "HardLight"_name;
inline const GInternedName& kSoftLight = "SoftLight"_name;
inline const GInternedName& kDifference = "Difference"_name;
inline const GInternedName& kExclusion = "Exclusion"_name;
inline const GInternedName& kHue = "Hue"_name;
// Both namespaces have a kSaturation, so the name needs its qualifier wherever the two are visible
// together.
inline const GInternedName& kSaturation = "Saturation"_name;
inline const GInternedName& kColor = "Color"_name;
inline const GInternedName& kLuminosity = "Luminosity"_name;
}  // namespace GOBlendModeName
