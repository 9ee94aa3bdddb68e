#pragma once

#include <cstdint>

#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

// For the InterpretRecord of a visitor that is no check: calls `use(GOVOldEntry&)` for each entry that an old report
// has under the ID. False when one of them made a line that was an error.
template <class Use>
bool GOVForEachOldEntry(GrReportDataV1& data, std::int32_t visitorID, Use use) {
  bool passed = true;
  for (std::int32_t i = 0, count = data.CountEntries(visitorID); i < count; ++i) {
    data.SelectEntry(visitorID, i);
    GOVOldEntry entry(data);
    use(entry);
    passed = passed && entry.HasPassed();
  }
  return passed;
}
