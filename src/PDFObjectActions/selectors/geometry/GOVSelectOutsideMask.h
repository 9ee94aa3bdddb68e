#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements that are completely clipped away, judged by the boxes of both. One without a clip never is.
class GOVSelectOutsideMask final : public GOVClass<GOVSelectOutsideMask, GOVDefaultSelect> {
 public:
  // With `outsideForm` the boxes of the forms around an element clip it too.
  explicit GOVSelectOutsideMask(bool outsideForm = false);
  bool SelectElement(GOElement& element) override;
  bool SelectPath(GOPath& path) override;
  bool SelectBeginForm(GOForm& form) override;
  bool SelectEndForm(GOForm&) override;

 private:
  void Fields(GOVFields& f) override { f("SelectOutSideForm", 1, outsideForm_, 2, false); }
  bool IsClippedAway(GRect box, const std::vector<GRect>& windows) const;

  static inline const GText kName{410392, "Select objects that are completely clipped away"};

  bool outsideForm_;
  GOVWork<std::vector<GRect>> forms_;  // what each open form lets through, in the page's user space
};
