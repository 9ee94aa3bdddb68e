#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

class GOVFields;

inline const GText kGOVNoNewSpotName{492799, "Line %1: No new spot color name entered"};

// Names of colorants are bytes in no known encoding; users see and enter texts, which are kept as UTF-8.
GString GOVSpotNameText(const GBuffer& name);
// A parameter that is the text of a name.
void GOVSpotNameParameter(GOVFields& f, const char* key, GBuffer& name);
// Whether a pattern that fits a colorant is meant for it: ".*" means all spot colours. "All", "None" and the process
// colorants are meant where the pattern spells them.
bool GOVPatternMeans(const GBuffer& pattern, const GBuffer& colorant);

// The suffixes by which colour books tell apart on what an ink is printed, as "PANTONE 185 C". They are stored.
enum GOVSpotSuffix : std::int32_t {
  kGOVSuffixCV,
  kGOVSuffixCVC,
  kGOVSuffixCVU,
  kGOVSuffixCVS,
  kGOVSuffixCVP,
  kGOVSuffixC,
  kGOVSuffixU,
  kGOVSuffixM,
  kGOVNoSuffix,  // "EC" can't be asked for
  kGOVSuffixPC,
};
GBuffer GOVSpotSuffixText(GOVSpotSuffix suffix);  // empty for kGOVNoSuffix
// Whether the name has a suffix, and not this one.
bool GOVHasOtherSpotSuffix(const GBuffer& name, GOVSpotSuffix suffix);
// The name with this suffix in the place of its own; nothing when it has none, or just this one.
std::optional<GBuffer> GOVWithSpotSuffix(const GBuffer& name, GOVSpotSuffix suffix);
