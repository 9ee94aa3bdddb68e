/*
 * Makes a report as a new PDF document and saves it when there is an output path. CreateReport
 * owns the document while a generator from the stored maker fills it, then hands it to the caller.
 * An exception on the way leaves the status at kNotMade.
 */
#include "ReportGenerationLayer/document/GrPDFReportTool.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportGenerationLayer/generator/GrCreateReportInfo.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "pdf-core/security/GADocSaveParams.h"

std::unique_ptr<GODocument> GrPDFReportTool::CreateReport(const GrCreateReportInfo& info, std::int32_t& status) {
  const GProgressScope all(1);
  status = kNotMade;
  if (info.settingsPath.IsEmpty()) return nullptr;
  auto report = std::make_unique<GODocument>();
  Generate(info, report->GetGADocRefConst());
  if (!info.outputPath.IsEmpty()) {
    const GProgressScope saving(0.2);
    report->GetGADocRef().Save(GADocSaveParams(0, info.outputPath));
  }
  status = kMade;
  return report;
}

// Takes the info by value, because the location is adjusted here and the caller's info must stay
// as it was.
void GrPDFReportTool::Generate(GrCreateReportInfo info, const GADoc& report) const {
  const GProgressScope generating(0.8);
  if (!info.document) {
    info.reportLocation.Clear();
  } else if (info.reportLocation.IsEmpty()) {
    info.reportLocation = info.outputPath;
  }
  const std::unique_ptr<GrReportGenerator> generator = makeGenerator_(info, report);
  generator->SetProfile(info.profile);
  generator->SetWorkflowStatus(info.workflowStatus);
  generator->Generate();
}
