/*
 * Runs a configuration over a PDF and hands back a report, and answers questions about a
 * configuration before a run. GVLProcessInfo carries a run: its constructor checks the host's
 * block, takes hold of the document and absorbs an earlier flattening report, if the host passes
 * one. The interface then processes it, and WriteResults wraps the collected databases in a new
 * report whose handle goes into the host's field. That same field is thus input and output.
 */
#include <optional>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "LibraryCommon/GPrProcessInfo.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLConfig.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/GVLFlattenerLog.h"
#include "LumarinLibrary/GVLRangeBlocks.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"

namespace {

// A run as the host asked for it. The document is at work while this lives.
class GVLProcessInfo final : public GPrProcessInfo {
 public:
  // What is refused here leaves the host's report handle alone.
  explicit GVLProcessInfo(const NLM_ProcessBlock* block) {
    const std::int32_t version = GLCCheckBlockSize(block, {offsetof(NLM_ProcessBlock, jobTicket), sizeof *block});
    // Goes first because it needs no document: a bad selection is refused before the PDF is
    // acquired.
    ReadPageSelection(block->pages);
    if (version > 1 && block->jobTicket) SetExternalXMLPath(GLCFilePath::Read(block->jobTicket));
    pdf_ = GVLGetDocumentManager()->AcquirePdf(GLCGetDocHandleKey(block->pdf));
    work_.emplace(*pdf_);
    document_ = pdf_->GetModelDocument();
    allowProfileChange_ = pdf_->GetFlattenerFlag();
    report_ = block->report;
    // A handle other than zero is an input report. This step comes last because it needs pdf_ and
    // document_ and uses up the handle.
    if (GLCReadHandle(report_) != 0) TakeInputReport();
  }

  void WriteResults() {
    const std::shared_ptr<GrReportDatabaseSet> databases = TakeReportDatabases();
    // Having no place for a report, or no database, is no error; the host's field then stays as it
    // is.
    if (!report_ || !databases || !databases->GetDatabase(false)) return;
    const auto report = GMakeShared<GVLDocumentReportFragment>(databases);
    report->SetWorkflowInfo(TakeWorkflowInfo());
    if (const std::shared_ptr<GmAcquiredProfile> profile = GetAcquiredProfile()) {
      // Shares ownership with the acquired profile but points to the profile inside it, so the
      // acquired one lives as long as the report needs it.
      report->SetProfile(std::shared_ptr<GmProfile>(profile, profile->GetProfile()));
    }
    report->SetSourceDocument(pdf_);
    pdf_->SetLastReport(report);
    GLCNewDocHandle(GVLGetDocumentManager()->AddReport(report), report_);
  }

  // The host is to hear of the first failure.
  void WriteResultsOfFailure() {
    // A GException from here is dropped, so that NLM_Process can pass on the one that ended the
    // run.
    try {
      const std::shared_ptr<GrReportDatabaseSet> databases = TakeReportDatabases();
      if (GrReportDatabase* database = databases ? databases->GetDatabase(false) : nullptr) database->Flush();
      WriteResults();
    } catch (const GException&) {
    }
  }

 private:
  // The kind decides which member of pages is read. Missing pointers and refused values give the
  // page range error, an unknown kind the enum error.
  void ReadPageSelection(const NLM_PageSelection* selection) {
    GLCCheckBlock(selection);
    const auto demand = [](bool isRight) {
      if (!isRight) GLCThrow(NLM_E_PAGE_RANGE);
    };
    switch (selection->kind) {
      case NLM_PAGES_ALL:
        return GetPages().SetAll();
      case NLM_PAGES_ONE:
        // The pointer is tested before it is followed. The lowest value let through is -1, so -2
        // is refused.
        demand(selection->pages.page && *selection->pages.page >= -1);
        GetPages().AddValue(*selection->pages.page);
        return;
      case NLM_PAGES_RANGE:
        demand(selection->pages.range);
        GetPages().AddSet(GVLRangeSetFromBlock(*selection->pages.range));
        return;
      case NLM_PAGES_RANGES: {
        demand(selection->pages.ranges);
        const NLM_PageRanges* list = *selection->pages.ranges;
        GLCCheckBlock(list);
        // An empty list is refused rather than taken as no pages or all pages.
        demand(list->length > 0 && list->ranges);
        // The ranges add up: each one joins those already in the set.
        for (std::int32_t i = 0; i < list->length; ++i) GetPages().AddSet(GVLRangeSetFromBlock(list->ranges + i));
        return;
      }
      default:
        GLCThrow(NLM_E_ENUM_VALUE);
    }
  }

  // What flattening did comes first in the new report.
  void TakeInputReport() {
    GVLDocumentManager& manager = *GVLGetDocumentManager();
    const std::uint32_t key = GLCGetDocHandleKey(report_);
    const GSharedObject<GVLDocumentReport> input = manager.GetReport(key);
    // Must come before the cast below, which relies on the report being a fragment.
    if (input->GetClassCode() != kGLCReportFragment) GLCThrow(NLM_E_DOCUMENT_TYPE);
    // The log is written for the document of this run, so a report made from another one is turned
    // down.
    if (input->GetSourceDocument() != pdf_) GLCThrow(NLM_E_REPORT_OF_OTHER_DOCUMENT);
    const auto status = GVLFlattenStatus{GVLDocumentReportFragment::Cast(input.Get()).GetFlatteningLogMode()};
    auto databases = std::make_shared<GrReportDatabaseSet>();
    // Written into a fresh set that the run then goes on with, which is why the log precedes the
    // run's own entries.
    GVLWriteFlattenerLog(*databases, *document_, status);
    SetReportDatabases(std::move(databases));
    // Only now that the log is written is the host's report given up. The field is then free for
    // the handle from WriteResults.
    manager.ReleaseReport(key);
    GLCReleaseDocHandle(report_);
  }

  GSharedObject<GVLDocumentPdf> pdf_;
  // Declared after pdf_ so that it is destroyed first: the work must end while the document is
  // still held.
  std::optional<GLCDocument::WorkScope> work_;
  NLM_ReportHandle* report_ = nullptr;
};

}  // namespace

std::int32_t NLM_Process(const NLM_ProcessBlock* block) {
  return NLM_Call([=] {
    // Built outside the try, since a refused block has no results to write.
    GVLProcessInfo info(block);
    try {
      GVLGetInterface()->Process(info);
    } catch (const GException&) {
      info.WriteResultsOfFailure();
      throw;
    }
    // Also outside the try: if this fails, the error goes straight to the host and no second
    // attempt follows.
    info.WriteResults();
  });
}

std::int32_t NLM_CheckConfiguration(NLM_CheckConfigurationBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GPrConfig& configuration = GVLGetConfig(block->configuration);
    const std::vector<std::int32_t> codes = configuration.Check().codes;
    const auto count = static_cast<std::int32_t>(codes.size());
    // Without a buffer the call only tells the count, so a host can ask once for the size and
    // again for the codes.
    if (!block->codes) {
      block->count = count;
      return;
    }
    for (std::int32_t i = 0; i < count; ++i) {
      // Tested for each code, so a short buffer is still filled: with three codes and room for
      // two, two are written before the error. An empty result succeeds even with a count of 0.
      if (i >= block->count) GLCThrow(NLM_E_BUFFER_TOO_SMALL);
      block->codes[i] = codes[i];
    }
  });
}

std::int32_t NLM_CheckForActionsAndChecks(const NLM_ConfigHandle* configuration, NLM_ActionsBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GPrConfig& config = GVLGetConfig(configuration);
    // Done first so that the inspection works on the reloaded mutators and not on outdated ones.
    config.ReloadChangedMutators();
    const GPrMutators::Inspection found = config.GetMutators().InspectMutators();
    block->hasActions = found.hasActions;
    block->hasChecks = found.hasChecks;
    block->removesVeltraceInfo = found.removesVeltraceInfo;
  });
}
