#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports attached files that don't say of themselves that they are PDF/A-1 or PDF/A-2. Only the checks of PDF/A-2 have
// it.
class GOVCheckAttachedFiles final : public GOVClass<GOVCheckAttachedFiles, GOVDefaultCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckAttachedFiles();
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{473697, "Check that attached files are PDF/A"};
  static inline const GText kFinding{4310802, "Attached file is not PDF/A: %FileName%"};
};
