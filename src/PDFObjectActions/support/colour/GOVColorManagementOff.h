#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

// While it lives, all colours are converted by the formulas of PDF: gray stays black ink, CMYK keeps its numbers.
class GOVColorManagementOff : private GNonCopyable {
 public:
  GOVColorManagementOff();
  ~GOVColorManagementOff();
};
