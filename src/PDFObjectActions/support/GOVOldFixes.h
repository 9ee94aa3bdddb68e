#pragma once

#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

// The line of a fix's entry in an old report: "Fixed" where the entry has the code of success, else an error.
inline void GOVPutOldOutcome(GOVOldEntry& entry, const GString& text) {
  if (entry.GetCode(GrTag::kResult) == GrTag::kWarningResult) entry.AsFixed();
  entry.Put(text);
}
