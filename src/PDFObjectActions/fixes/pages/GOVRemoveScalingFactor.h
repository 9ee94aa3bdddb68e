#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes the user unit from pages: they become smaller, or it is built into their content and boxes.
class GOVRemoveScalingFactor final : public GOVClass<GOVRemoveScalingFactor, GOVDefaultChange> {
 public:
  explicit GOVRemoveScalingFactor(bool apply);

  // Pages that are too large for viewers and standards without a factor keep theirs.
  void KeepOnLargePages() { keepsOnLargePages_ = true; }

  Result ChangeBeginPage(GOPage& page) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override { f("Scale", 1, apply_); }
  void FieldsChanged() override;

  bool apply_, keepsOnLargePages_ = false;
};
