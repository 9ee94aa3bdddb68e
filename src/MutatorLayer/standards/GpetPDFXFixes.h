#pragma once

#include "MutatorLayer/standards/GpetStandardsSteps.h"

// All that can make a document conform to a variant of PDF/X, but for the last steps.
void GpetAppendPDFXFixes(GpetList& list, GOPDFXSupport::StandardCode standard, const GpetStandardFixes& fixes);
// The trim boxes of pages that have their size now, where the fixes have left them for later.
void GpetAppendPDFXFrameFixes(GpetList& list, GOPDFXSupport::StandardCode standard, const GpetStandardFixes& fixes);
// What has to be said of the metadata and colours that the fixes of all items leave. Colours with a default space are
// no device colours any more, which others convert.
void GpetAppendLastPDFXFixes(GpetList& list, GOPDFXSupport::StandardCode standard, const GpetStandardFixes& fixes);
// Behind the last fixes of all items, which may go by the filters that images have: what still has one that the
// standard forbids.
void GpetAppendPDFXStreamFix(GpetList& list, GOPDFXSupport::StandardCode standard);
// Behind all checks: whether the document keeps the key.
void GpetAppendFinalPDFXFix(GpetList& list, GOPDFXSupport::StandardCode standard, const std::shared_ptr<bool>& failed,
                            const std::shared_ptr<bool>& keyChanged);
