#pragma once

#include <unordered_set>

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Stands behind two selectors, and selects the elements of the first whose box meets that of another element of the
// second, as far as both show. It looks at a page and its forms, not into patterns, glyphs and soft masks.
class GOVSelectOverlapping final : public GOVClass<GOVSelectOverlapping, GOVDefaultSelect> {
 public:
  GOVSelectOverlapping()
      : GOVClass({.id = 4307, .name = kName, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kLeads}) {}

  std::int32_t GetSelectionInputs() const override { return 2; }
  bool SelectBeginPage(GOPage& page) override;
  bool SelectElement(GOElement& element) override { return overlapping_->contains(&element); }
  bool SelectEndPage(GOPage&) override;

 private:
  static inline const GText kName{410655, "Select overlapping objects"};

  GOVWork<std::unordered_set<const GOElement*>> overlapping_;
};
