/*
 * Writes one item of ink coverage: a heading for each of its instances, then a single table of
 * inks with their share and surface, closed by a total. The coverage is read from the first
 * instance and stands for them all. An item without inks gets headings that say so, and just when
 * the chapter is to be included even when empty.
 */
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"

namespace {

const GText kDocument{46151, "Document"}, kPage{46152, "Page %1"};
const GText kInk{46153, "Ink"}, kPercentage{46154, "Percentage"}, kSurface{46155, "Surface"}, kTotal{46156, "Total"};
const GText kPageWithoutInks{46157, "Page %1 doesn't use any inks"};
const GText kPercent{46159, "%1%"};

// The share is the surface of the ink relative to the area: a level of 50 on an area of 200 gives
// 25.00%. An area of zero leaves the cell blank instead of dividing by it.
std::vector<GString> MakeInkRow(const GString& name, double level, double area) {
  GString share;
  if (area > 0) share = kPercent.Format(GString::GStringFromDoubleFormat(level * 100 / area, GBuffer("%.2f")));
  return {name, share, GrAreaText(level)};
}

}  // namespace

void GrWriteInkItem(const GrChapterContext& context, const GrReportItem& item) {
  const GrValue* value = item.GetValue(0, "Coverage"_name);
  const auto* coverage = value ? value->As<GrValueInkCoverage>() : nullptr;
  if (!coverage) return;
  GrReportPageFlow& flow = context.flow;
  const bool hasInks = coverage->GetInks().GetCount() > 0;
  if (!hasInks && !context.chapter.includeWhenEmpty) return;

  const GOElement* icon = flow.GetArtwork().GetIcon(GrReportLayout::kObjectLinkIcon);
  const double iconWidth = icon ? icon->GetBoundingBox(kGOContentSpace).GetWidth() : 0;
  const double left = context.layout.bodyArea.x0;
  // A heading is not left alone at the end of a page.
  const double below = hasInks ? 4 * flow.GetLineAdvance(GrReportPageFlow::kTableHeader) : 0;
  for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
    // A negative index stands for the whole document. Others count from zero, so index 0 is shown
    // as page 1.
    const std::int32_t page = item.GetInstancePageIndex(i);
    const GString title = page < 0 ? (hasInks ? kDocument : GrChapterTexts::kDocumentWithoutInks).ToString()
                                   : (hasInks ? kPage : kPageWithoutInks).Format(page + 1);
    const auto heading =
        flow.Measure({{title, context.chapter.columns[0], context.layout.bodyArea.x1}}, GrReportPageFlow::kTableHeader);
    flow.MakeRoom(heading, below);
    // The link needs a page to go to and room for its icon left of the heading: with left at 50
    // and an icon 12 wide, the first column has to start at 62 or later.
    if (page >= 0 && left + iconWidth <= context.chapter.columns[0])
      context.links.AddObjectLink(item, i, {left, flow.GetTop()});
    flow.Write(heading);
  }
  flow.SkipLine();
  if (!hasInks) return;

  GrWriteRow(context, 0, {kInk.ToString(), kPercentage.ToString(), kSurface.ToString()},
             GrReportPageFlow::kTableHeader);
  // Inks may overlap, so the total can exceed the area: 60 and 70 on an area of 100 add up to
  // 130.00%.
  double total = 0;
  for (const GrInkCoverageEntry& ink : coverage->GetInks()) {
    total += ink.level;
    GrWriteRow(context, 0, MakeInkRow(ink.name, ink.level, coverage->GetArea()));
  }
  GrWriteRow(context, 0, MakeInkRow(kTotal.ToString(), total, coverage->GetArea()), GrReportPageFlow::kTableHeader);
  flow.MoveDown(flow.GetLineAdvance(GrReportPageFlow::kTitle));
}
