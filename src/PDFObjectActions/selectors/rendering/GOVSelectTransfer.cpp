/*
 * Selects elements with transfer functions that serve the purpose and, for two of the purposes,
 * also the end of a document whose printed state dictionaries hold one.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectTransfer.h"

#include "PDFObjectActions/support/state/GOVStateDictionaries.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "pdf-core/objects/GAContainers.h"

GOVSelectTransfer::GOVSelectTransfer(GOVPurpose purpose)
    : GOVClass({.id = 4204, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}), purpose_(purpose) {
  Ready();
}

bool GOVSelectTransfer::SelectElement(GOElement& element) {
  return !element.GetTransferFunctions().IsEmpty() && GOVServesTransferPurpose(element, purpose_);
}

bool GOVSelectTransfer::SelectEndVisitDocument(GODocument& document) {
  // For other purposes the document isn't walked at all.
  if (purpose_ != kGOVForAllTransfers && purpose_ != kGOVForNonDefaultTransfers) return false;
  return GOVWalkPrintedStateDictionaries(document, [&](const GADict& state) {
    // TR counts by its presence alone, while the second transfer entry is judged by the purpose.
    return state.Contains("TR"_name) || GOVHasSecondTransfer(state, purpose_);
  });
}
