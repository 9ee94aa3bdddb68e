#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports images whose samples are stretched more one way than the other, by more than a percentage.
class GOVCheckXYScalingDifference final : public GOVClass<GOVCheckXYScalingDifference, GOVDefaultCheck> {
 public:
  explicit GOVCheckXYScalingDifference(std::int32_t limit = 15);
  void CheckImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override { f("ScalingDifferenceLimit", 1, limit_); }
  void CreateMessages() override { Constant("ScalingDifferenceLimit", limit_); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{410535, "Check XY scaling difference"};
  static inline const GText kFinding{4301121, "XY scaling difference of image is %ScalingDifference%%%"};
  static inline const GText kOldFinding{301121, "XY scaling difference of image is %1 %"};

  std::int32_t limit_;
};
