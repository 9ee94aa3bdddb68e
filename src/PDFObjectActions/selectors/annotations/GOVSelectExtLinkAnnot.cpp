/*
 * Selects a link when its external type shares a bit with types_.
 */
#include "PDFObjectActions/selectors/annotations/GOVSelectExtLinkAnnot.h"

GOVSelectExtLinkAnnot::GOVSelectExtLinkAnnot(std::int32_t types)
    : GOVClass({.id = 2081, .name = kName, .certify = GOVCertify::kAnnotations, .barrier = GOVBarrier::kShares}),
      types_(types) {
  Ready();
}

bool GOVSelectExtLinkAnnot::SelectAnnotation(GOAnnotation& annotation) {
  // The cast gives null for annotations that are not links, and those are never selected.
  const auto* link = dynamic_cast<const GOAnnotLink*>(&annotation);
  return link && (link->GetExternalLinkType() & types_) != 0;
}

const GOVRegistration<GOVSelectExtLinkAnnot> kRegisterSelectExtLinkAnnot;
