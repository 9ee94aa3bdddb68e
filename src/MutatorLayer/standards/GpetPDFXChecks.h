#pragma once

#include "MutatorLayer/standards/GpetStandardsSteps.h"

// The findings of a variant begin with its name.
std::int32_t GpetGetPDFXContext(GOPDFXSupport::StandardCode standard);
// Whether the variant says to which boxes a viewer may go.
bool GpetRulesViewerPreferences(GOPDFXSupport::StandardCode standard);

// All that is tested for a variant of PDF/X. When fixes run that make a document conform, `fixesRun`, what they always
// put right is left out, and the version key is judged at the end.
void GpetAppendPDFXChecks(const GpetList& list, GOPDFXSupport::StandardCode standard,
                          const std::shared_ptr<bool>& failed, bool fixesRun);
void GpetAppendPDFXKeyCheck(GpetList& list, GOPDFXSupport::StandardCode standard);
