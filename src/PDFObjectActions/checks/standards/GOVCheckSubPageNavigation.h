/*
 * Declares a page check without settings, which needs only the start of a page and so overrides no
 * callback for the contents that follow.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports pages that a presentation shows in steps.
class GOVCheckSubPageNavigation final : public GOVClass<GOVCheckSubPageNavigation, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckSubPageNavigation();
  void CheckBeginPage(GOPage& page) override;

 private:
  static inline const GText kName{494467, "Check for sub-page navigation support"};
  static inline const GText kFinding{4310205, "Page has sub-page navigation support"};
};
