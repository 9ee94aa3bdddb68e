/*
 * Declares a check without settings or selector: CheckDocument looks at the document directly, and
 * the name and finding are fixed texts.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document without a complete file identifier.
class GOVCheckDocumentID final : public GOVClass<GOVCheckDocumentID, GOVDefaultCheck>,
                                 public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckDocumentID();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{433100, "Check document unique IDs"};
  static inline const GText kFinding{4309950, "Document has no PDF document IDs"};
};
