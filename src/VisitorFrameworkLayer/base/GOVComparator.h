#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GComparator.h"

// How measured numbers are rounded before they are compared. A settings visitor may set a rule for a page, which then
// goes before what a check or a selector would do by itself. The rules are those of the process.
class GOVRoundingRules {
 public:
  enum Slot : std::int32_t { kNoSlot = -1, kTextSize, kLineWidth, kCoordinates };
  // The parameter of a mode is the number of decimals, the tolerance, or nothing. Other numbers count as Exact.
  enum Mode : std::int32_t { kNotSet = -1, RoundToDecimals, WithinTolerance, Exact };
  struct Rule {
    Mode mode = kNotSet;
    double parameter = 0;
  };

  static void SetRule(Slot slot, Mode mode, double parameter);
  static void ResetAll();
  // The rule of the slot when it is set, else the given one.
  static Rule GetRule(Slot slot, Rule orElse);
  // Only RoundToDecimals changes the value.
  static double Round(Slot slot, double value, Mode defaultMode, double defaultParameter = 0);
};

// Compares a measured number with a limit, by the rounding rule of its slot or else in its own mode. Exact allows for
// the noise of GDoubleEqual, except in "less than" and "greater than".
//   GOVComparator(GComparatorBase::Less, GOVRoundingRules::kLineWidth, GOVRoundingRules::Exact).Compare(width, limit)
class GOVComparator final : public GComparator<double> {
 public:
  GOVComparator(Operator op, GOVRoundingRules::Slot slot, GOVRoundingRules::Mode mode, double parameter = 0)
      : GComparator(op), slot_(slot), own_{mode, parameter} {}
  GOVComparator(Operator op, GOVRoundingRules::Mode mode, double parameter = 0)
      : GOVComparator(op, GOVRoundingRules::kNoSlot, mode, parameter) {}

  bool Compare(double value, double limit) const override;

 private:
  GOVRoundingRules::Slot slot_;
  GOVRoundingRules::Rule own_;
};
