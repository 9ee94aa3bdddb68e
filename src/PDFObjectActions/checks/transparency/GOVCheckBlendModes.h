#pragma once

#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports elements with a blend mode that PDF does not define.
class GOVCheckBlendModes final : public GOVClass<GOVCheckBlendModes, GOVFindSelected<GOVAt::kElement>>,
                                 public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckBlendModes();

 private:
  static inline const GText kName{494465, "Check for non-standard blend modes"};
  static inline const GText kFinding{4310195, "Object has a non-standard blend mode"};
};
