#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects paths and texts that are neither filled nor stroked.
class GOVSelectInvisible final : public GOVClass<GOVSelectInvisible, GOVDefaultSelect> {
 public:
  GOVSelectInvisible()
      : GOVClass(
            {.id = 4202, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}) {}

  static bool IsInvisible(GOElement& element);
  bool SelectElement(GOElement& element) override { return IsInvisible(element); }

 private:
  static inline const GText kName{405212, "Select invisible objects without fill and stroke"};
};

// The same under the name that older action lists have for it.
class GOVSelectNonRenderingObjects final : public GOVClass<GOVSelectNonRenderingObjects, GOVDefaultSelect> {
 public:
  GOVSelectNonRenderingObjects()
      : GOVClass(
            {.id = 2025, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}) {}
  bool SelectElement(GOElement& element) override { return GOVSelectInvisible::IsInvisible(element); }

 private:
  static inline const GText kName{410290, "Select objects that use neither stroke nor fill"};
};
