/*
 * Takes fonts of the font service back out of a document when they are not to be paid for, and
 * brings the report and the standards keys in line with that. A save that fails on the fonts is
 * repeated after GPrRevertUnpurchasedFonts(), which also serves a run that ended in errors. The
 * report may be absent: the document is changed all the same, and only the logging is left out.
 */
#include "LibraryCommon/run/GPrUnpurchasedFonts.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/run/GPrDocumentLog.h"
#include "LumarinLibrary/include/NLM.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFAVersionKey.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFXVersionKey.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"
#include "font-services/GSkyFontsException.h"
#include "font-services/GSkyFontsManager.h"

namespace {

const GText kFontDownloadFailed{10100001, "font download failed"};
const GText kFontsTakenBack{10100009, "Removed fonts that were not paid for"};
const GText kNoLongerConforms{4311261, "Removed the PDF/A and PDF/X version keys, since fonts are not embedded"};

GSkyFontsToolCloud* FindTool(GODocument& document) {
  GSkyFontsManager* manager = GSkyFontsManager::Instance();
  // Null when there is no manager, no tool or nothing unpaid, so callers need one test.
  GSkyFontsToolCloud* tool = manager ? manager->GetTool(document, false) : nullptr;
  return tool && tool->HasUnpurchasedFonts() ? tool : nullptr;
}

// The run has counted the fonts as embedded when it made the document say that it meets a standard.
void WithdrawStandards(GODocument& document, GrReportDatabaseSet* databases) {
  // Both calls stand outside a condition, as a short-circuit would leave the second key in the
  // document.
  const bool wasPDFA = GOVRemovePDFAKey(document), wasPDFX = GOVRemovePDFXKey(document);
  GrReportDatabase* database = databases ? databases->GetDatabase(false) : nullptr;
  if (!database || !(wasPDFA || wasPDFX)) return;
  const std::int32_t fixes[] = {GOVChangePDFAVersionKey().GetVisitorID(), GOVChangePDFXVersionKey().GetVisitorID()};
  GrRecordCollection& findings = database->GetSliceForDocument(document.GetGADocRef()).GetRecords();
  GTable<GrRecordConfiguration*> kinds;
  findings.CollectConfigurations(kinds);
  for (GrRecordConfiguration* kind : kinds) {
    if (std::ranges::find(fixes, kind->GetActionID()) == std::end(fixes)) continue;
    // The fix had reported its change for the document, which has just been undone.
    if (GrRecord* const written = findings.FindRecord(*kind)) written->RemoveObject(GrDocumentID());
  }
  // This category makes GPrHasErrors() answer true once the record is flushed.
  GPrLogOnDocument(*databases, document, GrCategory::kAnticipatedFailure, GrWarningLevel::kEnforce,
                   kNoLongerConforms.GetNumber());
}

// A preflight that saw the fonts no longer holds.
void LogInHistory(const GADoc& doc) {
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  if (!workflow || !workflow->IsVeltraceDocument(doc)) return;
  std::int32_t number = 0;
  workflow->AddEditLogRecord(doc, GvwEditLogRecord(kFontsTakenBack.GetNumber()), number,
                             GvwCertifyWorkflowInterface::kCurrentApplication);
}

}  // namespace

bool GPrHasUnpurchasedFonts(GODocument& document) { return FindTool(document) != nullptr; }

bool GPrHasErrors(GrReportDatabaseSet& databases) {
  GrReportDatabase* database = databases.GetLinkedDatabase(false);
  // Without a database there is nothing to tell of, which counts as no errors.
  if (!database) return false;
  for (GrRDBIterator i(*database); i.Next();) {
    const GrCategory category = i.GetConfiguration().GetCategory();
    if (category == GrCategory::kFailure || category == GrCategory::kAnticipatedFailure) return true;
    // Checks and sign-offs count at kEnforce only, while the two failure categories above count at
    // each level.
    if ((category == GrCategory::kCheck || category == GrCategory::kSignOff) &&
        i.GetConfiguration().GetWarningLevel() == GrWarningLevel::kEnforce)
      return true;
  }
  return false;
}

void GPrRevertUnpurchasedFonts(GODocument& document, GrReportDatabaseSet* databases, const GLngMessage& reason) {
  GSkyFontsToolCloud* tool = FindTool(document);
  if (!tool) return;
  GrReportDatabase* database = databases ? databases->GetDatabase(false) : nullptr;
  try {
    // Asked before Revert() takes the fonts away; the standards keys go only if the answer was
    // true.
    const bool isShown = tool->ShowsUnpurchasedFonts();
    tool->Revert(document, database, reason);
    if (isShown) WithdrawStandards(document, databases);
    if (database) database->Flush();
  } catch (const GSkyFontsException& exception) {
    // The font service's exception goes along inside one that has a result code.
    throw GDCException(NLM_E_UNPURCHASED_FONTS, exception);
  }
}

void GPrSaveWithPaidFonts(GODocument& document, const GADocSaveParams& params, GrReportDatabaseSet* databases) {
  try {
    // Other exceptions leave at once; only one from the font service leads to the second attempt.
    return document.Save(params);
  } catch (const GSkyFontsException&) {
  }
  // Throws when the fonts can't be taken out, and then there is no second save.
  GPrRevertUnpurchasedFonts(document, databases, GLngMessage(kFontDownloadFailed));
  LogInHistory(document.GetGADocRef());
  GDCErrorContext::Instance().PushWarning(NLM_W_FONTS_NOT_PAID);  // the host may have read the report before
  document.Save(params);
}
