/*
 * Declares a halftone removal that depends on the halftone itself and not on a purpose, so it has
 * one fixed id and needs no constructor arguments. Soft mask content is left out of its kinds.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes halftones that PDF/X does not allow off elements.
class GOVChangeRemoveNonPDFXHT final : public GOVClass<GOVChangeRemoveNonPDFXHT, GOVDefaultChange> {
 public:
  GOVChangeRemoveNonPDFXHT()
      : GOVClass({.id = 4314,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kRenderingContent,
                  .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}) {}
  Result ChangeElement(GOElement& element) override;

 private:
  static inline const GText kName{433090, "Remove non-PDF/X compliant halftone"};
  static inline const GText kFinding{4309940, "Removed non PDF/X compliant halftone"};
};
