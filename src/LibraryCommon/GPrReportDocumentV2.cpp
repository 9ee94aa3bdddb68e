/*
 * Writes the reports made from a set of report databases, as PDF through the tool that fits the
 * template or as XML, and also makes a report of one line and renews the links of a finished one.
 * CreateReportDocumentV2 chooses the writer by mode; each writer sets its own progress stage
 * first. The template configured by GPrSetDefaultReportTemplate is shared by all calls and is used
 * only where a request names none.
 */
#include "LibraryCommon/GPrReportDocumentV2.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GDCFolders.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrInterface.h"
#include "LibraryCommon/GPrProcessInfo.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LibraryCommon/GPrTestHook.h"
#include "LumarinLibrary/include/NLM.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportGenerationLayer/document/GrReportActions.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/document/GrReportTool.h"
#include "ReportGenerationLayer/xml/GrXMLReportGeneratorV1.h"
#include "ReportGenerationLayer/xml/GrXMLReportGeneratorV2.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

// Empty means that the library's own layout file is used. It is looked up at each use, not stored
// here.
constinit std::optional<GPathName> configuredReportTemplate;

GPathName GetDefaultReportTemplate() {
  return configuredReportTemplate ? *configuredReportTemplate : GFileSystem::GetSpecialFolder(kReportLayoutFile);
}

// The path of the document as the first recorded slice has it. Where there is no database, no
// document ID or no slice, the path is empty.
GPathName GetRecordedDocumentPath(GrReportDatabaseSet& databases) {
  const GrReportDatabase* database = databases.GetDatabase(false);
  if (!database) return GPathName();
  const GTable<GBuffer> ids = database->CollectDocumentIDs();
  const GrRDBSliceDoc* slice = ids.GetCount() > 0 ? database->FindSliceInChain(ids[0]) : nullptr;
  return slice ? slice->GetPathName() : GPathName();
}

// Takes its own copy of the request, because an empty template path and a missing source path are
// filled in below.
void WritePDFReportV2(GPrCreateReportDocumentV2 info) {
  GPrProgressCenter::Instance()->SetStage(kStageReportDocument);
  if (info.settingsPath.IsEmpty()) info.settingsPath = GetDefaultReportTemplate();
  GString templateName;
  // The template decides the kind of report, and the kind decides the tool; so the default has to
  // be filled in before this.
  const GrReportKind kind = GrReportToolManager::ReportKindOf(info.settingsPath, templateName);
  GrReportTool* tool = GrReportToolManager::Instance().ToolFor(kind);
  if (!tool) {
    const GExceptionLocation location(info.settingsPath);
    throw GDCException(NLM_E_CREATE_REPORT);
  }
  if (info.document) {
    // Only an annotated report is made from the document's file, so only there do changes in
    // memory or a replaced file matter. Any other kind is written for a modified document too.
    const bool needsFile = kind == GrReportKind::kAnnotatedReport;
    if (needsFile && info.document->GetGADocRefConst().IsModified()) throw GDCException(NLM_E_NOT_SAVED);
    const GPathName path = info.document->GetPathName();
    // The file at the path is not the one that was opened or saved last, so its pages may not fit
    // the findings. When no file is there, this check lets the call go on.
    if (needsFile && !info.isFileUnchanged && GFileSystem::FileExistsNoThrow(path)) {
      const GExceptionLocation location(path);
      throw GDCException(NLM_E_FILE_IN_USE);
    }
  } else if (info.documentPath.IsEmpty() && info.sourcePath.IsEmpty()) {
    // With neither a document nor a path given, the report can still name the document that its
    // data were collected from.
    info.sourcePath = GetRecordedDocumentPath(*info.reportData);
  }
  const GProgressScope writing(1);
  std::int32_t status = GrReportTool::kNotMade;
  // Both must agree: a tool that returns true but leaves another status has not made the report.
  const bool isMade = tool->CreateReport(info, status) && status == GrReportTool::kMade;
  // The tool's reason goes along with the code if it has one. The next line covers a failure
  // without a reason, and a tool that claims success but left no file.
  if (!isMade && !tool->GetReason().IsEmpty()) throw GDCException(NLM_E_CREATE_REPORT, tool->GetReason());
  if (!isMade || !GFileSystem::FileExistsNoThrow(info.outputPath)) throw GDCException(NLM_E_CREATE_REPORT);
  // The report is already written at this point, so a layout that was not understood is recorded
  // as a warning and not thrown.
  if (!GPrefFileModule(info.settingsPath).IsUnderstood()) {
    const GExceptionLocation location(info.settingsPath);
    GDCErrorContext::Instance().RecordException(GDCException(NLM_W_LAYOUT_NOT_READ));
    GDCErrorContext::Instance().PushWarning(NLM_W_LAYOUT_NOT_READ);
  }
}

void WriteXMLReport(const GPrCreateReportDocumentV2& request) {
  GPrProgressCenter::Instance()->SetStage(kStageXMLReport);
  std::unique_ptr<GrXMLReportGenerator> generator;
  // Version 1 has its own generator; any other number gets that of version 2.
  if (request.xmlVersion == 1) {
    generator = std::make_unique<GrXMLReportGeneratorV1>(*request.reportData, request.document, request.outputPath);
  } else {
    generator = std::make_unique<GrXMLReportGeneratorV2>(*request.reportData, request.document, request.outputPath);
  }
  generator->SetMaxReportItems(request.itemLimit);
  generator->SetInstanceLimit(request.locationLimit);
  generator->SetDocumentPath(request.sourcePath);
  generator->SetProfile(request.profile);
  generator->SetWorkflowStatus(request.workflowStatus);
  generator->Generate();
}

}  // namespace

void GPrSetDefaultReportTemplate(const GPathName& path) {
  configuredReportTemplate = path.IsEmpty() ? std::nullopt : std::optional(path);
}

void GPrInterface::CreateReportDocumentV2(const GPrCreateReportDocumentV2& request) {
  // Runs before anything else, so that a failure it provokes leaves no report behind.
  GPrRunTestHook("NorvaneSaveReport", request.outputPath);
  const GProgressScope all(1);
  if (request.mode == GPrCreateReportDocumentV2::kXMLReport) {
    WriteXMLReport(request);
  } else {
    WritePDFReportV2(request);
  }
}

std::shared_ptr<GrReportDatabaseSet> GPrInterface::CreateSingleLineReport(const GPathName& documentPath,
                                                                          std::int32_t errorCode, GrCategory category,
                                                                          GrWarningLevel level) {
  // The line comes from no action of a profile, so it carries this number in place of an action's.
  constexpr std::int32_t kNoAction = -1;
  const GExceptionLocation location(documentPath);
  GPrProgressCenter::Instance()->SetStage(kStageReportData);
  const GProgressScope all(1);
  auto databases = std::make_shared<GrReportDatabaseSet>();
  GrReportDatabase& database = *databases->GetDatabase(true);
  // The sum is formed in 64 bits, so that a large code cannot overflow a signed 32-bit addition;
  // the cast then keeps the low 32 bits.
  const auto message = static_cast<std::int32_t>(std::int64_t{GLCException::kFirstMessage} + errorCode);
  GrRecordConfiguration& line = GrCreateRecord(database.GetRecordStore(), level, category, kNoAction, message);
  // There is no object to point to, so the only instance gets a default-constructed ID.
  database.GetOrCreateRecord(line).AddInstance(std::make_unique<GrAnyObjectID>());
  database.Flush();
  return databases;
}

void GPrInterface::ResetReportLinks(const GPrReportResetLinks& links) {
  const GODocument& document = *links.GetDocument();
  // The new links hold this path, seen from the folder of the base path: for a base of
  // /jobs/report.pdf and a document at /jobs/in/a.pdf that is in/a.pdf.
  const GPathName relativePath = GPathName::MakeRelative(document.GetPathName(), links.GetBasePath().GetParent());
  if (links.GetOutputPath().IsEmpty()) throw GDCException(NLM_E_ARGUMENT);
  const GExceptionLocation location(links.GetOutputPath());
  GODocument report(links.GetOutputPath());
  const GADict data = FindReportPrivateDict(report.GetGADocRef());
  // A PDF without this private dictionary was not written as a report, and is left untouched.
  if (!data.IsValid()) throw GDCException(NLM_E_REPORT);
  if (data.Get("AnnotatedReport"_name).Is(kGADict)) return;  // all links are those of the document, which lies in it
  WriteReportFileInfo(report.GetGADocRef(), GrValueFileInfo(document, GRangeSet()), relativePath, GPathName());
  for (std::int32_t i = 0; i < report.GetPageCount(); ++i) {
    const GSharedObject<GOPage> page = report.GetPage(i);
    for (const GSharedObject<GOAnnotation>& annotation : page->GetAnnotations()) {
      const GAObject action = annotation->GetDictionary().Get("A"_name);
      // In PDF, the F entry of an action names another file. Actions without it, such as jumps
      // within the report, stay as they are.
      if (action.Is(kGADict) && GADict::FromObject(action).Contains("F"_name)) {
        SetReportLinkFile(GADict::FromObject(action), relativePath);
      }
    }
  }
  // Goes back to the path that the report was read from.
  report.Save(GADocSaveParams(0, links.GetOutputPath()));
}
