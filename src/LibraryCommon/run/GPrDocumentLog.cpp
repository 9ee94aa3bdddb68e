#include "LibraryCommon/run/GPrDocumentLog.h"

#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"

void GPrLogOnDocument(GrReportDatabaseSet& databases, GODocument& document, GrCategory category, GrWarningLevel level,
                      std::int32_t message) {
  constexpr std::int32_t kNoAction = -1;
  GrReportDatabase& database = *databases.GetDatabase(true);
  GrRecordConfiguration& kind = GrCreateRecord(database.GetRecordStore(), level, category, kNoAction, message);
  database.GetRecordsAt(&document, nullptr).GetOrCreateRecord(kind).AddInstance(std::make_unique<GrDocumentID>());
}
