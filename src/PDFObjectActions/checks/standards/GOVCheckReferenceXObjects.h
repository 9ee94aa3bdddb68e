#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports forms that stand for a page of another file.
class GOVCheckReferenceXObjects final : public GOVClass<GOVCheckReferenceXObjects, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckReferenceXObjects();
  void CheckBeginForm(GOForm& form) override;

 private:
  static inline const GText kName{494457, "Check for reference XObjects"};
  static inline const GText kFinding{4310190, "Form is a reference XObject"};
};
