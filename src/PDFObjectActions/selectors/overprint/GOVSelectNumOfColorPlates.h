#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements by the number of plates on which they put ink. Images and shadings count as fills.
class GOVSelectNumOfColorPlates final : public GOVClass<GOVSelectNumOfColorPlates, GOVDefaultSelect> {
 public:
  explicit GOVSelectNumOfColorPlates(GComparatorBase::Operator op = GComparatorBase::Greater, std::int32_t plates = 2,
                                     bool fill = true, bool stroke = true);
  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;

  std::int32_t operator_, plates_;
  bool fill_, stroke_;
};
