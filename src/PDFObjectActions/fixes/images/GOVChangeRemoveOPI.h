#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes from images and forms their references to originals in high resolution.
class GOVChangeRemoveOPI final : public GOVClass<GOVChangeRemoveOPI, GOVDefaultChange> {
 public:
  GOVChangeRemoveOPI();
  Result ChangeXObject(GOXObject& object) override;

 private:
  static inline const GText kName{400450, "Remove OPI"};
  static inline const GText kFinding{4308125, "Removed OPI"};
  static inline const GText kReadout{308125, "Removed OPI"};
};
