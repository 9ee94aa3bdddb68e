#pragma once

#include <cstdint>

class GADoc;
class GLngMessage;
class GString;
class GrReportDatabase;
struct GSkyFontsLogContext;

// What was reported as downloaded under that name is from then on a font that could not be, for this reason. False
// when this report told of none.
bool GSkyFontsRetractFinding(GrReportDatabase& database, const GADoc& doc, const GSkyFontsLogContext& context,
                             const GString& downloadedName, const GLngMessage& reason);
// For a font that only an earlier run's report calls downloaded. Each has a number of its own.
void GSkyFontsReportLoss(GrReportDatabase& database, const GADoc& doc, const GSkyFontsLogContext& context,
                         std::uint32_t number, const GLngMessage& reason);
