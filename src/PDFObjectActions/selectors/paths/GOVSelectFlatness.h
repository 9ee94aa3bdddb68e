#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects paths and texts by the flatness tolerance that they are drawn with.
class GOVSelectFlatness final : public GOVClass<GOVSelectFlatness, GOVDefaultSelect> {
 public:
  // Not the numbers of GComparatorBase: the first settings knew only two.
  enum Operator : std::int32_t { kLess = 1, kMore, kAtMost, kEqual, kNotEqual, kAtLeast };

  explicit GOVSelectFlatness(double flatness = 1, Operator op = kLess);
  // Into the range that PDF allows.
  static double Clamp(double flatness);

  GString GetDescription() const override;
  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;

 private:
  void Fields(GOVFields& f) override {
    f("Flatness", 1, flatness_);
    f("Operator", 2, operator_);
  }
  std::int32_t WriteVersion(std::int32_t needed) const override {
    return operator_ == kLess || operator_ == kMore ? 1 : needed;
  }
  bool HasOperator() const { return operator_ >= kLess && operator_ <= kAtLeast; }
  bool Matches(double flatness) const;

  static inline const GText kName{492410, "Select flatness"};
  static inline const GText kDescription{492415, "Select objects with a flatness %1 %2"};
  static inline const GText kOperators[] = {
      {492413, "less than"}, {492412, "more than"},    {492416, "less than or equal to"},
      {492417, "equal to"},  {492418, "not equal to"}, {492419, "more than or equal to"}};

  double flatness_;
  Operator operator_;
};
