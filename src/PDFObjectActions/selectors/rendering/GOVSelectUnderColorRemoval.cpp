/*
 * Selects an element that has an undercolour-removal function and serves the purpose, which is
 * asked only when the function is there.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectUnderColorRemoval.h"

#include "PDFObjectLayer/elements/GOElement.h"

GOVSelectUnderColorRemoval::GOVSelectUnderColorRemoval(GOVPurpose purpose)
    : GOVClass({.id = 4203, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      purpose_(purpose) {
  Ready();
}

bool GOVSelectUnderColorRemoval::SelectElement(GOElement& element) {
  return element.GetUndercolorRemoval() && GOVServesPurpose(element, purpose_);
}
