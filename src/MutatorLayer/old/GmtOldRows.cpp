#include "MutatorLayer/old/GmtOldRows.h"

std::span<const GmtOldRows> GmtGetOldRows() {
  // Black text comes before colours are converted: RGB may become a mix of inks, which is no black any more.
  // Profiles are given to what colours have become: a conversion may leave alone what has one.
  static const GmtOldRows kOrder[] = {
      kGmtScalingFixes,      kGmtInvisibleFixes,     kGmtPageFixes,        kGmtFontFixes,        kGmtOPIFixes,
      kGmtSpotFixes,         kGmtOtherColorFixes,    kGmtBlackTextFixes,   kGmtColorFixes,       kGmtTagFixes,
      kGmtTransparencyFixes, kGmtTextFixes,          kGmtAnnotationFixes,  kGmtOtherObjectFixes, kGmtImageFixes,
      kGmtRenderingFixes,    kGmtDocumentFixes,      kGmtOutputFixes,      kGmtInfoFixes,

      kGmtPageChecks,        kGmtFontChecks,         kGmtOPIChecks,        kGmtTextChecks,       kGmtColorChecks,
      kGmtSpotChecks,        kGmtTransparencyChecks, kGmtAnnotationChecks, kGmtImageChecks,      kGmtRenderingChecks,
      kGmtDocumentChecks,    kGmtImageFilterChecks,  kGmtOutputChecks,     kGmtInfoChecks,
  };
  return kOrder;
}
