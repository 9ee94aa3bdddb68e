#pragma once

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the pages on which something is transparent, with all that lies on them. Groups and text knockout alone do
// not count.
class GOVSelectTransparentPages final : public GOVClass<GOVSelectTransparentPages, GOVPageAnswer> {
 public:
  GOVSelectTransparentPages()
      : GOVClass(
            {.id = 3148, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}) {}
  bool Judge(GOPage& page) override;

 private:
  static inline const GText kName{492395, "Select pages with transparent objects"};
};
