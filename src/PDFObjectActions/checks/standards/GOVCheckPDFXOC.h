#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Stands for the check of layers with the tests that PDF/X-4 asks for; the findings are that one's.
class GOVCheckPDFXOC final : public GOVClass<GOVCheckPDFXOC, GOVDefaultCheck>,
                             public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckPDFXOC();
  void ExpandInto(GOVisitorList& list) const override;

 private:
  static inline const GText kName{433230, "Check if layer is PDF/X-4 compliant"};
};
