/*
 * Declares a fix with no settings: the constructor takes no arguments, and ChangeDocument does the
 * work in one step on the document.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes away a document's claim to meet PDF/A.
class GOVChangeRemovePDFAVersionKey final : public GOVClass<GOVChangeRemovePDFAVersionKey, GOVDefaultChange> {
 public:
  GOVChangeRemovePDFAVersionKey();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{474110, "Remove PDF/A version key"};
  static inline const GText kFinding{4311130, "Removed PDF/A version key"};
};
