/*
 * Keeps the history of a document's workflow inside its annotated report and takes the report out
 * of that workflow. The history travels in a one-page carrier PDF, which is saved to a temporary
 * file and then embedded as a compressed stream in the report's own dictionary.
 */
#include "ReportGenerationLayer/annotated/GrWorkflowHistory.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedReportData.h"
#include "ReportGenerationLayer/annotated/GrTemporaryPDF.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

const GText kCreatedReport{46021, "Created Annotated Report"};

}  // namespace

GrWorkflowPause::GrWorkflowPause() { GvwCertifyWorkflowInterface::BeginBusy(); }
GrWorkflowPause::~GrWorkflowPause() { GvwCertifyWorkflowInterface::EndBusy(); }

bool GrIsUnderWorkflow(const GADoc& doc) {
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  return workflow && workflow->IsInWorkflow(doc);
}

void GrEndWorkflow(const GADoc& report) {
  if (GrIsUnderWorkflow(report)) GvwCertifyWorkflowInterface::Instance()->RemoveAllCertificates(report);
}

void GrAttachWorkflowHistory(GODocument& report) {
  constexpr GRect kPage{0, 0, 500, 500};
  // Call this only when GrIsUnderWorkflow holds for the report, as an instance must exist here.
  GvwCertifyWorkflowInterface& workflow = *GvwCertifyWorkflowInterface::Instance();
  const GADoc& doc = report.GetGADocRefConst();
  // Declared before the stream that reads it, so the file is deleted only after that stream is
  // gone.
  const GrTemporaryPDF file;
  {
    // The block ends the carrier and the pause before the saved file is opened for reading.
    GODocument carrier;
    carrier.EnsureCatalogStructure();
    carrier.InsertBlankPage(0, kPage);
    workflow.MergeHistory(doc, carrier.GetGADocRefConst(), false);
    std::int32_t number = -1;
    workflow.AddEditLogRecord(carrier.GetGADocRefConst(), GvwEditLogRecord(kCreatedReport), number,
                              workflow.GetCurrentApplicationID());
    // Has to live before the save begins, or the workflow would take the carrier for a document of
    // its own.
    const GrWorkflowPause pause;
    carrier.Save(GADocSaveParams(GADocSaveParams::kMerge, file.GetPath()));
  }
  GFileInStream bytes(file.GetPath());
  GrGetAnnotatedReportDict(doc).Put("VeltraceWFHistory"_name,
                                    GAStream(doc, GADict(doc), bytes, {GAFlateFilterImp::Create()}));
}
