#pragma once

#include <cstdint>

class GODocument;
class GrReportDatabaseSet;

enum class GVLFlattenStatus : std::int32_t { kFailed = 0, kNothingToDo = 1, kFlattened = 2 };

// Tells among the fixes what came of flattening, unless there was nothing to do. It does not flush.
void GVLWriteFlattenerLog(GrReportDatabaseSet& databases, GODocument& document, GVLFlattenStatus status);
