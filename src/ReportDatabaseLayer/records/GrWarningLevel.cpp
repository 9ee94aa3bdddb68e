/*
 * Translates warning levels to their stored names and back through one table.
 */
#include "ReportDatabaseLayer/records/GrWarningLevel.h"

#include "ReportDatabaseLayer/values/GrStoredForm.h"

namespace {
// Indexed by the code of the level, 2 for "Caution", so the order must follow the enum.
constexpr const char* kWarningLevelNames[] = {"Unknown", "Ignore", "Caution", "Enforce", "Default"};
}

GBuffer GrWarningLevelName(GrWarningLevel level) {
  return GBuffer::FromLiteral(GrStored::GetName(kWarningLevelNames, level));
}

GrWarningLevel GrWarningLevelFromName(const GBuffer& name) {
  return GrStored::FindCode<GrWarningLevel>(kWarningLevelNames, name);
}
