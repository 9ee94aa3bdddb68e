/*
 * Corrects the report when a font that was logged as downloaded turns out not to be usable.
 * Matching entries are taken out of the download records of the document and its pages, and each
 * object is entered in a failure record at the same place, with font name and reason. A loss can
 * also be reported directly, without an earlier entry.
 */
#include "font-services/GSkyFontsFindings.h"

#include <vector>

#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "font-services/GSkyFontsTool.h"

namespace {

GrRecord& GetFailures(GrRecordCollection& place, const GSkyFontsLogContext& context) {
  GrRecordStore& store = place.GetParent().GetReportDatabase().GetRecordStore();
  return place.GetOrCreateRecord(GrCreateRecord(store, GrWarningLevel::kEnforce, GrCategory::kAnticipatedFailure,
                                                context.visitorID, kGSkyFontsNotDownloaded));
}

// The instance and both values each get their own clone of the object ID, which ties name and
// reason to the same object. The name is that of the old font in the context, not the downloaded
// one that the search compares.
void AddFailure(GrRecord& failures, const GrObjectID& object, const GSkyFontsLogContext& context,
                const GLngMessage& reason) {
  failures.AddInstance(object.Clone());
  failures.AddValue("FontName"_name, std::make_unique<GrValueString>(context.oldFont->GetFontName(true)),
                    object.Clone());
  failures.AddValue("Reason"_name, std::make_unique<GrValueString>(reason.ToString()), object.Clone());
}

bool RetractAt(GrRecordCollection& place, const GSkyFontsLogContext& context, const GrValueString& downloaded,
               const GLngMessage& reason) {
  GrRecord* failures = nullptr;
  GTable<GrRecordConfiguration*> kinds;
  // The kinds are collected before the loop, which may itself add a failure record to this place.
  place.CollectConfigurations(kinds);
  for (GrRecordConfiguration* kind : kinds) {
    // Only records with the message and visitor of the context are searched.
    if (kind->GetContext().GetMessageNumber() != context.message || kind->GetActionID() != context.visitorID) continue;
    GrRecord* downloads = place.FindRecord(*kind);
    if (!downloads) continue;
    for (const GrRecordEntry& entry : downloads->GetObjectValues()) {
      const GrValue* logged = entry.GetValue("FontName"_name);
      if (!logged || !logged->Equals(downloaded)) continue;
      const GrObjectID& object = entry.GetObjectID();
      // Fetched at the first match, so a place without one gets no empty failure record; the
      // pointer also serves as the answer.
      if (!failures) failures = &GetFailures(place, context);
      AddFailure(*failures, object, context, reason);
      downloads->RemoveObject(object);
    }
  }
  return failures != nullptr;
}

}  // namespace

bool GSkyFontsRetractFinding(GrReportDatabase& database, const GADoc& doc, const GSkyFontsLogContext& context,
                             const GString& downloadedName, const GLngMessage& reason) {
  const GrValueString downloaded(downloadedName);
  GrRDBSliceDoc& slice = database.GetSliceForDocument(doc);
  bool wasTold = RetractAt(slice.GetRecords(), context, downloaded, reason);
  // With |= each page is searched even after a hit; a short-circuiting || would leave the finding
  // on the later pages.
  for (const auto& page : slice.GetPageSlices()) wasTold |= RetractAt(page->GetRecords(), context, downloaded, reason);
  return wasTold;
}

void GSkyFontsReportLoss(GrReportDatabase& database, const GADoc& doc, const GSkyFontsLogContext& context,
                         std::uint32_t number, const GLngMessage& reason) {
  // No page object is at hand, so the font is named by a document ID and its number, and the
  // failure goes to the records of the document.
  const GrUniqueObjectID font(std::make_unique<GrDocumentID>(), number);
  AddFailure(GetFailures(database.GetSliceForDocument(doc).GetRecords(), context), font, context, reason);
}
