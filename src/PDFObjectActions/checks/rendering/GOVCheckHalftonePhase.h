#pragma once

#include "PDFObjectActions/selectors/rendering/GOVSelectHalftonePhase.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports elements that have a halftone phase, and a document in which a graphics state has one.
class GOVCheckHalftonePhase final
    : public GOVClass<
          GOVCheckHalftonePhase,
          GOVForwardToSelector<GOVSelectHalftonePhase, GOVFindSelected<GOVAt::kElement | GOVAt::kDocumentEnd>>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckHalftonePhase();

 private:
  static inline const GText kName{405330, "Check halftone phase"};
  static inline const GText kFinding{4308458, "Object uses a halftone"};
  static inline const GText kReadout{308458, "Object uses a halftone"};
};
