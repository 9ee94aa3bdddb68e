#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Has every content written anew, which leaves out the resources that it does not use. That counts as no change.
class GOVChangeCleanRes final : public GOVClass<GOVChangeCleanRes, GOVDefaultChange> {
 public:
  GOVChangeCleanRes();
  Result ChangeBeginContent(GOContent& content) override;
};
