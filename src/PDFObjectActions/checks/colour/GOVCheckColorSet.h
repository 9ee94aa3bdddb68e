/*
 * Declares a check that has no fields of its own: the set lives in a GOVSelectColorSet, reached
 * through the forwarding base. Only the texts and the handling of old records are added.
 */
#pragma once

#include "PDFObjectActions/selectors/colour/GOVSelectColorSet.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports what is painted with other inks than those of a set.
class GOVCheckColorSet final
    : public GOVClass<GOVCheckColorSet, GOVForwardToSelector<GOVSelectColorSet, GOVFindSelected<GOVAt::kElement>>> {
 public:
  explicit GOVCheckColorSet(const GOVRequiredColors& set = {});
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  GString GetSought() const override;

  static inline const GText kName{492801, "Check required color set"};
  static inline const GText kFinding{4308504, "Color is used that is not from the required color set"};
  // InterpretRecord puts this on old entries; its id is 4000000 below that of kFinding.
  static inline const GText kReadout{308504, "Color is used that is not from the required color set"};
};
