/*
 * Serves reports in the old format: it makes a PDF report from a file of findings, and reads such
 * a report item by item. The query keeps the opened report and a reader on it. Each kind asked for
 * is first mapped to one that the old format knows; a kind without a counterpart counts 0 and has
 * no items.
 */
#include "LibraryCommon/GPrReportDocumentV1.h"

#include <optional>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrInterface.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/version1/GrReportFileInfo.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoLibMessages.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoPDFReport.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"

namespace {

std::optional<GODBKind> GetOldKind(GrItemKind kind) {
  if (kind == GrItemKind::kError) return GODBKind::kError;
  if (kind == GrItemKind::kWarning) return GODBKind::kWarning;
  return kind == GrItemKind::kFix ? std::optional(GODBKind::kFixed) : std::nullopt;
}

}  // namespace

void GPrInterface::CreateReportDocumentV1(const GPrCreateReportDocumentV1& request) {
  const GProgressScope all(1);
  GPrProgressCenter::Instance()->SetStage(kStageReportDocument);
  if (!request.document) throw GDCException(NLM_E_ARGUMENT);
  std::optional<GODocument> findings;
  // Whatever goes wrong while the findings are opened reaches the host as this one code.
  if (!GTry([&] { findings.emplace(request.databasePath); })) throw GDCException(NLM_E_EMBEDDED_REPORT);
  GrReportDatabaseV1 database(findings->GetGADocRefConst(), false);
  GrReportFileInfo fileInfo(*request.document, false);
  const std::shared_ptr<GmProfile> profile = GvpPreflightData::Get(request.document->GetGADocRefConst()).GetProfile();
  // A document without a profile still gets its report, only without these three names.
  if (profile) fileInfo.SetProfile(profile->GetName(), profile->GetAuthor(), profile->GetCompany());
  // A result other than zero means failure here.
  if (GrCreatePDFReportDocument(request.outputPath, database, profile.get(), fileInfo)) {
    throw GDCException(NLM_E_CREATE_REPORT);
  }
}

// report_ is declared before reader_, so the document is open when the reader is made from it, and
// stays until the reader is gone.
GPrReportV1Query::GPrReportV1Query(const GPathName& report)
    : report_(std::make_unique<GODocument>(report)),
      reader_(std::make_unique<GOInterpreteDBtoLibMessages>(report_->GetGADocRefConst())) {}

GPrReportV1Query::~GPrReportV1Query() = default;

std::int32_t GPrReportV1Query::GetCount(GrItemKind kind) const {
  const std::optional<GODBKind> old = GetOldKind(kind);
  return old ? reader_->CountMessages(*old) : 0;
}

GPrErrorWarningFixInfoSummary GPrReportV1Query::GetItem(GrItemKind kind, std::int32_t index) {
  const std::optional<GODBKind> old = GetOldKind(kind);
  // A kind that the old format lacks and an index for which the reader has no message end in the
  // same exception.
  const std::optional<GODBReadoutMessage> message = old ? reader_->GetMessage(*old, index) : std::nullopt;
  if (!message) ThrowNoSuchItem(kind);
  return {kind, false, message->visitorID, message->text, GString(), message->count, message->link};
}

GPrErrorWarningFixInfo GPrReportV1Query::GetObject(std::int32_t) { throw GLCException(NLM_E_REPORT_VERSION); }
std::vector<GPrErrorWarningFixInfo> GPrReportV1Query::GetAllObjects() { throw GLCException(NLM_E_REPORT_VERSION); }
