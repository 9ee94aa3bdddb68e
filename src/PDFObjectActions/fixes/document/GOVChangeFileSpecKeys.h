#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives file specifications both their names, "F" and "UF", as PDF/A-2 wants: older programs write one. Only the sets
// of the standards have it.
class GOVChangeFileSpecKeys final : public GOVClass<GOVChangeFileSpecKeys, GOVDefaultChange> {
 public:
  GOVChangeFileSpecKeys();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{473684, "Complete the names of linked and attached files"};
  static inline const GText kFinding{4380434, "Completed the names of linked or attached files"};
};
