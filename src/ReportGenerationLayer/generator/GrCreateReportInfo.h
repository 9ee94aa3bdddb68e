#pragma once

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GODocument;
class GmProfile;
class GrReportDatabaseSet;
class GrWorkflowReportInfo;

// What a report is made from. All of it is borrowed until the report is written, and only the first is needed.
struct GrCreateReportInfo {
  GrReportDatabaseSet* reportData = nullptr;
  GPathName settingsPath;  // the template
  const GrWorkflowReportInfo* workflowStatus = nullptr;
  GmProfile* profile = nullptr;
  GPathName outputPath;      // empty: the report stays in memory
  GPathName reportLocation;  // where its links start from; empty: the output path
  GPathName sourcePath;      // where it says that the document is
  GODocument* document = nullptr;
  GPathName documentPath;  // counts only without the document
};
