#include "LibraryCommon/history/GPrSignOff.h"

#include <vector>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "LibraryCommon/GLCCodes.h"
#include "LibraryCommon/GPrConfigurationManager.h"
#include "LibraryCommon/GPrReportStats.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"
#include "VisitorFrameworkLayer/frame/GOVFinding.h"

namespace {

const GText kSignedOff{4310528, "Signed off on \"%[]SignOffErrorString%\". Reason: %[]SignOffReason%"};
const GText kSignedOffRecord{4310622, "Signed-off on '%1'. Reason: %2"};
const GText kUnsignedRecord{4310621, "Unsigned off"};

constexpr std::int32_t kNoAction = -1;

// One change of a report's sign-offs.
class SignOffEdit {
 public:
  SignOffEdit(GrReportDatabaseSet& report, GODocument& document)
      : report_(report), document_(document), stats_(report), signOffs_(*report.GetLinkedDatabase(true)) {
    if (!GPrConfigurationManager::Instance()->GetCurrentConfiguration()) throw GDCException(GLCCode::kNoConfiguration);
    if (GvpPreflightData::Get(GetDoc()).GetReportDatabaseVersion() == 0) throw GDCException(GLCCode::kVeltrace);
    report.SetDocument(GetDoc());
    stats_.Generate();
  }

  void SignOff(std::int32_t error, std::int32_t object, const GString& reason) {
    const GrReportItem& item = GetItem(GrItemKind::kError, error, object, GLCCode::kNoSuchError);
    if (item.GetAllowSignOff() != GrAllowSignOff::kYes) throw GDCException(GLCCode::kSignOffNotAllowed);
    GrRecordStore& store = signOffs_.GetRecordStore();
    GrRecordConfiguration& accepted = *store.ImportConfiguration(&item.GetConfiguration());
    GrRecordConfiguration& record =
        GrCreateRecord(store, GrWarningLevel::kEnforce, GrCategory::kSignOff, kNoAction, kSignedOff);
    record.SetUpdateConfiguration(&accepted);
    store.Reindex();
    const GString text = item.FormatText(object < 0 ? GrReportItem::kWholeItem : object);
    ForEachObject(item, object, [&](GrRecordCollection& records, const GrObjectID& id) {
      records.GetOrCreateRecord(accepted).SetObjectLogged(id.Clone(), false);
      GrRecord& signedOff = records.GetOrCreateRecord(record);
      signedOff.AddInstance(id.Clone());
      signedOff.AddValue("SignOffErrorString"_name, GOVValue(text).Take(), id.Clone());
      signedOff.AddValue("SignOffReason"_name, GOVValue(reason).Take(), id.Clone());
    });
    Finish(kSignedOffRecord.Format(text, reason));
  }

  void UnSignOff(std::int32_t signOff, std::int32_t object) {
    const GrReportItem& item = GetItem(GrItemKind::kSignOff, signOff, object, GLCCode::kNoSuchSignOff);
    GrRecordConfiguration& record = *signOffs_.GetRecordStore().ImportConfiguration(&item.GetConfiguration());
    ForEachObject(item, object, [&](GrRecordCollection& records, const GrObjectID& id) {
      if (GrRecordConfiguration* accepted = record.GetUpdateConfiguration()) {
        records.GetOrCreateRecord(*accepted).SetObjectLogged(id.Clone(), true);
      }
      records.GetOrCreateRecord(record).RemoveObject(id);
    });
    Finish(kUnsignedRecord.ToString());
  }

 private:
  const GADoc& GetDoc() const { return document_.GetGADocRef(); }

  const GrReportItem& GetItem(GrItemKind kind, std::int32_t index, std::int32_t object, std::int32_t absent) const {
    const GrReportItem* item = stats_.GetItem(kind, index);
    if (!item) throw GDCException(absent);
    if (object >= item->GetInstanceCount()) throw GDCException(GLCCode::kNoSuchObject);
    return *item;
  }

  template <class Visit>
  void ForEachObject(const GrReportItem& item, std::int32_t object, const Visit& visit) {
    GrRDBSliceDoc& slice = signOffs_.GetSliceForDocument(GetDoc());
    std::vector<GSharedObject<GOPage>> pages;  // the database names their objects until it is flushed
    for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
      if (object >= 0 && i != object) continue;
      const std::int32_t page = item.GetInstancePageIndex(i);
      GrRecordCollection* records = &slice.GetRecords();
      if (page >= 0) {
        GrRDBSlicePage& pageSlice = slice.GetPageSlice(*pages.emplace_back(document_.GetPage(page)));
        pageSlice.AdoptParentSignature();
        records = &pageSlice.GetRecords();
      }
      visit(*records, item.GetInstanceObjectID(i));
    }
    signOffs_.Flush();
  }

  void Finish(const GString& description) {
    const GfmTemporaryFile file("SignOffTempRDB2_XXXXX.tmp");
    signOffs_.SaveCopy(file.GetPath());
    GPrReportStatsGenerator stats(report_);
    stats.Generate();
    GvwEditLogRecord record(GTable<GvwEditLogDescription>{{GString("enUS"), description}});
    record.SetCategories(GOVCertify::kVeltracePDF);
    std::int32_t number = 0;
    GvwCertifyWorkflowInterface::Instance()->AddEditLogRecord(GetDoc(), record, number,
                                                              GvwCertifyWorkflowInterface::kCurrentApplication);
    GvpPreflightData& data = GvpPreflightData::Get(GetDoc());
    data.SetSignOffDatabase(file.GetPath());
    data.SetPreflightResult(static_cast<GvpPreflightState>(stats.GetResultCode()), stats.MakeResultSummary());
    GetDoc().SetModified(true);
  }

  GrReportDatabaseSet& report_;
  GODocument& document_;
  GPrReportStatsGenerator stats_;
  GrReportDatabase& signOffs_;
};

}  // namespace

void GPrSignOff(GrReportDatabaseSet& report, GODocument& document, std::int32_t error, std::int32_t object,
                const GString& reason) {
  SignOffEdit(report, document).SignOff(error, object, reason);
}

void GPrUnSignOff(GrReportDatabaseSet& report, GODocument& document, std::int32_t signOff, std::int32_t object) {
  SignOffEdit(report, document).UnSignOff(signOff, object);
}
