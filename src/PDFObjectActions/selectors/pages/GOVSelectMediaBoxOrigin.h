#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects the pages whose media box does not start at 0, 0; not what lies on them.
class GOVSelectMediaBoxOrigin final : public GOVClass<GOVSelectMediaBoxOrigin, GOVDefaultSelect> {
 public:
  GOVSelectMediaBoxOrigin();

  static bool IsOffOrigin(const GOPage& page);
  bool SelectBeginPage(GOPage& page) override { return IsOffOrigin(page); }

 private:
  static inline const GText kName{494490, "Select by media box origin"};
};
