#pragma once

#include "VisitorFrameworkLayer/base/GOVComparator.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Compares sizes of text: to two decimals, unless the page has a rounding rule for them.
inline bool GOVCompareTextSizes(double size, std::int32_t op, double limit) {
  return GOVComparator(static_cast<GComparatorBase::Operator>(op), GOVRoundingRules::kTextSize,
                       GOVRoundingRules::RoundToDecimals, 2)
      .Compare(size, limit);
}
inline double GOVRoundTextSize(double size) {
  return GOVRoundingRules::Round(GOVRoundingRules::kTextSize, size, GOVRoundingRules::RoundToDecimals, 2);
}

// Selects texts, clipping ones too, by the size that they have on the page.
class GOVSelectTextPointSize final : public GOVClass<GOVSelectTextPointSize, GOVDefaultSelect> {
 public:
  explicit GOVSelectTextPointSize(GComparatorBase::Operator op = GComparatorBase::Greater, double pointSize = 4);
  // Of a text of the current content; never negative. It is how high the letters stand, wherever that leads on the
  // page: a form may squeeze them.
  static double GetPointSize(const GOTextBase& text);
  GString GetDescription() const override;
  bool SelectTextBase(GOTextBase& text) override {
    return GOVCompareTextSizes(GetPointSize(text), operator_, pointSize_);
  }

 private:
  void Fields(GOVFields& f) override {
    f("Operator", 1, operator_);
    f("PointSize", 2, pointSize_);
  }

  static inline const GText kName{400060, "Select text by point size"};
  static inline const GText kDescription{400061, "Select text if point size is %1 %2 pt"};

  std::int32_t operator_;
  double pointSize_;
};
