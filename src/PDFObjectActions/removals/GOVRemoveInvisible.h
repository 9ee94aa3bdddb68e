/*
 * Declares a remover that takes its deletion from GOVDefaultRemove and differs in its place in the
 * visitor list, which brings its own selector, and in the one fixed message for older records.
 */
#pragma once

#include "PDFObjectActions/removals/GOVDefaultRemove.h"

// Removes selected paths and texts that are neither filled nor stroked.
class GOVRemoveInvisible final : public GOVClass<GOVRemoveInvisible, GOVDefaultRemove> {
 public:
  GOVRemoveInvisible();
  void ExpandInto(GOVisitorList& list) const override;
  bool InterpretRecord(GrReportDataV1& data) override { return InterpretRecordWithMessage(data, kReadout); }

 private:
  static inline const GText kName{405216, "Remove invisible objects without fill and stroke"};
  static inline const GText kFinding{4308434, "Removed invisible object"};
  static inline const GText kReadout{308434, "Removed invisible object"};
};
