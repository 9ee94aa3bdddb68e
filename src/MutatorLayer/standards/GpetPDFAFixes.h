#pragma once

#include "MutatorLayer/standards/GpetStandardsSteps.h"

// All that can make a document conform to a level of PDF/A, but for the last steps.
void GpetAppendPDFAFixes(GpetList& list, GOPDFXSupport::PDFALevel level, const GpetStandardFixes& fixes);
// What has to be said of the metadata, fonts and colours that the fixes of all items leave. Colours with a default
// space are no device colours any more, which others convert.
void GpetAppendLastPDFAFixes(GpetList& list, GOPDFXSupport::PDFALevel level, const GpetStandardFixes& fixes);
// Behind the last fixes of all items, which may go by the filters that images have: what still has one that the
// standard forbids.
void GpetAppendPDFAStreamFix(GpetList& list, GOPDFXSupport::PDFALevel level);
// Behind all checks: whether the document keeps the key.
void GpetAppendFinalPDFAFix(GpetList& list, GOPDFXSupport::PDFALevel level, const std::shared_ptr<bool>& failed,
                            const std::shared_ptr<bool>& keyChanged);
