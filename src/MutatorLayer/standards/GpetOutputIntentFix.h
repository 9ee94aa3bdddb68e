#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

// Gives a document whose output intent does not meet a standard one with this condition and this profile, an ICCBased
// space. With `keepsProfile` one that is there stays.
void GpetAppendOutputIntentFix(GpetList& list, GOPDFXSupport::StandardCode standard,
                               const GOPDFXSupport::OutputCondition& condition, const GOColorSpaceRef& profile,
                               bool keepsProfile = false);
