/*
 * Selects by halftone phase at two points: for each element, by comparing its phase with the
 * default one, and at the end of a document, by looking for the entry in the state dictionaries.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectHalftonePhase.h"

#include "PDFObjectActions/support/state/GOVStateDictionaries.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "pdf-core/objects/GAContainers.h"

GOVSelectHalftonePhase::GOVSelectHalftonePhase(std::int32_t elements)
    : GOVClass({.certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}), elements_(elements) {
  Ready();
}

bool GOVSelectHalftonePhase::SelectElement(GOElement& element) {
  if (element.GetHalftonePhase() == GOHalftonePhase()) return false;
  // Kinds are compared for equality, not by common bits, so a setting that combines two kinds
  // doesn't match an element of just one.
  return elements_ == GOVElementBits::kEveryElement ||
         (elements_ != 0 && elements_ != GOVElementBits::kShadings && elements_ == GOVElementBits::Of(element));
}

bool GOVSelectHalftonePhase::SelectEndVisitDocument(GODocument& document) {
  // The presence of HTP is enough here, whatever its value.
  return elements_ == GOVElementBits::kEveryElement &&
         GOVWalkAllStateDictionaries(document, [](const GADict& state) { return state.Contains("HTP"_name); });
}
