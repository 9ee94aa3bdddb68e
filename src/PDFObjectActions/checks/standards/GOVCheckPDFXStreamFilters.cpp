/*
 * Runs a GAVCheckModernCompression for the chosen standard over the document's filters when the
 * run ends, and files one finding if it has found anything, however many streams are concerned.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFXStreamFilters.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "pdf-core/visitors/GACompressionVisitors.h"

namespace {

// Indexed by the standard code itself, so the order has to follow the values of StandardCode.
const GText kStandardsOfFilters[] = {{473710, "PDF/X-1a:2001"}, {473711, "PDF/X-3:2002"}, {473712, "PDF/X-1a:2003"},
                                     {473713, "PDF/X-3:2003"},  {473714, "PDF/X-4"},      {473715, "PDF/X-4p"},
                                     {473716, "PDF/A-1"},       {473717, "PDF/A-2"}};

}  // namespace

GOVCheckPDFXStreamFilters::GOVCheckPDFXStreamFilters(GOPDFXSupport::StandardCode standard)
    : GOVClass({.id = 4397,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}),
      standard_(standard) {
  Ready();
}

GString GOVCheckPDFXStreamFilters::GetDescription() const {
  // Keeps codes without a standard text away from the table; GetStandardName() names those. A new
  // code that gets such a text also needs an entry in kStandardsOfFilters.
  const bool isKnown = GOPDFXSupport::GetStandardText(standard_);
  return kDescription.Format(isKnown ? kStandardsOfFilters[standard_].ToString()
                                     : GOPDFXSupport::GetStandardName(standard_));
}

void GOVCheckPDFXStreamFilters::CheckEndVisitDocument(GODocument& document) {
  GAVCheckModernCompression test(standard_);
  GOVDocumentFacts::Of(document.GetGADocRef())->VisitFilterExamples(test);
  if (test.IsFound()) Finding();
}

// Fills the placeholder of the same name in kFinding; the description gets its name of the
// standard separately.
void GOVCheckPDFXStreamFilters::CreateMessages() { Constant("PDFXVersion", GOVStandardValue(standard_)); }

const GOVRegistration<GOVCheckPDFXStreamFilters> kRegisterCheckPDFXStreamFilters;
