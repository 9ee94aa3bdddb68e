#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes from a certified document its history and its certificates.
class GOVChangeRemoveVWInfo final : public GOVClass<GOVChangeRemoveVWInfo, GOVDefaultChange> {
 public:
  GOVChangeRemoveVWInfo();
  // For who removes them himself, and wants the report to say so.
  void SetReportOnly(bool reportOnly) { reportOnly_ = reportOnly; }
  bool GetExtraFlag() const override { return true; }
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{472550, "Remove Veltrace PDF workflow information"};
  static inline const GText kFinding{4308174, "Removed Veltrace PDF information"};
  static inline const GText kFailure{4309582, "Failed to remove Veltrace PDF information"};
  static inline const GText kReadout{308174, "Removed Veltrace PDF information"};

  bool reportOnly_ = false;
};
