/*
 * Maps rendering intents between names and numbers by comparing in turn, with relative
 * colorimetric as what remains on both sides, so kGONoIntent goes out as RelativeColorimetric and
 * comes back as 3, not 0.
 */
#include "PDFObjectLayer/state/GOGraphicsNames.h"

GORenderingIntent GORenderingIntentOfName(const GInternedName& name) {
  if (name == GOIntentName::kAbsoluteColorimetric) return kGOAbsoluteColorimetric;
  if (name == GOIntentName::kSaturation) return kGOSaturation;
  return name == GOIntentName::kPerceptual ? kGOPerceptual : kGORelativeColorimetric;
}

const GInternedName& GONameOfRenderingIntent(GORenderingIntent intent) {
  if (intent == kGOAbsoluteColorimetric) return GOIntentName::kAbsoluteColorimetric;
  if (intent == kGOSaturation) return GOIntentName::kSaturation;
  return intent == kGOPerceptual ? GOIntentName::kPerceptual : GOIntentName::kRelativeColorimetric;
}
