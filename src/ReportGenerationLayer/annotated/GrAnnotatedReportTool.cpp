#include "ReportGenerationLayer/annotated/GrAnnotatedReportTool.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedReportGenerator.h"

namespace {

[[maybe_unused]] const bool kHasAnnotatedReportTool =
    (GrReportToolManager::Register(
         GrReportKind::kAnnotatedReport,
         []() -> std::unique_ptr<GrReportTool> { return std::make_unique<GrAnnotatedReportTool>(); }),
     true);

}  // namespace

std::unique_ptr<GODocument> GrAnnotatedReportTool::CreateReport(const GrCreateReportInfo& info, std::int32_t& status) {
  status = kNotMade;
  if (!info.document || info.outputPath.IsEmpty() || info.settingsPath.IsEmpty()) return nullptr;
  auto settings = std::make_unique<GrAnnotatedReportSettings>(info.settingsPath);
  const bool needsReportPassword = settings->changeSecurity && settings->reportPassword.IsEmpty();
  GrAnnotatedReportGenerator generator(info, std::move(settings));
  generator.SetProfile(info.profile);
  generator.SetWorkflowStatus(info.workflowStatus);

  GBuffer password;
  if (needsReportPassword) {
    if (!reportPassword_ || !reportPassword_(password)) return nullptr;
    generator.SetReportPassword(password);
  }
  if (generator.NeedsDocumentPassword()) {
    if (!documentPassword_ || !documentPassword_(password)) return nullptr;
    generator.SetDocumentPassword(password);
  }
  generator.Generate();
  switch (generator.GetStatus()) {
    case GrAnnotatedReportGenerator::kWritten:
      status = kMade;
      return generator.TakeReport();
    case GrAnnotatedReportGenerator::kStillProtected:
      status = kStillProtected;
      return nullptr;
    default:
      status = kNotGenerated;
      return nullptr;
  }
}
