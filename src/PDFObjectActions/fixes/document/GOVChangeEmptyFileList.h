#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Removes the list of attached files that programs leave behind when they take out the last one: the first part of
// PDF/A allows none. Only the sets of the standards have it.
class GOVChangeEmptyFileList final : public GOVClass<GOVChangeEmptyFileList, GOVDefaultChange> {
 public:
  GOVChangeEmptyFileList();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{473682, "Remove an empty list of attached files"};
  static inline const GText kFinding{4380432, "Removed the empty list of attached files"};
};
