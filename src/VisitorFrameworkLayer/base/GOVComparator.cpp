/*
 * Rounds and compares measured numbers by a table of rules shared by the process. A rule set for a
 * slot wins over the mode that the caller brings along; without one, the caller's applies.
 */
#include "VisitorFrameworkLayer/base/GOVComparator.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"

namespace {

std::array<GOVRoundingRules::Rule, GOVRoundingRules::kCoordinates + 1> roundingRules;

// Keeps kNoSlot, which is -1, and other stray values from being used as an index.
bool IsRuleSlot(GOVRoundingRules::Slot slot) {
  return slot >= GOVRoundingRules::kTextSize && slot <= GOVRoundingRules::kCoordinates;
}

double FactorOfDecimals(double decimals) {
  constexpr double kMostDecimals = 15;
  // Gives 100 for 2.7 decimals, 1 for anything below 1, and no more than 10 to the 15th.
  return decimals >= 1 ? std::pow(10.0, std::trunc(std::min(decimals, kMostDecimals))) : 1;
}

// A little more than a half, so that 12.345 goes up although its double lies just below, and also where a program wrote
// it in single precision: browsers make 6.6599998 px of 5 pt.
double RoundScaled(double value, double factor) { return std::floor(value * factor + 0.501); }

}  // namespace

void GOVRoundingRules::SetRule(Slot slot, Mode mode, double parameter) {
  if (IsRuleSlot(slot)) roundingRules[slot] = {mode, parameter};
}

void GOVRoundingRules::ResetAll() { roundingRules.fill({}); }

GOVRoundingRules::Rule GOVRoundingRules::GetRule(Slot slot, Rule orElse) {
  // Setting a slot to kNotSet therefore brings the caller's rule back.
  return IsRuleSlot(slot) && roundingRules[slot].mode != kNotSet ? roundingRules[slot] : orElse;
}

double GOVRoundingRules::Round(Slot slot, double value, Mode defaultMode, double defaultParameter) {
  const Rule rule = GetRule(slot, {defaultMode, defaultParameter});
  if (rule.mode != RoundToDecimals) return value;
  const double factor = FactorOfDecimals(rule.parameter);
  return RoundScaled(value, factor) / factor;
}

bool GOVComparator::Compare(double value, double limit) const {
  const GOVRoundingRules::Rule rule = GOVRoundingRules::GetRule(slot_, own_);
  if (rule.mode == GOVRoundingRules::RoundToDecimals) {
    const double factor = FactorOfDecimals(rule.parameter);
    // Compares the scaled whole numbers without dividing back: with two decimals, 0.254 and 0.25
    // both become 25 and are equal.
    return GComparator::Compare(RoundScaled(value, factor), RoundScaled(limit, factor));
  }
  if (rule.mode == GOVRoundingRules::WithinTolerance)
    return GToleranceComparator(GetOperator(), rule.parameter).Compare(value, limit);
  switch (GetOperator()) {
    case LessOrEqual:
    case Equal:
    case GreaterOrEqual:
      // Noise counts as equality, so a value a hair above the limit still passes LessOrEqual.
      return GComparator::Compare(value, limit) || GDoubleEqual(value, limit);
    case NotEqual:
      return !GDoubleEqual(value, limit);
    default:
      return GComparator::Compare(value, limit);
  }
}
