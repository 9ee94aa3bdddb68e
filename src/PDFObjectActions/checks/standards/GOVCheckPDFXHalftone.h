#pragma once

#include "PDFObjectActions/selectors/rendering/GOVSelectExtGState.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports what is painted with a halftone that PDF/X does not allow. A form isn't: its objects are.
class GOVCheckPDFXHalftone final
    : public GOVClass<GOVCheckPDFXHalftone,
                      GOVForwardToSelector<GOVSelectExtGState, GOVFindSelected<GOVAt::kPath | GOVAt::kText |
                                                                               GOVAt::kImage | GOVAt::kShading>>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckPDFXHalftone();

 private:
  static inline const GText kName{433080, "Check for non-PDF/X compliant halftone"};
  static inline const GText kFinding{4309930, "Halftone is not PDF/X compliant"};
};
