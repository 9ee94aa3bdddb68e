/*
 * Writes an annotated version of a checked PDF, with highlights in layers, bookmarks and a summary
 * note. It works on a second document opened from the same file, so the checked one stays as it
 * is. Generate unlocks that document, and Prepare may first save it to a temporary file before
 * noting the entries about to be replaced. WriteReport adds the content and does the last save: a
 * report for viewing only is saved anew, while another one is appended to its base file, whose
 * length is noted in the report.
 */
#include "ReportGenerationLayer/annotated/GrAnnotatedReportGenerator.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedBookmarks.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedReportData.h"
#include "ReportGenerationLayer/annotated/GrHighlightLayers.h"
#include "ReportGenerationLayer/annotated/GrTemporaryPDF.h"
#include "ReportGenerationLayer/annotated/GrWorkflowHistory.h"
#include "ReportGenerationLayer/document/GrReportActions.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/document/GrReportStamp.h"
#include "pdf-core/objects/GASavedFile.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

const GText kResultWithProfile{
    46007, "Preflight using \"%1\" resulted in %2.\n\nClick the bookmarks to highlight the problems."};
const GText kResult{46008, "Preflight resulted in %1.\n\nClick the bookmarks to highlight the problems."};
const GText kNothingFound{46020, "no errors or warnings"};
const GText kDateAtTime{43037, "%1 at %2"};

// The file, with the rights that the document was opened with.
std::unique_ptr<GODocument> OpenFileOf(const GODocument& document) {
  const GADoc doc(document.GetPathName(), document.GetGADocRefConst().GetPassword());
  auto again = std::make_unique<GODocument>(doc);
  doc.Close();  // it holds the document open itself
  return again;
}

// The first flavor item that can be read wins; without one the info keeps its defaults.
GrEngineInfo FindEngine(const std::vector<const GrReportItem*>& items) {
  GrEngineInfo engine;
  for (const GrReportItem* item : items) {
    if (item->GetCategory() == GrCategory::kEngineFlavorInfo && ReadEngineInfo(*item, engine)) break;
  }
  return engine;
}

}  // namespace

GrAnnotatedReportGenerator::GrAnnotatedReportGenerator(const GrCreateReportInfo& info,
                                                       std::unique_ptr<GrAnnotatedReportSettings> settings)
    : GrReportGenerator(*info.reportData),
      info_(info),
      settings_(std::move(settings)),
      report_(OpenFileOf(*info.document)) {
  settings_->ApplyItemLimits(GetItemLimits());
}

GrAnnotatedReportGenerator::~GrAnnotatedReportGenerator() = default;

// Full access settles it. Without that, a report to be secured needs the password in any case, and
// another one needs it unless both rights are there: the right to annotate alone is not enough.
bool GrAnnotatedReportGenerator::NeedsDocumentPassword() const {
  const std::uint32_t permissions = report_->GetGADocRefConst().GetPermissions();
  constexpr std::uint32_t kNeeded = kGOMayModify | kGOMayAnnotate;
  return (permissions & kGOFullAccess) == 0 && (SecuresReport() || (permissions & kNeeded) != kNeeded);
}

bool GrAnnotatedReportGenerator::Unlock() {
  if (!NeedsDocumentPassword()) return true;
  // The outcome is judged by the rights that the document has afterwards, not by what this call
  // returns.
  report_->Authenticate(GString::FromBytesDetectEncoding(documentPassword_));
  return !NeedsDocumentPassword();
}

void GrAnnotatedReportGenerator::Generate() {
  const GProgressScope all(1);
  {
    const GProgressScope preparing(0.15);
    // Comes before Prepare, so a document that stays locked is left without changes and no file is
    // written.
    if (!Unlock()) {
      status_ = kStillProtected;
      return;
    }
    Prepare();
  }
  const GProgressScope writing(0.85);
  GrReportGenerator::Generate();
  // An exception from the base class skips this, so the settings are saved and the status is set
  // only after a finished report.
  settings_->Save();
  status_ = kWritten;
}

void GrAnnotatedReportGenerator::Prepare() {
  const GADoc& doc = report_->GetGADocRefConst();
  if (!settings_->viewingOnly) {
    std::vector<std::uint64_t> revisions;
    if (GrIsUnderWorkflow(doc)) doc.GetRevisionOffsets(revisions);
    // The signatures of a history hold only in the file as it is.
    const bool mustStay = GrIsUnderWorkflow(doc) && (revisions.size() == 1 || !settings_->savesHistoryInFull);
    // Securing overrules staying, since encryption can't be added without writing the file anew. A
    // workflow document with one revision and no security gets no temporary copy, and its report
    // is appended to the file as it was.
    if (SecuresReport() || !mustStay) {
      copy_ = std::make_unique<GrTemporaryPDF>();
      SaveAnew(copy_->GetPath());
      // The new file may be protected by the report's password, which SaveAnew has just put into
      // documentPassword_.
      Unlock();
    }
    // Has to follow the possible save, because the increment is appended to the file on which the
    // report then stands.
    baseLength_ = GFileBase(report_->GetPathName()).GetLength();
  }
  GrSetAnnotatedReportVersion(doc);
  if (SecuresReport()) GrSetAnnotatedReportSecurity(doc, settings_->security);
  // Has to come before the page mode is set and the databases are written below, or it would note
  // the report's own entries as those of the document.
  if (!settings_->viewingOnly) GrSaveReplacedEntries(doc);
  GOPageTree::For(doc)->NumberPages();
  report_->SetPageMode(GODocument::kUseOutlines);
  WriteReportDatabases(doc, GetReportData());
}

// Serves two ends: the temporary base in Prepare and, for a report for viewing only, the final
// output.
void GrAnnotatedReportGenerator::SaveAnew(const GPathName& path) {
  GADocSaveParams params(GADocSaveParams::kMerge, path);
  if (SecuresReport()) {
    const bool mayPrintOnly = settings_->security == GrAnnotatedReportSettings::Security::kLowResolutionPrinting;
    params.SetSecuritySettings(
        {.level = GASecuritySettings::kRC4With128Bits,
         .printing = mayPrintOnly ? GASecuritySettings::kPrintLowResolution : GASecuritySettings::kPrintAll,
         .changes = mayPrintOnly ? GASecuritySettings::kChangeAll : GASecuritySettings::kChangeNothing,
         .copying = GASecuritySettings::kCopyAll,
         .metadata = GASecuritySettings::kClearMetadata});
    params.SetOwnerPassword(settings_->reportPassword);
  }
  const GrWorkflowPause pause;
  report_->Save(params);
  // Set after the save, because until then the document still answers to its former password.
  if (SecuresReport()) documentPassword_ = settings_->reportPassword;
}

void GrAnnotatedReportGenerator::SaveWithStamp() {
  const GADoc& doc = report_->GetGADocRefConst();
  const GADict data = GrGetAnnotatedReportDict(doc);
  // A double holds whole numbers exactly up to 2 to the power of 53, far above the length of a
  // file.
  data.Put("EditDocumentLength"_name, GANumber(doc, static_cast<double>(baseLength_)));
  // A new array lies in no object stream.
  const GAArray stamp(doc, kGAIndirect);
  // The array has to be part of the document before the save, since the finisher works on the
  // written file and no longer on objects.
  GrInitReportStamp(stamp);
  data.Put("AnnotatedReportStamp"_name, stamp);
  // An incremental save leaves the earlier bytes alone and appends the changes, so the output
  // begins with the base file, and "EditDocumentLength" tells where that ends.
  GADocSaveParams params(GADocSaveParams::kIncremental, info_.outputPath);
  params.SetFinisher([](const GASavedFile& saved) { GrWriteReportStamp(*saved.GetFile()); });
  const GrWorkflowPause pause;
  report_->Save(params);
}

void GrAnnotatedReportGenerator::WriteReport() {
  const GADoc& doc = report_->GetGADocRefConst();
  SortItems();
  // The history is attached before GrEndWorkflow, as this condition asks whether the document is
  // still under a workflow.
  if (GrIsUnderWorkflow(doc) && !settings_->viewingOnly && !settings_->keepsHistoryOut)
    GrAttachWorkflowHistory(*report_);
  GrEndWorkflow(doc);
  const GrEngineInfo engine = FindEngine(GetItems());
  // Takes the facts from the checked document and not from report_, which may stand on a temporary
  // file by now.
  WriteReportFileInfo(doc, GrValueFileInfo(*info_.document, GRangeSet()), GPathName(), GPathName());
  {
    const GProgressScope annotating(0.95);
    // Not const, because the findings get their layers from GrHighlightLayers. The bookmarks need
    // those layers, so they come after it.
    std::vector<GrAnnotatedItem> items = GrCollectAnnotatedItems(GetItems());
    GrHighlightLayers layers(*report_, items, settings_->highlightColor);
    {
      const GProgressScope highlighting(0.75);
      layers.AddHighlights(*info_.document, GetReportDatabase());
    }
    {
      const GProgressScope listing(0.25);
      // The request refers to the findings and doesn't copy them; they live until the end of this
      // block.
      GrAnnotatedBookmarksRequest request{items, layers.GetEmptyLayer(), false, GString(), GString()};
      request.byPage = settings_->bookmarksView == GrAnnotatedReportSettings::BookmarksView::kByPage;
      if (settings_->addAddress) request.addressTitle = settings_->addressTitle, request.address = settings_->address;
      GrAddAnnotatedBookmarks(*report_, request);
    }
    if (settings_->viewingOnly) ReduceDocument();
    // The note lies on the first page, so a document without pages gets none.
    if (settings_->addSummary && report_->GetPageCount() > 0) AddSummary(engine);
    WriteReportApplicationInfo(doc, engine.extendedEngineFlavor);
  }
  const GProgressScope saving(0.05);
  if (settings_->viewingOnly) {
    SaveAnew(info_.outputPath);
  } else {
    SaveWithStamp();
  }
}

// The note on the first page.

GString GrAnnotatedReportGenerator::MakeSummaryText(const GrEngineInfo& engine) const {
  // Counts items and not their instances: an error found on 40 pages is one error. Signed-off
  // items count as warnings, as in the bookmarks, and items without a kind are left out.
  std::map<GrItemKind, std::int32_t> counts;
  for (const GrReportItem* item : GetItems()) {
    if (const auto kind = GrItemKindOf(item->GetConfiguration())) ++counts[GrListedKind(*kind)];
  }
  GString result;
  for (const GrKindWords& words : kGrKindWords) {
    // Kinds with no items are passed over: two errors and one fix give "2 errors, 1 fix".
    if (counts[words.kind] > 0) GrAppendListed(words.Format(counts[words.kind]), ", ", result);
  }
  if (result.IsEmpty()) result = kNothingFound.ToString();

  const GString lineEnd("\n");
  // The time is added to a copy, because the caller goes on using its info. Without a parsed date
  // the text stays as it came.
  GrEngineInfo dated = engine;
  if (engine.date) {
    GString time;
    engine.date->FormatTime(time, false, GString());
    dated.dateText = kDateAtTime.Format(engine.dateText, time);
  }
  GString text = GetProfile() ? kResultWithProfile.Format(GetProfile()->GetName(), result) : kResult.Format(result);
  text += lineEnd + lineEnd + GrReportForText(info_.document->GetPathName().GetLeafName()) + lineEnd;
  return text + GrPreflightedOnText(dated) + lineEnd + GrGeneratedByText();
}

void GrAnnotatedReportGenerator::AddSummary(const GrEngineInfo& engine) {
  constexpr double kFromTop = 20, kFromLeft = 10, kGap = 10, kIconSide = 20;
  constexpr GSize kWindow{300, 150};
  // Bit 8 of the annotation flags in PDF. It keeps the note from being moved or deleted by users,
  // but does not cover its text.
  constexpr std::int32_t kLocked = 128;
  const GADoc& doc = report_->GetGADocRefConst();
  const GSharedObject<GOPage> page = report_->GetPage(0);
  std::unique_ptr<GOElement> icon = settings_->LoadSummaryIcon(doc);
  GSize side{kIconSide, kIconSide};
  // An icon brings its own size; without one the note keeps the square and viewers draw their
  // symbol for "Comment".
  if (icon) {
    const GRect box = icon->GetBoundingBox(kGOContentSpace);
    side = {box.GetWidth(), box.GetHeight()};
  }

  // As the page is displayed: viewers show no more than the crop box.
  const GRect shown = GOVGetShownBox(*page, GOPage::kCropBox, true, GOPage::kDisplaySpace);
  const GMatrix toPage = page->GetDefaultMatrix().GetInverse();
  const double unit = page->GetUserUnit();
  const auto place = [&](double left, const GSize& size) {
    GPoint corner{left, shown.y1 - kFromTop};
    corner.Transform(toPage);
    return GRect{corner.x, corner.y - size.height / unit, corner.x + size.width / unit, corner.y};
  };
  const double left = shown.x0 + kFromLeft;
  const GRect noteRect = place(left, side);
  const GADict note = GrMakeLinkAnnotation(doc, "Text"_name, noteRect);
  // The window stands beside the note: with a shown area from 0 and no icon, the note begins at 10
  // and the window at 10 + 20 + 10 = 40.
  const GADict window = GrMakeLinkAnnotation(doc, "Popup"_name, place(left + side.width + kGap, kWindow));
  // PDF ties a note and its window both ways, here by "Popup" and below by "Parent".
  note.Put("Popup"_name, window);
  note.Put("NVRL:AnnotatedReport"_name, GAName(doc, "SummaryAnnotation"_name));
  note.Put("Name"_name, GAName(doc, "Comment"_name));
  note.Put("Open"_name, GABool(doc, settings_->openSummary));
  note.Put("Contents"_name, GAString(doc, MakeSummaryText(engine)));
  note.Put("C"_name, GONewNumbers(doc, settings_->summaryColor.View()));
  note.Put("F"_name, GANumber(doc, kLocked));
  window.Put("Parent"_name, note);
  window.Put("NVRL:AnnotatedReport"_name, GAName(doc, "SummaryAnnotationPopup"_name));
  window.Put("Open"_name, GABool(doc, true));
  if (icon) {
    // It is drawn in a unit square.
    icon->SetMatrix({noteRect.GetWidth(), 0, 0, noteRect.GetHeight(), noteRect.x0, noteRect.y0});
    // Lives to the end of the block, so the report is the current document while the form is made
    // and filled.
    const auto current = GOContextGuard::GOContextGuardDocument(*report_);
    const std::unique_ptr<GOForm> form = GOForm::GOFormNew(doc, noteRect);
    // The form takes over the icon, which is empty from here on; its size was read above.
    form->GetContent()->AppendObject(std::move(icon));
    form->UpdateContent(true);
    const GADict appearance(doc);
    // The normal and the pressed appearance share one stream, so the note looks the same while it
    // is clicked.
    appearance.Put("N"_name, form->GetStream());
    appearance.Put("D"_name, form->GetStream());
    note.Put("AP"_name, appearance);
  }
  GrAddAnnotation(*page, note);
  GrAddAnnotation(*page, window);
}
