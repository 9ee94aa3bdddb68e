/*
 * Declares a fix that needs only the document: nothing is chosen beforehand, and the two texts are
 * fixed, without placeholders.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes away a document's claim to meet PDF/X.
class GOVChangeRemovePDFXVersionKey final : public GOVClass<GOVChangeRemovePDFXVersionKey, GOVDefaultChange> {
 public:
  GOVChangeRemovePDFXVersionKey();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{474120, "Remove PDF/X version key"};
  static inline const GText kFinding{4311140, "Removed PDF/X version key"};
};
