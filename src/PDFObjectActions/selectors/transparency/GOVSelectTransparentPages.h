#pragma once

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the pages on which something is transparent, with all that lies on them. Groups and text knockout alone do
// not count.
class GOVSelectTransparentPages final : public GOVClass<GOVSelectTransparentPages, GOVPageAnswer> {
 public:
  GOVSelectTransparentPages()
      : GOVClass(
            {.id = 3148, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}) {}
  // Also those where groups blend in a colour space that the file names: what is opaque in them goes through it, too.
  // This is not stored.
  void SetIncludesGroups() { includesGroups_ = true; }
  bool Judge(GOPage& page) override;

 private:
  bool includesGroups_ = false;

  static inline const GText kName{492395, "Select pages with transparent objects"};
};
