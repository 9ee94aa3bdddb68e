#include "MutatorLayer/old/GmtOldRows.h"

std::span<const GmtOldRows> GmtGetOldRows() {
  static const GmtOldRows kOrder[] = {
      kGmtPageEdgeFixes,  kGmtInvisibleFixes,     kGmtPageFixes,        kGmtFontFixes,   kGmtOPIFixes,
      kGmtSpotFixes,      kGmtOtherColorFixes,    kGmtBlackTextFixes,   kGmtColorFixes,  kGmtTransparencyFixes,
      kGmtTextFixes,      kGmtAnnotationFixes,    kGmtOtherObjectFixes, kGmtImageFixes,  kGmtRenderingFixes,
      kGmtDocumentFixes,  kGmtOutputFixes,        kGmtInfoFixes,

      kGmtPageChecks,     kGmtFontChecks,         kGmtOPIChecks,        kGmtTextChecks,  kGmtColorChecks,
      kGmtSpotChecks,     kGmtTransparencyChecks, kGmtAnnotationChecks, kGmtImageChecks, kGmtRenderingChecks,
      kGmtDocumentChecks, kGmtImageFilterChecks,  kGmtOutputChecks,     kGmtInfoChecks,
  };
  return kOrder;
}
