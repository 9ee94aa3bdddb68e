#pragma once

#include <cstdint>

#include "ReportGenerationLayer/annotated/GrAnnotatedReportSettings.h"

class GADict;
class GADoc;

// What an annotated report remembers of the document that it was made from, in a dictionary of its private data.
GADict GrGetAnnotatedReportDict(const GADoc& report);  // made when missing

void GrSetAnnotatedReportVersion(const GADoc& report);
void GrSetAnnotatedReportSecurity(const GADoc& report, GrAnnotatedReportSettings::Security security);
// Notes the entries that the report is about to replace, also that there are none.
void GrSaveReplacedEntries(const GADoc& report);
