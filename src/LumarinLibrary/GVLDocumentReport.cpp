/*
 * Opens, queries, saves and exports reports of two kinds. Version 1 is a PDF model that is loaded
 * whole on opening; version 2 is a set of databases that is read from its file on first use.
 * Queries and saves hold a WorkScope on the report, and writing that involves a source document
 * keeps that document open and in a WorkScope of its own. A save ends by moving the report's path
 * to the written file, so whatever is loaded later comes from there.
 */
#include "LumarinLibrary/GVLDocumentReport.h"

#include <optional>

#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LibraryCommon/GPrReportDocumentV1.h"
#include "LibraryCommon/GPrReportDocumentV2.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "LumarinLibrary/include/NLM.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "pdf-core/security/GADocSaveParams.h"

// GVLDocumentReport

GVLDocumentReport::GVLDocumentReport(const GPathName& path) : GLCDocument(path) {}
GVLDocumentReport::~GVLDocumentReport() = default;

void GVLDocumentReport::SetSourceDocument(const GSharedObject<GVLDocumentPdf>& document) { source_ = document; }

// GVLDocumentReportV1

GVLDocumentReportV1::GVLDocumentReportV1(const GPathName& path) : GVLDocumentReport(path) {}
GVLDocumentReportV1::~GVLDocumentReportV1() = default;

void GVLDocumentReportV1::Load() { document_ = std::make_unique<GODocument>(GetPath()); }
void GVLDocumentReportV1::Unload() { document_.reset(); }

// A model that is in memory was built from the former content, so an open report reads its file
// again. A closed one has nothing to replace.
void GVLDocumentReportV1::FileChanged() {
  GVLDocumentReport::FileChanged();
  if (document_) Load();
}

// The query gets the path, not document_, so it shows what the file holds. The document passed in
// plays no part.
std::unique_ptr<GPrReportQuery> GVLDocumentReportV1::CreateQuery(GODocument*) {
  const WorkScope work(*this);
  return std::make_unique<GPrReportV1Query>(GetPath());
}

// True for exactly one page without content objects. It uses document_ unchecked, so the report
// must be open.
bool GVLDocumentReportV1::IsPlaceholder() const {
  return document_->GetPageCount() == 1 && document_->GetPage(0)->GetContent()->GetObjectCount() == 0;
}

void GVLDocumentReportV1::Save(const GVLReportSaveInfo& info) {
  const WorkScope work(*this);
  if (!info.sourcePath.IsEmpty() || !info.reportLocation.IsEmpty()) throw GLCException(NLM_E_REPORT_VERSION);
  // A report that has its pages is written as it stands and needs no source document; only a
  // placeholder gets its pages made below.
  if (!IsPlaceholder()) {
    document_->Save(GADocSaveParams(0, info.outputPath));
    return SetPath(info.outputPath);
  }
  const GSharedObject<GVLDocumentPdf> source = GetSourceDocument();
  if (!source) throw GLCException(NLM_E_ARGUMENT);
  // Opened first because GetModelDocument gives null for a closed document. Being declared before
  // the WorkScope, it also closes only after that has ended.
  const GVLOpenDocument openSource(source);
  const WorkScope workOnSource(*source);
  GVLGetInterface()->CreateReportDocumentV1({GetPath(), source->GetModelDocument(), info.outputPath});
  // Load reads from GetPath(), so the path changes first. Without the reload document_ would still
  // be the empty page, and the next save would make the pages once more.
  SetPath(info.outputPath);
  Load();
}

// GVLDocumentReportV2

GVLDocumentReportV2& GVLDocumentReportV2::Cast(GLCDocument* document) {
  // Null counts as the unknown class and is refused below with the other foreign documents.
  const std::uint32_t kind = document ? document->GetClassCode() : kGLCUnknown;
  if (kind == kGLCReport1) throw GLCException(NLM_E_REPORT_VERSION);
  if (kind != kGLCReport2 && kind != kGLCReportFragment) throw GLCException(NLM_E_ARGUMENT);
  return static_cast<GVLDocumentReportV2&>(*document);
}

void GVLDocumentReportV2::Unload() {
  // Findings without a file exist only here and would be lost. Once a save has given the report a
  // path, they can be dropped and read again.
  if (!GetPath().IsEmpty()) databases_.reset();
}

const std::shared_ptr<GrReportDatabaseSet>& GVLDocumentReportV2::GetReportDatabase() {
  if (databases_) return databases_;
  if (GetPath().IsEmpty()) return databases_ = std::make_shared<GrReportDatabaseSet>();
  const GExceptionLocation location(GetPath());
  databases_ = ReadReportDatabases(GODocument(GetPath()).GetGADocRefConst());
  // databases_ is still null after this, so the next call tries the file again.
  if (!databases_) throw GLCException(NLM_E_DOCUMENT_TYPE);
  return databases_;
}

std::unique_ptr<GPrReportQuery> GVLDocumentReportV2::CreateQuery(GODocument* document) {
  const WorkScope work(*this);
  GPrProgressCenter::Instance()->SetStage(kStageStatistics);
  return std::make_unique<GPrReportV2Query>(GetReportDatabase(), document);
}

// Expects the caller to have set the mode, paths and limits, and adds the findings and the
// document. The request gets bare pointers to what this report and its source own, so it must not
// be used after them.
void GVLDocumentReportV2::Write(GPrCreateReportDocumentV2& request) {
  const WorkScope work(*this);
  request.reportData = GetReportDatabase().get();
  request.workflowStatus = workflowInfo_.get();
  request.profile = profile_.get();
  const GSharedObject<GVLDocumentPdf> source = GetSourceDocument();
  const GVLOpenDocument openSource(source);
  // Optional because there may be no source. Declared after openSource, so the work ends before
  // the document is closed.
  std::optional<WorkScope> workOnSource;
  if (source) {
    workOnSource.emplace(*source);
    request.document = source->GetModelDocument();
    request.isFileUnchanged = source->IsFileUnchanged();
  } else {
    request.documentPath = documentPath_;
  }
  GVLGetInterface()->CreateReportDocumentV2(request);
}

void GVLDocumentReportV2::Save(const GVLReportSaveInfo& info) {
  GPrCreateReportDocumentV2 request;
  request.outputPath = info.outputPath;
  request.sourcePath = info.sourcePath;
  request.reportLocation = info.reportLocation;
  Write(request);
  // Reached only when writing succeeded; if Write throws, the report keeps its former path.
  SetPath(info.outputPath);
}

// Leaves the path alone: an XML file is an export, and the report goes on standing for its own
// file.
void GVLDocumentReportV2::ExportXML(const GVLReportXMLExportInfo& info) {
  GPrCreateReportDocumentV2 request;
  request.mode = GPrCreateReportDocumentV2::kXMLReport;
  request.outputPath = info.outputPath;
  request.sourcePath = info.sourcePath;
  request.xmlVersion = info.xmlVersion;
  request.itemLimit = info.itemLimit;
  request.locationLimit = info.locationLimit;
  Write(request);
}

// GVLDocumentReportFragment

GVLDocumentReportFragment& GVLDocumentReportFragment::Cast(GLCDocument* document) {
  // Stricter than the cast of the base class: a plain version 2 report is refused too.
  if (!document || document->GetClassCode() != kGLCReportFragment) throw GLCException(NLM_E_ARGUMENT);
  return static_cast<GVLDocumentReportFragment&>(*document);
}
