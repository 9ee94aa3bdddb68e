#pragma once

#include <cstdint>

#include "ReportDatabaseLayer/version1/GODBInterpreter.h"

class GOVisitorBase;
class GrReportDataV1;
class GrReportDatabaseV1;

// What the readout and the PDF report of an old report share.

// Makes an interpreter the current one while it lives.
class GODBInterpreterScope : GNonCopyable {
 public:
  explicit GODBInterpreterScope(GODBInterpreter& interpreter) : before_(GODBInterpreter::SwapCurrent(&interpreter)) {}
  ~GODBInterpreterScope() { GODBInterpreter::SwapCurrent(before_); }

 private:
  GODBInterpreter* const before_;
};

// The IDs under which the run itself left entries: failures, and objects that it could not handle.
bool IsSystemRecordID(std::int32_t id);
// False when one of the messages is an error.
bool InterpretSystemRecords(GODBInterpreter& interpreter, GrReportDataV1& data, std::int32_t id);
// The one error that a report may hold beside its entries.
void InterpretSingleError(GODBInterpreter& interpreter, const GrReportDatabaseV1& database);

// Whether the visitor knows the layouts of all its entries.
bool CanVisitorReadEntries(const GOVisitorBase& visitor, GrReportDataV1& data);
// Whether any entry under the ID, of whatever layout, is marked as an error.
bool HasErrorEntry(const GrReportDatabaseV1& database, std::int32_t id);
