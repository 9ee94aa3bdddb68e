#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what needs halftone dots in print: tints, colours that are converted first, images and shadings.
class GOVSelectNonSolidColors final : public GOVClass<GOVSelectNonSolidColors, GOVDefaultSelect> {
 public:
  GOVSelectNonSolidColors()
      : GOVClass({.id = 4304, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}) {}
  bool SelectElement(GOElement& element) override;

 private:
  static inline const GText kName{410635, "Select non-solid colors"};
};
