/*
 * Selects an element if it has a black-generation function and also serves the purpose from the
 * settings; both conditions must hold, and the purpose is asked only when there is a function.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectBlackGeneration.h"

#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectBlackGeneration::GOVSelectBlackGeneration(GOVPurpose purpose)
    : GOVClass({.id = 4197, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      purpose_(purpose) {
  Ready();
}

bool GOVSelectBlackGeneration::SelectElement(GOElement& element) {
  return element.GetBlackGeneration() && GOVServesPurpose(element, purpose_);
}

const GOVRegistration<GOVSelectBlackGeneration> kRegisterSelectBlackGeneration;
