#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Cuts the boxes of a page to its media box, and removes those of which nothing is left.
class GOVChangeNormalizeBox final : public GOVClass<GOVChangeNormalizeBox, GOVDefaultChange> {
 public:
  GOVChangeNormalizeBox();

  Result ChangeBeginPage(GOPage& page) override;

 private:
  static inline const GText kName{433350, "Normalize page boxes"};
  static inline const GText kFinding{4310440, "Normalized page boxes"};
};
