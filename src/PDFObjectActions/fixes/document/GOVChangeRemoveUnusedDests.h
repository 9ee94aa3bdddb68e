/*
 * Does its whole work in ChangeDocument and keeps no state between documents; the texts below
 * reach the base through the constructor.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Removes the named destinations to which nothing leads.
class GOVChangeRemoveUnusedDests final : public GOVClass<GOVChangeRemoveUnusedDests, GOVDefaultChange> {
 public:
  GOVChangeRemoveUnusedDests();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{492920, "Remove unused destinations"};
  static inline const GText kFinding{4308496, "Removed unused destinations"};
  static inline const GText kReadout{308496, "Removed unused destinations"};
};
