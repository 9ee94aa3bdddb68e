#include "LibraryCommon/run/GPrUnpurchasedFonts.h"

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "font-services/GSkyFontsException.h"
#include "font-services/GSkyFontsManager.h"

namespace {

const GText kFontDownloadFailed{10100001, "font download failed"};

GSkyFontsToolCloud* FindTool(GODocument& document) {
  GSkyFontsManager* manager = GSkyFontsManager::Instance();
  GSkyFontsToolCloud* tool = manager ? manager->GetTool(document, false) : nullptr;
  return tool && tool->HasUnpurchasedFonts() ? tool : nullptr;
}

}  // namespace

bool GPrHasUnpurchasedFonts(GODocument& document) { return FindTool(document) != nullptr; }

bool GPrHasErrors(GrReportDatabaseSet& databases) {
  GrReportDatabase* database = databases.GetLinkedDatabase(false);
  if (!database) return false;
  for (GrRDBIterator i(*database); i.Next();) {
    const GrCategory category = i.GetConfiguration().GetCategory();
    if (category == GrCategory::kFailure || category == GrCategory::kAnticipatedFailure) return true;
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
    tool->Revert(document, database, reason);
    if (database) database->Flush();
  } catch (const GSkyFontsException& exception) {
    throw GDCException(NLM_E_UNPURCHASED_FONTS, exception);
  }
}

void GPrSaveWithPaidFonts(GODocument& document, const GADocSaveParams& params, GrReportDatabaseSet* databases) {
  try {
    return document.Save(params);
  } catch (const GSkyFontsException&) {
  }
  GPrRevertUnpurchasedFonts(document, databases, GLngMessage(kFontDownloadFailed));
  document.Save(params);
}
