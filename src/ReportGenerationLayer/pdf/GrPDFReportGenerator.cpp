/*
 * Generates the preflight report as a PDF document. A static initialiser registers the tool that
 * creates the generator; Generate then sets up page flow and links, lets the base class run, and
 * finishes and saves. WriteReport sorts the items, derives the facts and footers, and goes through
 * kChapterKinds, where each row tells which items a chapter takes and which functions write them.
 * While a chapter is being written, context_ points to a local of WriteChapter, and the functions
 * for rows and colours rely on it.
 */
#include "ReportGenerationLayer/pdf/GrPDFReportGenerator.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "ReportGenerationLayer/annotated/GrWorkflowHistory.h"
#include "ReportGenerationLayer/document/GrOnlineHelp.h"
#include "ReportGenerationLayer/document/GrPDFReportTool.h"
#include "ReportGenerationLayer/document/GrReportActions.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"

namespace {

std::unique_ptr<GrReportTool> MakePDFReportTool() {
  return std::make_unique<GrPDFReportTool>([](const GrCreateReportInfo& info, const GADoc& report) {
    return std::unique_ptr<GrReportGenerator>(std::make_unique<GrPDFReportGenerator>(info, report));
  });
}
// The comma expression makes the registration run during static initialisation; the bool merely
// gives the call a place to stand.
[[maybe_unused]] const bool kHasPDFReportTool =
    (GrReportToolManager::Register(GrReportKind::kPDFReport, MakePDFReportTool), true);

const GText kColorSpace{45132, "Color Space"};
const GText kGeneratedFor{45032, "Generated for:"};
const GText kIncomplete{10100008, "Too many entries. Reported list is incomplete."};

// Describes a chapter so that the default case of WriteChapterContent can handle it without code
// of its own. Chapters that get there need a requiredKey, and a writeItem too, except for colour,
// which goes through DescribeItemColors.
struct ChapterKind {
  GText title;
  GrCategory category;                       // of its items; kNone for chapters that take several or none
  GInternedName (*requiredKey)() = nullptr;  // what an item lacks that only says that there is nothing
  // Null for a chapter whose pages carry no table header.
  void (*writeHeader)(const GrChapterContext&) = nullptr;
  void (*writeItem)(const GrChapterContext&, const GrReportItem&) = nullptr;
};
// In the order of the chapters.
const ChapterKind kChapterKinds[] = {
    {{45010, "Preflight Report"}, GrCategory::kNone},
    {{45220, "General File Information"}, GrCategory::kNone},
    {{45350, "Veltrace PDF Workflow Information"}, GrCategory::kNone},
    {{45315, "Page Boxes"}, GrCategory::kPageBoxInfo},
    {{45060, "Font Information"},
     GrCategory::kFontInfo,
     [] { return "FontName"_name; },
     GrWriteFontHeader,
     GrWriteFontItem},
    {{45110, "Image Information"},
     GrCategory::kImageInfo,
     [] { return "ImageType"_name; },
     GrWriteImageHeader,
     GrWriteImageItem},
    {{45080, "OPI Information"},
     GrCategory::kOPIInfo,
     [] { return "OPIType"_name; },
     GrWriteItemValueHeader,
     GrWriteOPIItem},
    {{45130, "Color Information"}, GrCategory::kColorInfo, [] { return "ColorSpace"_name; }, GrWriteItemValueHeader},
    {{46150, "Ink Information"}, GrCategory::kInkInfo, [] { return "Coverage"_name; }, nullptr, GrWriteInkItem},
    {{45310, "Output Intents"},
     GrCategory::kOutputIntentInfo,
     [] { return "SubType"_name; },
     nullptr,
     GrWriteOutputIntents},
};
// The value of the chapter is the index, so a new chapter needs its row at the same position as in
// the enumeration.
const ChapterKind& GetKind(GrReportChapter which) { return kChapterKinds[static_cast<std::size_t>(which)]; }

bool IsFinding(const GrReportItem& item) {
  switch (item.GetCategory()) {
    case GrCategory::kAnticipatedFailure:
      // An anticipated failure with another level is left out of the findings altogether.
      return item.GetWarningLevel() == GrWarningLevel::kEnforce || item.GetWarningLevel() == GrWarningLevel::kCaution;
    case GrCategory::kFix:
    case GrCategory::kCheck:
    case GrCategory::kFailure:
    case GrCategory::kSignOff:
      return true;
    default:
      return false;
  }
}

// Whether an item only says that the document has nothing of its kind.
bool IsEmptyItem(const GrReportItem& item, const ChapterKind& kind) {
  const GrValue* value = item.GetInstanceCount() > 0 ? item.GetValue(0, kind.requiredKey()) : nullptr;
  if (kind.category != GrCategory::kInkInfo) return !value;
  const auto* coverage = value ? value->As<GrValueInkCoverage>() : nullptr;
  // For inks the value is there even when no ink is, so the list itself is looked at. A single
  // page without inks is not empty in this sense: it goes to GrWriteInkItem, which can name the
  // page.
  return item.GetInstancePageIndex(0) < 0 && coverage && coverage->GetInks().GetCount() == 0;
}

}  // namespace

GrPDFReportGenerator::GrPDFReportGenerator(const GrCreateReportInfo& info, const GADoc& report)
    : GrReportGenerator(*info.reportData),
      info_(info),
      report_(std::make_unique<GODocument>(report)),
      layout_(info.settingsPath) {
  report_->EnsureCatalogStructure();
  report_->SetPageMode(GODocument::kUseOutlines);
  report_->SetInfoEntry("Producer"_name, ApplicationVersionText());
  WriteReportDatabases(report, GetReportData());
  // The limits come from the base class, which has been constructed before layout_.
  layout_.ApplyItemLimits(GetItemLimits());
}

GrPDFReportGenerator::~GrPDFReportGenerator() = default;

// The order matters: the links refer to the flow, and the base class needs both while it writes
// the chapters.
void GrPDFReportGenerator::Generate() {
  // A reference, so that a path filled in from the document is also seen later by GetFileName and
  // WriteFooters.
  GPathName& source = info_.sourcePath;
  GPathName relative;
  if (info_.document) {
    if (source.IsEmpty()) source = info_.document->GetPathName();
    // Two absolute paths are needed for a relative one. A report in /jobs/out and a source
    // /jobs/in/a.pdf give ../in/a.pdf; otherwise relative stays empty and the links take the
    // source path as it is.
    if (!source.IsRelative() && !info_.reportLocation.IsRelative())
      relative = GPathName::MakeRelative(source, info_.reportLocation.GetParent());
    WriteReportFileInfo(report_->GetGADocRefConst(), GrValueFileInfo(*info_.document, GRangeSet()), source, relative);
  }
  flow_ = std::make_unique<GrReportPageFlow>(*report_, layout_, info_.settingsPath.GetParent());
  const GString help = layout_.includeWebHelpLinks
                           ? GrChooseHelpLinkTemplate(layout_.webHelpTemplate, ApplicationVersionText())
                           : GString();
  links_ = std::make_unique<GrReportLinks>(*flow_, relative.IsEmpty() ? source : relative, help);
  GrReportGenerator::Generate();
  flow_->Finish();
  // Has to follow the base class's Generate, as facts_ is not made before WriteReport.
  WriteReportApplicationInfo(report_->GetGADocRefConst(), facts_->engine.extendedEngineFlavor);
  layout_.Save();
}

void GrPDFReportGenerator::WriteReport() {
  // Sorting comes first because the findings begin a new heading whenever the section changes.
  SortItems();
  facts_ = std::make_unique<GrRunFacts>(GetItems());
  CollectColorPageRanges(GetItems());
  // Needs facts_, and precedes the first page because the footers go into the template content and
  // not onto single pages.
  WriteFooters();
  // With a page for each chapter, StartChapter begins the first one itself; a page begun here
  // would stay blank.
  if (!layout_.newPageForNewChapter) flow_->StartPage();
  for (std::size_t i = 0; i < std::size(kChapterKinds); ++i) {
    const GProgressScope chapter(1.0 / std::size(kChapterKinds));
    WriteChapter(static_cast<GrReportChapter>(i));
  }
  // A file without pages is no PDF document.
  if (report_->GetPageCount() == 0) flow_->StartPage();
}

GString GrPDFReportGenerator::GetFileName() const {
  return (info_.sourcePath.IsEmpty() ? info_.documentPath : info_.sourcePath).GetLeafName();
}

// Empty without a document or when it is not under workflow; the preflight data is read just after
// both have been checked.
std::optional<GvpPreflightState> GrPDFReportGenerator::GetCertifiedState() const {
  if (!info_.document || !GrIsUnderWorkflow(info_.document->GetGADocRefConst())) return {};
  return GvpPreflightData::Get(info_.document->GetGADocRefConst()).GetPreflightState();
}

void GrPDFReportGenerator::WriteFooters() {
  GtxTextWriter& writer = flow_->GetWriter(GrReportPageFlow::kFooter);
  // Shared with the lambda, which lowers it after each text. From 60, a text 10 high with a gap of
  // 2 puts the next one at 48.
  double top = 0;
  const auto write = [&](const GString& text, const GRect& area) {
    const GtxTextWriter::Lines lines = writer.Measure(text, area.GetWidth());
    writer.Place(lines, area.x0, area.x1, top, GtxTextWriter::Alignment::kLeft, flow_->GetTemplateContent());
    // A text without lines leaves the position alone, so an empty receiver entry makes no hole
    // between the others.
    if (!lines.empty()) top -= writer.GetHeight(lines) + writer.GetLineGap();
  };

  const GRect& area = layout_.footerArea;
  top = area.y1;
  const GString file = GetFileName();
  if (!file.IsEmpty()) write(GrReportForText(file), area);
  if (!info_.sourcePath.IsEmpty()) write(GrPreflightedOnText(facts_->engine), area);
  write(GrGeneratedByText(), area);

  const GString* const receiver[] = {&layout_.generatedForName, &layout_.generatedForCompany,
                                     &layout_.generatedForExtra};
  // Without any receiver the label would stand alone, so the whole block is dropped.
  if (std::all_of(std::begin(receiver), std::end(receiver), [](const GString* line) { return line->IsEmpty(); }))
    return;
  // The personal footer has an area of its own, so the position starts again at its top.
  top = layout_.personalFooterArea.y1;
  write(kGeneratedFor.ToString(), layout_.personalFooterArea);
  for (const GString* line : receiver) write(*line, layout_.personalFooterArea);
}

// Chapters.

GrPDFReportGenerator::Items GrPDFReportGenerator::GetChapterItems(GrReportChapter which) const {
  Items items;
  for (const GrReportItem* item : GetItems()) {
    const bool belongs =
        which == GrReportChapter::kPreflight ? IsFinding(*item) : item->GetCategory() == GetKind(which).category;
    if (belongs) items.push_back(item);
  }
  return items;
}

void GrPDFReportGenerator::StartChapter(GrReportChapter which, bool withTableHeader) {
  const GString& title = GetKind(which).title.ToString();
  flow_->SetRunningTitle(title);
  // Removed first, so that a page begun for this chapter does not repeat the table header of the
  // one before.
  flow_->SetTableHeader(nullptr);
  const auto writeHeader = GetKind(which).writeHeader;
  const auto setHeader = [&] {
    // The function is run later, whenever a header is due, and uses context_ as it is then.
    // WriteChapter therefore removes it before context_ becomes null.
    if (writeHeader) flow_->SetTableHeader([this, writeHeader] { writeHeader(*context_); });
  };
  if (layout_.newPageForNewChapter) {
    // Set before the page begins, so that the new page already has it.
    if (withTableHeader) setHeader();
    flow_->StartPage();
  } else {
    const double titleLine = flow_->GetLineAdvance(GrReportPageFlow::kTitle);
    if (!flow_->IsAtTop()) flow_->MoveDown(titleLine);
    // spaceNeeded is a percentage of the body height: 20 of a body 700 high asks for 140. Three
    // title lines are the least that is asked for, so 2 percent, or 14, would give way to 72 with
    // lines of 24.
    const double needed = layout_.GetChapter(which).spaceNeeded / 100 * layout_.bodyArea.GetHeight();
    // A title is not left alone at the end of a page.
    if (!flow_->HasRoom(std::max(needed, 3 * titleLine))) flow_->StartPage();
    flow_->WriteParagraph(title, GrReportPageFlow::kTitle);
    flow_->MoveDown(titleLine);
    // Set after the title, because a page begun above would otherwise show the table header over
    // it. As no page begins here, the header is written explicitly.
    if (withTableHeader) setHeader();
    if (withTableHeader) flow_->WriteTableHeader();
  }

  const GSharedObject<GOBookmark> bookmark =
      GOObjectFactory::GetInstance()->CreateBookmark(report_->GetGADocRefConst(), title);
  // The bookmark leads to the current page, so it is made after any page break for the title.
  bookmark->SetAction(GrMakeGoToAction(flow_->GetPage()));
  report_->GetOutlines(true)->AppendChild(*bookmark);
}

void GrPDFReportGenerator::WriteChapter(GrReportChapter which) {
  const GrReportLayout::Chapter& chapter = layout_.GetChapter(which);
  if (!chapter.include) return;
  // Lives on the stack until the end of this function, which is why context_ has to be reset
  // below.
  const GrChapterContext context{*flow_, *links_, layout_, chapter};
  context_ = &context;
  const Items items = GetChapterItems(which);
  const auto isEmptyItem = [&](const GrReportItem* item) { return IsEmptyItem(*item, GetKind(which)); };
  // True also for an empty list, which then fails the test for items below, so a chapter without
  // items writes nothing. Chapters without a requiredKey decide for themselves in
  // WriteChapterContent.
  const bool hasNothing = GetKind(which).requiredKey && std::all_of(items.begin(), items.end(), isEmptyItem);
  if (!hasNothing) {
    WriteChapterContent(which, items);
  } else if (!items.empty() && chapter.includeWhenEmpty) {
    // No table header, since a sentence follows instead of rows.
    StartChapter(which, false);
    flow_->WriteSubTitle(which == GrReportChapter::kInk ? GrChapterTexts::kDocumentWithoutInks.ToString()
                                                        : items.front()->FormatText());
  }
  // Stands below the rows, and also applies when the listed items were all empty.
  if (!items.empty() && IsIncomplete(GetKind(which).category)) flow_->WriteSubTitle(kIncomplete.ToString());
  flow_->SetTableHeader(nullptr);
  context_ = nullptr;
}

// Chapters with their own case check first whether they have content, and start afterwards, so
// that a skipped chapter leaves neither title nor bookmark.
void GrPDFReportGenerator::WriteChapterContent(GrReportChapter which, const Items& items) {
  switch (which) {
    case GrReportChapter::kPreflight:
      // No findings is still a result: with includeWhenEmpty the verdict is written without items
      // below it.
      if (items.empty() && !context_->chapter.includeWhenEmpty) return;
      StartChapter(which);
      return GrWriteFindings(*context_, items, {GetFileName(), MakeResultSummary(), GetCounts()});
    case GrReportChapter::kDocument:
      if (!facts_->HasAny()) return;
      StartChapter(which);
      return GrWriteDocumentChapter(*context_, {*facts_, GetProfile(), GetCertifiedState()});
    case GrReportChapter::kVeltraceWorkflow: {
      const GrWorkflowReportInfo* status = GetWorkflowStatus();
      // One side in the workflow, incoming or outgoing, is enough.
      if (!status || !(status->incoming.inWorkflow || status->outgoing.inWorkflow)) return;
      StartChapter(which);
      return GrWriteWorkflowChapter(*context_, *status);
    }
    case GrReportChapter::kPageBoxes:
      if (items.empty()) return;
      StartChapter(which);
      return GrWritePageBoxes(*context_, items);
    default:
      StartChapter(which);
      for (const GrReportItem* item : items) {
        const GProgressScope step(1.0 / static_cast<double>(items.size()));
        // WriteChapter has ruled out that all items are empty, but some may be: of two font items,
        // one without a FontName is passed over and the other is written.
        if (IsEmptyItem(*item, GetKind(which))) continue;
        if (which == GrReportChapter::kColor) {
          DescribeItemColors(*item);
        } else {
          GetKind(which).writeItem(*context_, *item);
        }
      }
  }
}

// The chapter on colour.

void GrPDFReportGenerator::WriteColorSpaceName(const GString& name) { WriteLabelValue(kColorSpace.ToString(), name); }

// Goes back up by one body line: a name written at 500 with a line advance of 12 leaves the top at
// 488, and the link is placed at 500 again.
void GrPDFReportGenerator::WriteColorSpaceLink(const GrReportItem& item, std::int32_t instance) {
  // Beside the name, which stands above by now.
  links_->AddObjectLink(
      item, instance, {context_->chapter.columns[0], flow_->GetTop() + flow_->GetLineAdvance(GrReportPageFlow::kBody)});
}

void GrPDFReportGenerator::WriteColorSpacePages(const GString& pages) {
  WriteLabelValue(GrChapterTexts::kPage.ToString(), pages);
}

void GrPDFReportGenerator::WriteColorNote(const GString& note) {
  // Edges are stored as left and right in turn, so entry 2 is the left edge of column 1.
  flow_->WriteParagraph(note, GrReportPageFlow::kBody, context_->chapter.columns[2]);
}

void GrPDFReportGenerator::WriteLabelValue(const GString& label, const GString& value) {
  GrWriteRow(*context_, 1, {label, value});
}

// Writes a row with a small square in the spot colour before the value, or a plain row when the
// layout wants no swatches.
void GrPDFReportGenerator::WriteLabelValueWithSwatch(const GString& label, const GString& value,
                                                     GOColorSpaceResource& spot) {
  constexpr double kRoom = 1.3, kOutline = 1;  // the usual width of lines
  if (!layout_.includeColorSwatches) return WriteLabelValue(label, value);
  const double size = layout_.bodyFont.size;
  std::vector<GrReportPageFlow::Cell> cells = GrMakeRow(context_->chapter.columns, 1, {label, value});
  const double left = cells.back().left;
  // Shifts the value to the right of the square, whose place was kept in left. At size 10 the text
  // moves by 13 and leaves 3 beside the square. Measuring follows, as the narrower cell may break
  // into more lines.
  cells.back().left += kRoom * size;
  const GrReportPageFlow::Block row = flow_->Measure(cells, GrReportPageFlow::kBody);
  flow_->MakeRoom(row);

  GOCloneStrategyMergeRes strategy(report_->GetGADocRefConst());
  auto swatch = std::make_unique<GOPath>();
  swatch->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({0, 0, size, size});
  swatch->SetFillMode(kGONonzero);
  swatch->SetStroked(true);  // whites and varnishes show nothing else
  // A PDF resource belongs to its document, so the colour space is copied into the report before
  // the square refers to it.
  const GOColorSpaceRef space = strategy.CloneResourceOf(GOColorSpaceRef(&spot));
  swatch->SetFillColor(GOColor(space, space->CreateDefaultValue()));
  // Leaves space for half the outline at the top: with the top at 500 and size 10 the square spans
  // 489.5 to 499.5, and its line reaches 500.
  flow_->PlaceElement(std::move(swatch), {left, flow_->GetTop() - size - kOutline / 2});
  flow_->Write(row);
}

// The blank line sets one colour space apart from the next.
void GrPDFReportGenerator::EndColorSpace(const GrReportItem&) { flow_->SkipLine(); }
