/*
 * Selects an element that serves the purpose and whose halftone is not null; the type or name of
 * the halftone plays no part.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectHalftone.h"

#include "PDFObjectLayer/elements/GOElement.h"

GOVSelectHalftone::GOVSelectHalftone(GOVPurpose purpose)
    : GOVClass({.id = 4205, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      purpose_(purpose) {
  Ready();
}

bool GOVSelectHalftone::SelectElement(GOElement& element) {
  return !element.GetHalftone().IsNull() && GOVServesPurpose(element, purpose_);
}
