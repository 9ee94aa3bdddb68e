#pragma once

#include "PDFObjectActions/support/state/GOVPurposeVariants.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// The base of fixes that take one entry out of the graphics state, with an ID for each purpose.
class GOVRemoveStateEntry : public GOVPurposeVariants<GOVDefaultChange> {
 public:
  bool InterpretRecord(GrReportDataV1& data) override {
    if (GetCard().readout) GOVOldEntry(data).AsFixed().PutAtObject(GetCard().readout.ToString());
    return true;
  }

 protected:
  using GOVPurposeVariants::GOVPurposeVariants;
};
