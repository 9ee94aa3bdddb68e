#pragma once

#include "VisitorFrameworkLayer/frame/GOVAction.h"

// What fixes, additions and removals have in common.
class GOVEdit : public GOVAction {
 public:
  enum Result : std::int32_t { kUnchanged = 0, kChanged = 3 };
  friend constexpr Result operator|(Result a, Result b) { return a == kUnchanged ? b : a; }
  friend constexpr Result& operator|=(Result& a, Result b) { return a = a | b; }

  GrCategory GetVisitorKind() const override { return GrCategory::kFix; }
  std::uint32_t GetActionFlags() const override;
  bool ModifiesDocument() const override { return true; }
  // The line "Fixed" with the card's `readout`, where it has one.
  bool InterpretRecord(GrReportDataV1& data) override;

 protected:
  using GOVAction::GOVAction;

  // Files the card's finding for the current object: `return Changed();` ends most operations.
  Result Changed(bool changed = true) {
    if (changed) LogInstance();
    return changed ? kChanged : kUnchanged;
  }
};
