#include "LibraryCommon/GPrReportDocumentV1.h"

#include <optional>

#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrInterface.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/version1/GrReportFileInfo.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoLibMessages.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoPDFReport.h"

namespace {

constexpr std::int32_t kNotInOldReports = 3411;

std::optional<GODBKind> GetOldKind(GrItemKind kind) {
  if (kind == GrItemKind::kError) return GODBKind::kError;
  if (kind == GrItemKind::kWarning) return GODBKind::kWarning;
  return kind == GrItemKind::kFix ? std::optional(GODBKind::kFixed) : std::nullopt;
}

}  // namespace

void GPrInterface::CreateReportDocumentV1(const GPrCreateReportDocumentV1& request) {
  constexpr std::int32_t kWrongArgument = 2201, kNoReport = 3402, kNoDatabase = 3403;
  const GProgressScope all(1);
  AddCMapFolder();
  AddFontMetricsFolder();
  GPrProgressCenter::Instance()->SetStage(kStageReportDocument);
  if (!request.document) throw GDCException(kWrongArgument);
  std::optional<GODocument> findings;
  if (!GfmAttempt([&] { findings.emplace(request.databasePath); })) throw GDCException(kNoDatabase);
  GrReportDatabaseV1 database(findings->GetGADocRefConst(), false);
  GrReportFileInfo fileInfo(*request.document, false);
  if (const GmProfile* profile = request.profile)
    fileInfo.SetProfile(profile->GetName(), profile->GetAuthor(), profile->GetCompany());
  if (GrCreatePDFReportDocument(request.outputPath, database, request.profile, fileInfo)) throw GDCException(kNoReport);
}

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
  const std::optional<GODBReadoutMessage> message = old ? reader_->GetMessage(*old, index) : std::nullopt;
  if (!message) ThrowNoSuchItem(kind);
  return {kind, false, message->visitorID, message->text, GString(), message->count, message->link};
}

GPrErrorWarningFixInfo GPrReportV1Query::GetObject(std::int32_t) { throw GLCException(kNotInOldReports); }
std::vector<GPrErrorWarningFixInfo> GPrReportV1Query::GetAllObjects() { throw GLCException(kNotInOldReports); }
