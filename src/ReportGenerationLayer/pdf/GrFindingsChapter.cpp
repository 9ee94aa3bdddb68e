/*
 * Writes the chapter of findings: the name of the checked file, a coloured band with the overall
 * result, and the findings one below the other. GrWriteFindings passes everything to a
 * FindingsWriter, which measures a text, asks the page flow for room and then places icons, links
 * and text at the flow's current top. An item's section follows from its category and warning
 * level, and a heading is due when that section differs from the previous one. The writer
 * remembers no more than the last section, so the items have to arrive sorted for a section to
 * stay in one piece.
 */
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"

namespace {

// The values are indexes into kSectionLooks, so both have to keep the same order. kNone has no
// entry there and means that no section has begun yet.
enum Section : std::int32_t { kErrors, kWarnings, kFixes, kSignOffs, kNonCriticalFailures, kCriticalFailures, kNone };

// The colour is a pointer to a member, so the constant table names a field, and the colour itself
// is read from the layout when something is drawn.
struct SectionLook {
  GText title;
  GOColor GrReportLayout::*color;
  GrReportLayout::Icon icon;
};
// In the order of the sections. That of errors says where they are.
const SectionLook kSectionLooks[] = {
    {{}, &GrReportLayout::errorColor, GrReportLayout::kErrorBigIcon},
    {{45016, "Warnings"}, &GrReportLayout::warningColor, GrReportLayout::kWarningBigIcon},
    {{45017, "Fixes"}, &GrReportLayout::fixColor, GrReportLayout::kFixBigIcon},
    {{45022, "Signed off items"}, &GrReportLayout::signOffColor, GrReportLayout::kSignOffBigIcon},
    {{45020, "Non-critical failures"}, &GrReportLayout::warningColor, GrReportLayout::kWarningBigIcon},
    {{45021, "Critical failures"}, &GrReportLayout::failureColor, GrReportLayout::kFailureBigIcon},
};

const GText kErrorsOnPages{45011, "Errors were found on pages %1"};
const GText kErrorsOnPage{45012, "Errors were found on page %1"};
const GText kErrorsInDocument{45013, "Errors were found in general document properties"};
const GText kErrorsOnPagesAndInDocument{45014, "Errors were found on pages %1 and in general document properties"};
const GText kErrorsOnPageAndInDocument{45015, "Errors were found on page %1 and in general document properties"};
const GText kNothingFound{45019, "No errors or warnings were found. No fixes were required."};

// Builds the heading of the errors section from the flags and pages in the counts. One page and
// documentError together give kErrorsOnPageAndInDocument, several pages without it give
// kErrorsOnPages. Without pageError no list of pages is made.
GString GetErrorsTitle(const GrReportCounts& counts) {
  constexpr std::int32_t kMostRanges = 10;
  if (!counts.pageError) return kErrorsInDocument.ToString();
  GString pages;
  counts.errorPages.ToStringCompact(pages, kMostRanges, GString("..."), 0, GString(","), GString("-"));
  const bool isOne = counts.errorPages.GetCount() == 1;
  if (counts.documentError) return (isOne ? kErrorsOnPageAndInDocument : kErrorsOnPagesAndInDocument).Format(pages);
  return (isOne ? kErrorsOnPage : kErrorsOnPages).Format(pages);
}

// The section before an item of a check that is neither error nor warning goes on.
Section GetSection(const GrReportItem& item, const GrReportLayout& layout, Section before) {
  const GrWarningLevel level = item.GetWarningLevel();
  switch (item.GetCategory()) {
    case GrCategory::kFix:
      return kFixes;
    case GrCategory::kFailure:
      return kCriticalFailures;
    case GrCategory::kSignOff:
      return layout.useSignOffCategory ? kSignOffs : kWarnings;
    case GrCategory::kAnticipatedFailure:
      return level == GrWarningLevel::kEnforce ? kCriticalFailures : kNonCriticalFailures;
    default:
      // Handing back the previous section keeps such an item under the current heading. If it
      // comes first, kNone is returned for kNone, WriteItem sees no change, and kSectionLooks is
      // not read beyond its end.
      return level == GrWarningLevel::kEnforce ? kErrors : level == GrWarningLevel::kCaution ? kWarnings : before;
  }
}

// Empty for a check that is neither error nor warning; WriteItem then leaves the icon column
// blank.
std::optional<GrReportLayout::Icon> GetSmallIcon(const GrReportItem& item, const GrReportLayout& layout) {
  switch (item.GetCategory()) {
    case GrCategory::kFix:
      return GrReportLayout::kFixSmallIcon;
    case GrCategory::kFailure:
      return GrReportLayout::kFailureSmallIcon;
    case GrCategory::kSignOff:
      return layout.useSignOffCategory ? GrReportLayout::kSignOffSmallIcon : GrReportLayout::kWarningSmallIcon;
    default:
      if (item.GetWarningLevel() == GrWarningLevel::kEnforce) return GrReportLayout::kErrorSmallIcon;
      if (item.GetWarningLevel() == GrWarningLevel::kCaution) return GrReportLayout::kWarningSmallIcon;
      return {};
  }
}

class FindingsWriter {
 public:
  explicit FindingsWriter(const GrChapterContext& context)
      : context_(context), flow_(context.flow), layout_(context.layout), columns_(context.chapter.columns) {}

  // The name of the file, and below it the result on its colour.
  void WriteVerdict(const GrVerdict& verdict) {
    const GrReportCounts& counts = verdict.counts;
    const bool isClean = counts.errors + counts.warnings + counts.criticalFailures + counts.nonCriticalFailures == 0;
    // The gravest count that is not zero decides the colour: 1 critical failure and 5 errors give
    // kCriticalFailures. Non-critical failures alone end up at kWarnings, which has the same
    // colour as their own section.
    const Section worst = counts.criticalFailures > 0 ? kCriticalFailures
                          : counts.errors > 0         ? kErrors
                          : isClean                   ? kFixes
                                                      : kWarnings;
    // Fixes and sign-offs do not disturb isClean but do count here. Two fixes and nothing else
    // show the summary on the fix colour, while all zeros show kNothingFound on that same colour.
    const bool isEmpty = isClean && counts.fixes + counts.signOffs == 0;
    flow_.WriteParagraph(verdict.file, GrReportPageFlow::kTitle);

    constexpr double kPadding = 8;
    flow_.MoveDown(kPadding);
    const GRect& area = layout_.bodyArea;
    GtxTextWriter& writer = flow_.GetWriter(GrReportPageFlow::kSubTitle);
    writer.SetTextColor(GOColor::Gray(1));
    const GrReportPageFlow::Block text =
        flow_.Measure({{isEmpty ? kNothingFound.ToString() : verdict.summary, area.x0 + kPadding, area.x1 - kPadding}},
                      GrReportPageFlow::kSubTitle);
    // The letters' lower parts hang below the last baseline.
    constexpr double kDescent = 0.22;
    // For a text 12 high at size 10 this gives 12 + 2.2 + 16 = 30.2, the padding being counted
    // above and below.
    const double height = text.GetHeight() + kDescent * writer.GetSize() + 2 * kPadding;
    // The flow adds the text's own height itself, so it is passed just the rest, 18.2 in that
    // example. The top is read after this call because making room may begin a new page.
    flow_.MakeRoom(text, height - text.GetHeight());
    auto band = std::make_unique<GOPath>();
    band->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({0, 0, area.GetWidth(), height});
    band->SetFillMode(kGONonzero);
    band->SetFillColor(layout_.*kSectionLooks[worst].color);
    const double bottom = flow_.GetTop() - height;
    // The band goes in before the text, as PDF paints later content over earlier content and the
    // band would otherwise cover the letters.
    flow_.PlaceElement(std::move(band), {area.x0, bottom});
    flow_.MoveDown(kPadding);
    flow_.Write(text);
    // Continues below the band, wherever writing the text has left the flow.
    flow_.MoveTo(bottom - kPadding);
  }

  void WriteItem(const GrReportItem& item, const GrReportCounts& counts) {
    // Measured before the heading is written, because the heading reserves room for the text that
    // follows it.
    const GrReportPageFlow::Block text =
        flow_.Measure({{item.GetText(), GetLeft(3), GetRight(3)}}, GrReportPageFlow::kBody);
    const Section section = GetSection(item, layout_, section_);
    if (section != section_) {
      // Remembered even when the layout has no subtitles, since GetSection needs it for the next
      // item.
      section_ = section;
      if (layout_.haveSubTitles) {
        WriteHeading(section == kErrors ? GetErrorsTitle(counts) : kSectionLooks[section].title.ToString(), section,
                     std::min(text.GetHeight(), kMostBelowHeading));
      }
    }
    flow_.MakeRoom(text);
    // Taken after MakeRoom and before Write, so that links, icon and first line share one height
    // on the same page.
    const double y = flow_.GetTop();
    context_.links.AddObjectLink(item, GrReportItem::kWholeItem, {GetLeft(0), y});
    context_.links.AddHelpLink(item, {GetLeft(1), y});
    if (const auto icon = GetSmallIcon(item, layout_)) flow_.PlaceIcon(*icon, {GetLeft(2), y});
    flow_.Write(text);
    flow_.MoveDown(layout_.bodyFont.leading / 2);  // so that the lines of one finding hold together
  }

 private:
  static constexpr double kMostBelowHeading = 100;
  // The table holds left and right edges in turn: column 2 has its left edge in entry 4 and its
  // right edge in entry 5. The text in column 3 thus needs at least eight entries.
  double GetLeft(std::int32_t column) const { return columns_[2 * column]; }
  double GetRight(std::int32_t column) const { return columns_[2 * column + 1]; }

  // On one page with what has to stand below it.
  void WriteHeading(const GString& title, Section section, double below = 0) {
    // WriteVerdict has set the writer of this style to white for its band, so the colour is set
    // again for each heading.
    flow_.GetWriter(GrReportPageFlow::kSubTitle).SetTextColor(layout_.*kSectionLooks[section].color);
    const GrReportPageFlow::Block text = flow_.Measure({{title, GetLeft(3), GetRight(3)}}, GrReportPageFlow::kSubTitle);
    const double before = layout_.subTitleSpacingBefore, after = layout_.subTitleSpacingAfter;
    flow_.MakeRoom(text, before + after + below);
    flow_.MoveDown(before);
    if (const GOElement* icon = flow_.GetArtwork().GetIcon(kSectionLooks[section].icon)) {
      // Centres the icon across columns 0 to 2. With edges at 50 and 110 and an icon 20 wide, it
      // starts at (50 + 110 - 20) / 2 = 70 and ends at 90.
      const double width = icon->GetBoundingBox(kGOContentSpace).GetWidth();
      flow_.PlaceIcon(kSectionLooks[section].icon, {(GetLeft(0) + GetRight(2) - width) / 2, flow_.GetTop()},
                      GrReportPageFlow::kSubTitle);
    }
    flow_.Write(text);
    flow_.MoveDown(after);
  }

  const GrChapterContext& context_;
  GrReportPageFlow& flow_;
  const GrReportLayout& layout_;
  const GTable<double>& columns_;
  // Section of the last item written, kNone before the first.
  Section section_ = kNone;
};

}  // namespace

void GrWriteFindings(const GrChapterContext& context, const GrReportItems& items, const GrVerdict& verdict) {
  FindingsWriter writer(context);
  writer.WriteVerdict(verdict);
  for (const GrReportItem* item : items) {
    const GProgressScope step(1.0 / static_cast<double>(items.size()));
    writer.WriteItem(*item, verdict.counts);
  }
}
