/*
 * Enters the outcome of flattening a document into a report's databases, as a caution in the fix
 * category.
 */
#include "LumarinLibrary/GVLFlattenerLog.h"

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "LibraryCommon/run/GPrDocumentLog.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"

namespace {

const GText kWasFlattened{311700, "Removed transparency by flattening"};
const GText kWasNotFlattened{311701, "Could not remove transparency by flattening"};

}  // namespace

void GVLWriteFlattenerLog(GrReportDatabaseSet& databases, GODocument& document, GVLFlattenStatus status) {
  // Done before the early return, so the databases get their document even when no entry follows.
  databases.SetDocument(document.GetGADocRefConst());
  if (status == GVLFlattenStatus::kNothingToDo) return;
  // Of the statuses only kFailed and kFlattened get this far, and kFailed takes the second text.
  GPrLogOnDocument(databases, document, GrCategory::kFix, GrWarningLevel::kCaution,
                   status == GVLFlattenStatus::kFlattened ? kWasFlattened : kWasNotFlattened);
}
