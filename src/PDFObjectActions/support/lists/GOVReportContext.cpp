/*
 * Pushes a message as the context of later findings, and takes it off again, on a stack in the
 * record store of the current report database. Both visitors look the database up at each call,
 * and do nothing when there is none.
 */
#include "PDFObjectActions/support/lists/GOVReportContext.h"

#include "ReportDatabaseLayer/records/GrRecordStore.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSetReportContext::GOVSetReportContext(std::int32_t message)
    : GOVClass({.id = 4326, .name = kName, .barrier = GOVBarrier::kShares}), message_(message) {
  Ready();
}

void GOVSetReportContext::MakeConstants() {
  if (GrReportDatabase* database = GrReportDatabase::Current()) database->GetRecordStore().PushReportContext(message_);
}

void GOVResetReportContext::MakeConstants() {
  if (GrReportDatabase* database = GrReportDatabase::Current()) database->GetRecordStore().PopReportContext();
}

const GOVRegistration<GOVSetReportContext> kRegisterSetReportContext;
const GOVRegistration<GOVResetReportContext> kRegisterResetReportContext;
