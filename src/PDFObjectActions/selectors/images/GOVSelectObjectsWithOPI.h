#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects images and forms that have OPI information, or lie in a form that has.
class GOVSelectObjectsWithOPI final : public GOVClass<GOVSelectObjectsWithOPI, GOVDefaultSelect> {
 public:
  GOVSelectObjectsWithOPI()
      : GOVClass({.id = 2087, .name = kName, .certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}) {}
  bool SelectBeginForm(GOForm& form) override;
  bool SelectImage(GOImage& image) override;

 private:
  static inline const GText kName{472190, "Select images with OPI info"};
};
