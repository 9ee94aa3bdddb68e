#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Removes the list of layers that programs leave behind when they take out the last one: the first part of PDF/A allows
// none. Only the sets of the standards have it.
class GOVChangeEmptyLayerList final : public GOVClass<GOVChangeEmptyLayerList, GOVDefaultChange> {
 public:
  GOVChangeEmptyLayerList();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{473683, "Remove an empty list of layers"};
  static inline const GText kFinding{4380433, "Removed the empty list of layers"};
};
