#pragma once

#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

class GADict;
class GADoc;
class GInternedName;
class GPathName;
class GrReportDatabaseSet;
class GrReportItem;
class GrValueFileInfo;

// What a report's PDF file holds for programs, in a dictionary of its catalog.

// Made when there is none.
GADict GetReportPrivateDict(const GADoc& report);
// An empty handle when there is none.
GADict FindReportPrivateDict(const GADoc& report);

// The entry of a database that is not there stays as it is.
void WriteReportDatabases(const GADoc& report, GrReportDatabaseSet& reportData);
// Null for a file without findings of version 2.
std::unique_ptr<GrReportDatabaseSet> ReadReportDatabases(const GADoc& report);
// Copies the stream under the key to a file. False, and no file, unless it is a database of version 2.
bool ExtractEmbeddedDatabase(const GADoc& report, const GPathName& target, const GInternedName& key);

// The engine that checked the document, and this library as the maker of the report.
void WriteReportApplicationInfo(const GADoc& report, const GString& engine);
GString ApplicationVersionText();    // the product's name and version
GString ReportingApplicationText();  // with its build

// The paths take the place of those in the facts, where they are not empty.
void WriteReportFileInfo(const GADoc& report, GrValueFileInfo facts, const GPathName& path,
                         const GPathName& relativePath);

// Who checked the document, and when. What the item lacks is empty.
struct GrEngineInfo {
  GString hostApplication;
  GString engineFlavor;  // empty when it is the host application
  GString extendedEngineFlavor;
  GString dateText;  // as people read it; as it was stored when it is no date
  std::optional<GDateTime> date;
};
// Of an item about the engine; whether it names the application, the engine or the date.
bool ReadEngineInfo(const GrReportItem& item, GrEngineInfo& info);
// "Preflighted on 24 May 2024 by A powered by B"
GString GrPreflightedOnText(const GrEngineInfo& info);
GString GrReportForText(const GString& fileName);
GString GrGeneratedByText();
