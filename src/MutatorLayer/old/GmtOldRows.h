#pragma once

#include <span>

#include "MutatorLayer/old/GmtOldKeys.h"

// The settings of version-2 profiles. Each unit has those of a topic, and the list at the end of GmtOldRows.cpp orders
// them: a fix sees what those before it have made.
using GmtOldRows = std::span<const GmtOldRow>;

// In the order in which they run.
std::span<const GmtOldRows> GmtGetOldRows();

extern const GmtOldRows kGmtScalingFixes, kGmtPageFixes, kGmtPageChecks;
extern const GmtOldRows kGmtFontFixes, kGmtFontChecks;
extern const GmtOldRows kGmtInvisibleFixes, kGmtBlackTextFixes, kGmtTextFixes, kGmtTextChecks;
extern const GmtOldRows kGmtOPIFixes, kGmtOPIChecks, kGmtImageFixes, kGmtImageChecks, kGmtImageFilterChecks;
extern const GmtOldRows kGmtOtherColorFixes, kGmtColorFixes, kGmtColorChecks;
extern const GmtOldRows kGmtSpotFixes, kGmtTagFixes, kGmtSpotChecks;
extern const GmtOldRows kGmtTransparencyFixes, kGmtTransparencyChecks, kGmtRenderingFixes, kGmtRenderingChecks;
extern const GmtOldRows kGmtAnnotationFixes, kGmtOtherObjectFixes, kGmtAnnotationChecks;
extern const GmtOldRows kGmtDocumentFixes, kGmtDocumentChecks;
extern const GmtOldRows kGmtInfoFixes, kGmtInfoChecks;
extern const GmtOldRows kGmtOutputFixes, kGmtOutputChecks;

// The body of a row that has only one visitor, with arguments that never change.
template <class Visitor, auto... kArguments>
void GmtCheck(GmtOldKeys&, GpetList& list) {
  list.Check<Visitor>(kArguments...);
}
template <class Visitor, auto... kArguments>
void GmtFix(GmtOldKeys&, GpetList& list) {
  list.Fix<Visitor>(kArguments...);
}
