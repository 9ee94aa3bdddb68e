/*
 * Answers from the card: its permissions, else kGOMayModify; without a readout, InterpretRecord
 * simply returns true.
 */
#include "VisitorFrameworkLayer/kinds/GOVEdit.h"

#include "PDFObjectLayer/document/GODocument.h"

std::uint32_t GOVEdit::GetActionFlags() const { return GetCard().permissions.value_or(kGOMayModify); }

bool GOVEdit::InterpretRecord(GrReportDataV1& data) {
  return !GetCard().readout || InterpretRecordWithMessage(data, GetCard().readout);
}
