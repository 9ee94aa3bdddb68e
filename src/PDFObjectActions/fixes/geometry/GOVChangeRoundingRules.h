#pragma once

#include <array>

#include "VisitorFrameworkLayer/base/GOVComparator.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

// Says how the visitors behind it round text sizes, line widths and coordinates before they compare them.
class GOVChangeRoundingRules final : public GOVClass<GOVChangeRoundingRules, GOVSettings> {
 public:
  GOVChangeRoundingRules();
  void SetRule(GOVRoundingRules::Slot slot, const GOVRoundingRules::Rule& rule);

  void BeforePage() override { GOVRoundingRules::ResetAll(); }
  void BeginPage(GOPage& page) override;
  void AfterPage() override { GOVRoundingRules::ResetAll(); }

 private:
  static constexpr auto kLeave = static_cast<GOVRoundingRules::Mode>(-2);  // as a visitor before it has set it

  void Fields(GOVFields& f) override;

  static inline const GText kName{473930, "Override rounding rules"};

  std::array<GOVRoundingRules::Rule, 3> rules_;  // by slot
};
