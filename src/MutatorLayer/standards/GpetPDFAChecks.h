#pragma once

#include "MutatorLayer/standards/GpetStandardsSteps.h"

// The findings of a level begin with its name.
std::int32_t GpetGetPDFAContext(GOPDFXSupport::PDFALevel level);
// The types of action that a level allows, of GActionType.
GTable<std::int32_t> GpetGetPDFAActions(GOPDFXSupport::PDFALevel level);

// All that is tested for a level of PDF/A. When fixes run that make a document conform, `fixesRun`, what they always
// put right is left out, and the version key is judged at the end.
void GpetAppendPDFAChecks(const GpetList& list, GOPDFXSupport::PDFALevel level, const std::shared_ptr<bool>& failed,
                          bool fixesRun);
void GpetAppendPDFAKeyCheck(GpetList& list, GOPDFXSupport::PDFALevel level);
