#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports texts in a TrueType font whose encoding PDF/X-4 does not allow.
class GOVCheckPDFX4TrueTypeFont final : public GOVClass<GOVCheckPDFX4TrueTypeFont, GOVFindSelected<GOVAt::kTextBase>>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckPDFX4TrueTypeFont();

 private:
  static inline const GText kName{494345, "Check if TrueType fonts are PDF/X-4 or PDF/X-4p compliant"};
  static inline const GText kFinding{4310145, "TrueType font encoding is not compatible with PDF/X-4 or PDF/X-4p"};
};
