/*
 * Keeps three rounding rules and hands those that are set to GOVRoundingRules at the start of each
 * page.
 */
#include "PDFObjectActions/fixes/geometry/GOVChangeRoundingRules.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeRoundingRules::GOVChangeRoundingRules()
    : GOVClass({.id = 4784, .name = kName, .certify = GOVCertify::kNothing}) {
  rules_.fill({kLeave, 0});
  Ready();
}

void GOVChangeRoundingRules::SetRule(GOVRoundingRules::Slot slot, const GOVRoundingRules::Rule& rule) {
  rules_.at(slot) = rule;
  Ready();
}

void GOVChangeRoundingRules::Fields(GOVFields& f) {
  // A rule that is missing from what is read must not keep its value from before.
  if (f.IsReading()) rules_.fill({kLeave, 0});
  // The names stand in the order of the slots, and there must be as many as the array has
  // elements.
  auto& [text, line, coordinates] = rules_;
  f("TextSize_Rule", 1, text.mode);
  f("TextSize_Param1", 2, text.parameter);
  f("LineWidth_Rule", 6, line.mode);
  f("LineWidth_Param1", 7, line.parameter);
  f("Coordinates_Rule", 11, coordinates.mode);
  f("Coordinates_Param1", 12, coordinates.parameter);
}

void GOVChangeRoundingRules::BeginPage(GOPage&) {
  for (const auto slot : {GOVRoundingRules::kTextSize, GOVRoundingRules::kLineWidth, GOVRoundingRules::kCoordinates}) {
    // kLeave is -2, so modes from -1 on are handed over.
    if (rules_[slot].mode > kLeave) GOVRoundingRules::SetRule(slot, rules_[slot].mode, rules_[slot].parameter);
  }
}

const GOVRegistration<GOVChangeRoundingRules> kRegisterChangeRoundingRules;
