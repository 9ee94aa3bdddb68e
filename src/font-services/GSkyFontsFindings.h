#pragma once

class GADoc;
class GLngMessage;
class GString;
class GrReportDatabase;
struct GSkyFontsLogContext;

// What was reported as downloaded under that name is from then on a font that could not be, for this reason.
void GSkyFontsRetractFinding(GrReportDatabase& database, const GADoc& doc, const GSkyFontsLogContext& context,
                             const GString& downloadedName, const GLngMessage& reason);
