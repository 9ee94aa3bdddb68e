#pragma once

#include <cstdint>

#include "ReportDatabaseLayer/records/GrCategory.h"
#include "ReportDatabaseLayer/records/GrWarningLevel.h"

class GODocument;
class GrRecord;
class GrReportDatabaseSet;

// Files a finding about the whole document that comes from no visitor. Readers see it after the next flush. Values that
// its message shows go into the record that it answers.
GrRecord& GPrLogOnDocument(GrReportDatabaseSet& databases, GODocument& document, GrCategory category,
                           GrWarningLevel level, std::int32_t message);
