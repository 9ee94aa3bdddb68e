#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports attached files that don't say of themselves that they are PDF/A-1 or PDF/A-2. Only the checks of PDF/A-2 have
// it.
class GOVCheckAttachedFiles final : public GOVClass<GOVCheckAttachedFiles, GOVDefaultCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckAttachedFiles();
  void CheckEndVisitDocument(GODocument& document) override;
  // Whether the document says that it is PDF/A-3, and has files that only this part allows.
  static bool NeedsPDFA3(GODocument& document);

 protected:
  // Then it may go on saying so, unless something else is wrong with it.
  void OnFinding() override;

 private:
  static inline const GText kName{473697, "Check that attached files are PDF/A"};
  static inline const GText kFinding{4310802, "Attached file is not PDF/A: %FileName%"};

  GOVWork<bool> isPDFA3_;
};
