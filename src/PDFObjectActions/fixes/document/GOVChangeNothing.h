#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Has the contents of the selected pages written anew, which counts as no change.
class GOVChangeNothing final : public GOVClass<GOVChangeNothing, GOVDefaultChange> {
 public:
  GOVChangeNothing();
  Result ChangeBeginPage(GOPage& page) override;

 private:
  static inline const GText kName{494026, "Write page contents anew"};
};
