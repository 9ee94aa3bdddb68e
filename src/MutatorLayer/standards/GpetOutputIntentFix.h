#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

// Gives a document whose output intent does not meet a standard one with this condition and this profile, an ICCBased
// space. With `keepsProfile` one that is there stays, with its condition. Without a profile the document keeps its own
// where that is for the condition; a run says why nothing else would do.
void GpetAppendOutputIntentFix(GpetList& list, GOPDFXSupport::StandardCode standard,
                               const GOPDFXSupport::OutputCondition& condition, const GOColorSpaceRef& profile,
                               bool keepsProfile = false);
