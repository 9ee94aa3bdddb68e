#include "font-services/GSkyFontsFindings.h"

#include <vector>

#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "font-services/GSkyFontsTool.h"

namespace {

void RetractAt(GrRecordCollection& place, const GSkyFontsLogContext& context, const GrValueString& downloaded,
               const GrValueString& reason) {
  const GrValueString wanted(context.oldFont->GetFontName(true));
  GTable<GrRecordConfiguration*> kinds;
  place.CollectConfigurations(kinds);
  for (GrRecordConfiguration* kind : kinds) {
    if (kind->GetContext().GetMessageNumber() != context.message || kind->GetActionID() != context.visitorID) continue;
    GrRecord* downloads = place.FindRecord(*kind);
    if (!downloads) continue;
    GrRecord* failures = nullptr;
    for (const GrRecordEntry& entry : downloads->GetObjectValues()) {
      const GrValue* logged = entry.GetValue("FontName"_name);
      if (!logged || !logged->Equals(downloaded)) continue;
      if (!failures) {
        GrRecordStore& store = place.GetParent().GetReportDatabase().GetRecordStore();
        failures =
            &place.GetOrCreateRecord(GrCreateRecord(store, GrWarningLevel::kEnforce, GrCategory::kAnticipatedFailure,
                                                    context.visitorID, kGSkyFontsNotDownloaded));
      }
      const GrObjectID& object = entry.GetObjectID();
      failures->AddInstance(object.Clone());
      failures->AddValue("FontName"_name, wanted.Clone(), object.Clone());
      failures->AddValue("Reason"_name, reason.Clone(), object.Clone());
      downloads->RemoveObject(object);
    }
  }
}

}  // namespace

void GSkyFontsRetractFinding(GrReportDatabase& database, const GADoc& doc, const GSkyFontsLogContext& context,
                             const GString& downloadedName, const GLngMessage& reason) {
  const GrValueString downloaded(downloadedName), text(reason.ToString());
  GrRDBSliceDoc& slice = database.GetSliceForDocument(doc);
  RetractAt(slice.GetRecords(), context, downloaded, text);
  for (const auto& page : slice.GetPageSlices()) RetractAt(page->GetRecords(), context, downloaded, text);
}
