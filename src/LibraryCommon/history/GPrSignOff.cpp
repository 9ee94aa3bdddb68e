/*
 * Signs errors of a report off or takes that back, and writes the outcome into the document at
 * once. Each call sets up a SignOffEdit, which refuses documents and reports that don't belong
 * together, looks up the item in the report's statistics, lets a visitor act on just the objects
 * of that item, and stores the changed sign-offs with a new preflight result. The sign-offs are in
 * a database linked to the report. Since they change what the report counts, the statistics are
 * generated again after each run, before anything is stored.
 */
#include "LibraryCommon/history/GPrSignOff.h"

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrReportStats.h"
#include "LibraryCommon/history/GPrVeltraceRun.h"
#include "LibraryCommon/run/GPrRunContext.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "PDFObjectActions/informs/document/GOVSignOffSelectedObjects.h"
#include "PDFObjectActions/selectors/GOVSelectReportObjects.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVKnownFailures.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "VisitorFrameworkLayer/runner/GOVSteps.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

// The objects of an item, or of one of its instances.
class SelectReportObjects final : public GOVClass<SelectReportObjects, GOVSelectReportObjects> {
 public:
  // Sorts the wanted instances by page. With instances on pages 0, 2 and 2, instance 1 alone gives
  // one entry under page 2, and kWholeItem gives one under 0 and two under 2.
  SelectReportObjects(const GrReportItem& item, std::int32_t instance, GrRDBSliceDoc& slice) : slice_(slice) {
    for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
      if (instance == GrReportItem::kWholeItem || i == instance) {
        entries_[item.GetInstancePageIndex(i)].push_back(item.GetInstance(i));
      }
    }
  }

  // Entries without a page are left out, so an item that concerns only the document gives an empty
  // set.
  GRangeSet GetPages() const {
    GRangeSet pages;
    for (const auto& [page, entries] : entries_) {
      if (page >= 0) pages.AddValue(page);
    }
    return pages;
  }

 private:
  bool SelectsDocument() override {
    for (const GrRecordEntry& entry : GetEntries(-1)) {
      if (entry.GetObjectID().GetSubject().As<GrDocumentID>()) return true;
    }
    return false;
  }
  // Looks with find, so that asking about a page without entries adds no key to the map.
  std::vector<GrRecordEntry> GetEntries(std::int32_t pageIndex) override {
    const auto found = entries_.find(pageIndex);
    return found == entries_.end() ? std::vector<GrRecordEntry>() : found->second;
  }
  GrRDBSlicePage* FindPageSlice(std::int32_t pageIndex) override { return slice_.FindPageSlice(pageIndex); }

  GrRDBSliceDoc& slice_;
  std::map<std::int32_t, std::vector<GrRecordEntry>> entries_;  // by page; -1 is none
};

// Of the document and these pages of it, also those that a report's list has no room for.
template <class IsWanted>
std::size_t CountFindings(GrRDBSliceDoc& document, const GRangeSet& pages, IsWanted isWanted) {
  // Counts objects, not records: a visible record with three object values adds 3. The document's
  // own records count whatever the pages are.
  std::size_t count = 0;
  const auto add = [&](GrRecordCollection& place) {
    for (GrRecord* record : place.GetVisibleRecords()) {
      if (isWanted(record->GetConfiguration())) count += record->GetObjectValues().size();
    }
  };
  add(document.GetRecords());
  for (const std::int32_t index : document.CollectPageIndices()) {
    GrRDBSlicePage* page = pages.Contains(index) ? document.FindPageSlice(index) : nullptr;
    if (page) add(page->GetRecords());
  }
  return count;
}

// One change of a report's sign-offs.
class SignOffEdit {
 public:
  SignOffEdit(const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document)
      : report_(report), document_(document), signOffs_(*report->GetLinkedDatabase(true)) {
    GPrCheckCurrentConfiguration();
    if (!GvwCertifyWorkflowInterface::Instance()->IsVeltraceDocument(GetDoc())) throw GDCException(NLM_E_NO_VELTRACE);
    GvpPreflightData& data = GvpPreflightData::Get(GetDoc());
    if (data.GetReportDatabaseVersion() != 2) throw GDCException(NLM_E_VELTRACE);
    // Kept from before the change, because Store puts the mark back only if it was set here.
    areFindingsCurrent_ = data.AreFindingsCurrent();
    // Must be read before SetDocument below, which makes the report point to this document and so
    // would hide that it belonged to another.
    const bool isCurrent = report->GetDocumentRef() == GetDoc() && data.GetSignOffs().IsStoredFrom(report);
    report->SetDocument(GetDoc());
    if (!isCurrent) RequireCurrentReport();
    ReadReport();
  }

  // Succeeds as soon as one object fewer is left than before. If none is, the exception comes
  // before Store, so the document keeps the sign-offs it had.
  void SignOff(std::int32_t error, std::int32_t instance, const GString& reason) {
    const GrReportItem& item = GetItem(GrItemKind::kError, error, instance, NLM_E_NO_SUCH_ERROR);
    if (item.GetAllowSignOff() != GrAllowSignOff::kYes) throw GDCException(NLM_E_SIGN_OFF);
    // The document may be another one than the report describes.
    if (!Run(item, instance, std::make_unique<GOVSignOffSelectedObjects>(item, instance, reason))) {
      throw GDCException(NLM_E_NO_SUCH_OBJECT);
    }
    Store();
  }

  void UnSignOff(std::int32_t signOff, std::int32_t instance) {
    const GrReportItem& item = GetItem(GrItemKind::kSignOff, signOff, instance, NLM_E_NO_SUCH_SIGN_OFF);
    Run(item, instance, std::make_unique<GOVUnSignOffSelectedObjects>(item));
    Store();
  }

 private:
  const GADoc& GetDoc() const { return document_.GetGADocRef(); }

  // Replaces the generator, so items that the former one handed out must not be used after this.
  void ReadReport() {
    stats_.emplace(*report_);
    stats_->Generate();
  }

  // What an older one names may be another object by now, and its sign-offs would take the place of later ones.
  void RequireCurrentReport() const {
    // There are databases to compare, as the constructor let only version 2 pass. The sign-offs
    // are compared by number: if the document carries 3 and the report has 2, the report is
    // refused.
    const std::shared_ptr<GrReportDatabaseSet> carried = GPrExtractPreflightReport(GetDoc()).databases;
    if (carried->GetDatabase(true)->GetID() != report_->GetDatabase(true)->GetID() ||
        CountSignOffs(*carried->GetLinkedDatabase(true)) != CountSignOffs(signOffs_)) {
      throw GDCException(NLM_E_EMBEDDED_REPORT);
    }
  }
  std::size_t CountSignOffs(GrReportDatabase& database) const {
    GRangeSet pages;
    pages.SetAll();
    return CountFindings(database.GetSliceForDocument(GetDoc()), pages,
                         [](const GrRecordConfiguration& kind) { return kind.GetCategory() == GrCategory::kSignOff; });
  }

  // Only the upper end is tested, since the public functions have raised lower indices to
  // kWholeItem.
  const GrReportItem& GetItem(GrItemKind kind, std::int32_t index, std::int32_t instance, std::int32_t absent) const {
    const GrReportItem* item = stats_->GetItem(kind, index);
    if (!item) throw GDCException(absent);
    if (instance >= item->GetInstanceCount()) throw GDCException(NLM_E_NO_SUCH_OBJECT);
    return *item;
  }

  // Whether the item lost objects.
  bool Run(const GrReportItem& item, std::int32_t instance, std::unique_ptr<GOVisitorBase> action) {
    GOVTable table;
    GrRDBSliceDoc& slice = signOffs_.GetSliceForDocument(GetDoc());
    const GRangeSet pages = table.Add<SelectReportObjects>(item, instance, slice).GetPages();
    // The reference to the configuration is taken now, because this is called once more after
    // ReadReport, when the item may be gone.
    const auto countObjects = [&, &kind = item.GetConfiguration()] {
      return CountFindings(slice, pages, [&](const auto& other) { return GrRecordConfiguration::Equals(other, kind); });
    };
    const std::size_t before = countObjects();
    const GOVScope scope(pages);
    table.AddVisitor(std::move(action));
    {
      // These guards hold for the block only, so the sign-off database is no longer the current
      // one when it is flushed.
      const GrReportDatabaseScope current(signOffs_);
      const GOVKnownDamage known;
      const auto context = GOContextGuard::GOContextGuardDocument(document_);
      GOVChangeLogger& logger = GOVChangeLogger::GetCurrent();
      logger.BeginLogging();
      // Logging is ended also when a visitor throws.
      GOVThenAlways([&] { GOVActor::GetCurrent()->Act(document_, table, scope); }, [&] { logger.EndLogging(); });
    }
    signOffs_.Flush();
    ReadReport();
    return countObjects() < before;
  }

  // The temporary file has to last until the document has taken the database from it.
  // SetStoredFrom comes last: it lets the next edit with the same report and document do without
  // RequireCurrentReport.
  void Store() {
    const GfmTemporaryFile file("SignOffTempRDB2_XXXXX.tmp");
    signOffs_.SaveCopy(file.GetPath(), GrReportDatabase::Paths::kNamesOnly);
    GvpPreflightData& data = GvpPreflightData::Get(GetDoc());
    data.SetSignOffDatabase(file.GetPath());
    if (areFindingsCurrent_) data.SetFindingsCurrent(true);  // the log has one record more
    data.SetPreflightResult(static_cast<GvpPreflightState>(stats_->GetResultCode()), stats_->MakeResultSummary());
    data.GetSignOffs().SetStoredFrom(report_);
  }

  const std::shared_ptr<GrReportDatabaseSet> report_;
  GODocument& document_;
  // Refers into the report, which report_ keeps alive.
  GrReportDatabase& signOffs_;
  bool areFindingsCurrent_;
  std::optional<GPrReportStatsGenerator> stats_;
};

// After a failure the report has the sign-offs that the document carries.
template <class Change>
void Edit(const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document, Change change) {
  // Set up outside the try block: when the constructor refuses, the linked database is not opened
  // anew.
  std::optional<SignOffEdit> edit(std::in_place, report, document);
  try {
    change(*edit);
  } catch (...) {
    // The edit refers to the linked database, so it has to go before that is replaced.
    edit.reset();
    report->OpenLinkedDatabase(GPathName(), false);
    // A second failure here must not take the place of the first, which is thrown on.
    GTry([&] { GvpPreflightData::Get(document.GetGADocRef()).GetSignOffs().LinkTo(*report); });
    throw;
  }
}

}  // namespace

void GPrSignOff(const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document, std::int32_t error,
                std::int32_t object, const GString& reason) {
  Edit(report, document,
       [&](SignOffEdit& edit) { edit.SignOff(error, std::max(object, GrReportItem::kWholeItem), reason); });
}

void GPrUnSignOff(const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document, std::int32_t signOff,
                  std::int32_t object) {
  // Both indices count among the sign-offs, not the errors. They hold for the report as it stands,
  // and may shift with the next edit.
  Edit(report, document,
       [&](SignOffEdit& edit) { edit.UnSignOff(signOff, std::max(object, GrReportItem::kWholeItem)); });
}
