#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the pages whose media box does not start at 0, 0.
class GOVCheckMediaBoxOrigin final : public GOVClass<GOVCheckMediaBoxOrigin, GOVDefaultCheck> {
 public:
  GOVCheckMediaBoxOrigin();

  void CheckBeginPage(GOPage& page) override;

 private:
  static inline const GText kName{494270, "Check media box origin"};
  static inline const GText kFinding{4310310, "Media box origin is not at coordinates 0,0"};
};
