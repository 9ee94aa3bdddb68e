/*
 * Keeps data for programs in one dictionary of a report's catalog: databases, facts about the file
 * and the names of the programs involved. Writers get the dictionary through GetReportPrivateDict,
 * which makes it on demand, while the lookup of a database uses FindReportPrivateDict and leaves
 * the report as it is. Databases are read by way of temporary files, because they are opened by
 * path. ReadEngineInfo stands apart, as it takes its values from a report item.
 */
#include "ReportGenerationLayer/document/GrReportPrivateData.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "pdf-core/objects/GAScalars.h"

namespace {

// An empty handle unless it is a database of version 2.
GAStream FindEmbeddedDatabase(const GADoc& report, const GInternedName& key) {
  constexpr std::int32_t kVersion = 2;
  const GADict data = FindReportPrivateDict(report);
  if (!data.IsValid() || !data.Get(key).Is(kGAStream)) return GAStream();
  const GAStream stream = GAStream::FromObject(data.Get(key));
  // A stream without a version counts as 0 and is refused like one of another version.
  return GrFileFacts::ReadInteger(stream.GetDict(), "Version"_name, 0) == kVersion ? stream : GAStream();
}

// The caller deletes the file. Empty when there is no such database.
GPathName ExtractToTemporaryFile(const GADoc& report, const GInternedName& key, const char* pattern) {
  GPathName path;
  // Asked before the file is made, so that a report without such a database leaves nothing in the
  // temporary folder.
  if (!FindEmbeddedDatabase(report, key).IsValid()) return path;
  GFileSystem::CreateUniqueFilePath(
      GPathName::GPathNameJoined(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), pattern), path);
  try {
    ExtractEmbeddedDatabase(report, path, key);
  } catch (...) {
    // When the copy fails the caller never learns the path, so the file has to go here.
    GFileSystem::DeleteFileNoThrow(path);
    throw;
  }
  return path;
}

}  // namespace

GADict FindReportPrivateDict(const GADoc& report) {
  const GAObject data = report.GetRoot().Get("NVRL:Norvane"_name);
  return data.Is(kGADict) ? GADict::FromObject(data) : GADict();
}

GADict GetReportPrivateDict(const GADoc& report) {
  // An entry that is no dictionary is replaced too. The second lookup then returns what the
  // catalog holds.
  if (!FindReportPrivateDict(report).IsValid()) report.GetRoot().Put("NVRL:Norvane"_name, GADict(report, kGAIndirect));
  return FindReportPrivateDict(report);
}

void WriteReportDatabases(const GADoc& report, GrReportDatabaseSet& reportData) {
  GAStream findings, signOffs;
  reportData.EmbedDatabases(report, findings, signOffs);
  const GADict data = GetReportPrivateDict(report);
  if (findings.IsValid()) data.Put("ReportDatabase"_name, findings);
  if (signOffs.IsValid()) data.Put("SignOffDatabase"_name, signOffs);
}

std::unique_ptr<GrReportDatabaseSet> ReadReportDatabases(const GADoc& report) {
  const GPathName findings = ExtractToTemporaryFile(report, "ReportDatabase"_name, "TempRDB2_XXXXX");
  if (findings.IsEmpty()) return nullptr;
  auto databases = std::make_unique<GrReportDatabaseSet>();
  databases->OpenDatabase(findings, true);
  const GPathName signOffs = ExtractToTemporaryFile(report, "SignOffDatabase"_name, "TempSignOffDB2_XXXXX");
  // Sign-offs are optional, unlike the findings: they are linked to the database opened above only
  // when the report has them.
  if (!signOffs.IsEmpty()) databases->OpenLinkedDatabase(signOffs, true);
  return databases;
}

bool ExtractEmbeddedDatabase(const GADoc& report, const GPathName& target, const GInternedName& key) {
  const GAStream stream = FindEmbeddedDatabase(report, key);
  if (!stream.IsValid()) return false;
  GFileOutStream file(target, true);
  GInStreamCopyToOutStream(*stream.GetInStream(true), file);
  file.Close();
  return true;
}

GString ApplicationVersionText() {
  const GflFlavorData* product = GflFlavorData::Get();
  return product ? product->GetApplicationName() + GString(" ") + product->GetVersionText() : GString();
}

GString ReportingApplicationText() {
  const GflFlavorData* product = GflFlavorData::Get();
  return product ? product->GetApplicationName() + GString(" ") + product->GetVersionTextWithBuild() : GString();
}

void WriteReportApplicationInfo(const GADoc& report, const GString& engine) {
  const GADict data = GetReportPrivateDict(report);
  data.Put("PreflightEngine"_name, GAString(report, engine));
  // Without product data the text is empty, but the entry is still written.
  data.Put("ReportingApplication"_name, GAString(report, ReportingApplicationText()));
}

// The facts are a copy, so the paths change what is written and not the caller's object.
void WriteReportFileInfo(const GADoc& report, GrValueFileInfo facts, const GPathName& path,
                         const GPathName& relativePath) {
  if (!path.IsEmpty()) facts.SetDIPath(path.GetColonPath());
  if (!relativePath.IsEmpty()) facts.SetRelativeDIPath(relativePath.GetColonPath());
  GetReportPrivateDict(report).Put("FileInfo"_name, facts.WriteTo(report));
}

void SetReportLinkFile(const GADict& action, const GPathName& path) {
  action.Put("F"_name, GAString(action.GetDoc(), GBuffer(std::string_view(path.GetNative()))));
}

bool ReadEngineInfo(const GrReportItem& item, GrEngineInfo& info) {
  info = GrEngineInfo();
  bool isKnown = GrValueSupport::GetString(item, 0, "HostAppName"_name, info.hostApplication);
  // This operator doesn't short-circuit, so the flavor is read even when the host application is
  // already known.
  isKnown |= GrValueSupport::GetString(item, 0, "EngineFlavor"_name, info.engineFlavor);
  GrValueSupport::GetString(item, 0, "ExtendedEngineFlavor"_name, info.extendedEngineFlavor);
  // Keeps one name from being told twice. The result is not affected, since isKnown is already
  // set.
  if (info.engineFlavor == info.hostApplication) info.engineFlavor.Clear();
  GBuffer stored;
  if (!GrValueSupport::GetBuffer(item, 0, "PreflightDateTime"_name, stored)) return isKnown;
  // A stored date counts as known whether or not it can be parsed. A valid PDF date fills both the
  // text and the date; other bytes only become the text, and the date stays unset.
  if (GDateTime date; date.FromPDFString(stored)) {
    date.FormatDate(info.dateText, false, GString());
    info.date = date;
  } else {
    info.dateText = GString::FromBytesDetectEncoding(stored);
  }
  return true;
}
