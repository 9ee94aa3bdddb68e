/*
 * Declares a check without settings that looks at the document as a whole in CheckDocument and
 * holds the fixed texts for its name and its finding.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document with slide shows.
class GOVCheckAltPresentations final : public GOVClass<GOVCheckAltPresentations, GOVDefaultCheck>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckAltPresentations();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{494466, "Check for alternate presentations"};
  static inline const GText kFinding{4310220, "Document has alternate presentations"};
};
