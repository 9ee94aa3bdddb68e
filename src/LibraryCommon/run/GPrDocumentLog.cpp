/*
 * Files one record about the document as a whole in the main database of the set, and hands it
 * back for further values.
 */
#include "LibraryCommon/run/GPrDocumentLog.h"

#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/records/GrRecord.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"

GrRecord& GPrLogOnDocument(GrReportDatabaseSet& databases, GODocument& document, GrCategory category,
                           GrWarningLevel level, std::int32_t message) {
  // The record configuration takes an action ID, and no action stands behind this finding.
  constexpr std::int32_t kNoAction = -1;
  GrReportDatabase& database = *databases.GetDatabase(true);
  GrRecordConfiguration& kind = GrCreateRecord(database.GetRecordStore(), level, category, kNoAction, message);
  GrRecord& record = database.GetRecordsAt(&document, nullptr).GetOrCreateRecord(kind);
  record.AddInstance(std::make_unique<GrDocumentID>());
  return record;
}
