/*
 * Groups the pages whose boxes, rotation and scaling agree, and writes one section for each group.
 * GroupPages reads every instance of the items into a GotPageBoxSet and gathers the page numbers
 * of equal sets. PageBoxesWriter then writes a group through the flow of the context: two
 * diagrams, a table of sizes, and lines on pages, origin, rotation and scaling. The flow is
 * shared, so each step starts where the one before it stopped.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportGenerationLayer/document/GrPageBoxDrawing.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"

namespace {

const GText kDefinedBoxes{45317, "Defined page boxes"}, kEffectiveBoxes{45318, "Effective page boxes"};
const GText kPageBox{45330, "Page box"};
const GText kDefinedSize{45331, "Defined size"}, kEffectiveSize{45332, "Effective size"};
const GText kBoxSize{45333, "%1 x %2"}, kNotDefined{45334, "not defined"};
const GText kForPage{45324, "Defined for page %1"}, kForPages{45325, "Defined for pages %1"};
const GText kMediaOrigin{45329, "Media box starts at : (%1, %2)"};
const GText kNoRotation{45328, "Page rotation : 0 degrees"};
const GText kClockwise{45326, "Page rotation : %1 degrees clockwise"};
const GText kCounterclockwise{45327, "Page rotation : %1 degrees counterclockwise"};
const GText kScaling{45340, "Page scaling factor : %1"};
constexpr std::int32_t kDecimals = 2;

struct BoxRow {
  GotPageBoxSet::Box box;
  GText name;
};
const BoxRow kBoxRows[] = {{GotPageBoxSet::kMediaBox, {45335, "Media box (M)"}},
                           {GotPageBoxSet::kCropBox, {45336, "Crop box (C)"}},
                           {GotPageBoxSet::kTrimBox, {45337, "Trim box (T)"}},
                           {GotPageBoxSet::kBleedBox, {45338, "Bleed box (B)"}},
                           {GotPageBoxSet::kArtBox, {45339, "Art box (A)"}}};

// In the order of GotPageBoxSet::kBoxes.
const GInternedName& GetBoxKey(GotPageBoxSet::Box box) {
  // Indexed by the value of the enumerator, so the order here has to follow those values; with two
  // names swapped, one box would be read as another without any error.
  static const GInternedName kKeys[] = {"ArtBox"_name, "BleedBox"_name, "CropBox"_name, "MediaBox"_name,
                                        "TrimBox"_name};
  return kKeys[box];
}

struct PageGroup {
  GotPageBoxSet boxes;
  GRangeSet pages;  // from 1
};

// A box is set only when its value is a rectangle inside a value with a unit; otherwise it stays
// undefined. When the rotation or the scaling is not found, its setter is skipped, and the set
// keeps its own default.
GotPageBoxSet ReadBoxes(const GrReportItem& item, std::int32_t instance) {
  GotPageBoxSet boxes;
  for (const GotPageBoxSet::Box box : GotPageBoxSet::kBoxes) {
    const GrValue* value = item.GetValue(instance, GetBoxKey(box));
    const auto* length = value ? value->As<GrValueWithUnit>() : nullptr;
    const auto* rect = length && length->GetInner() ? length->GetInner()->As<GrValueRect>() : nullptr;
    if (rect) boxes.SetBox(box, rect->GetRect());
  }
  double rotation = 0, scaling = 1;
  if (GrValueSupport::GetDouble(item, instance, "Rotate"_name, rotation)) boxes.SetRotation(GrTruncateNumber(rotation));
  if (GrValueSupport::GetDouble(item, instance, "PageScalingFactor"_name, scaling)) boxes.SetScaling(scaling);
  return boxes;
}

// In the order of their first pages' items.
std::vector<PageGroup> GroupPages(const GrReportItems& items) {
  std::vector<PageGroup> groups;
  GrHashIndex index;
  for (const GrReportItem* item : items) {
    for (std::int32_t i = 0; i < item->GetInstanceCount(); ++i) {
      const GotPageBoxSet boxes = ReadBoxes(*item, i);
      // The index holds only hashes, and the position it hands to the comparison is one in groups,
      // so each new group needs exactly one Add, in the order of push_back. Comparing the sets
      // keeps different ones with the same hash apart. If pages 1, 2 and 4 agree and 3 differs,
      // the groups are {1, 2, 4} and {3}.
      const std::uint32_t hash = boxes.Hash();
      std::uint32_t group = index.Find(hash, [&](std::uint32_t at) { return groups[at].boxes == boxes; });
      if (group == GrHashIndex::kNone) {
        group = static_cast<std::uint32_t>(groups.size());
        groups.push_back({boxes, {}});
        index.Add(hash);
      }
      groups[group].pages.AddValue(item->GetInstancePageIndex(i) + 1);
    }
  }
  return groups;
}

GString FormatSize(const GRect& box) {
  const GString height = GUnits::FormatNumber(box.GetHeight(), kDecimals);
  GString text = kBoxSize.Format(GUnits::FormatNumber(box.GetWidth(), kDecimals), height);
  GrAppendUnitName(text);
  return text;
}

GString FormatRotation(std::int32_t degrees) {
  constexpr std::int32_t kFullTurn = 360, kHalfTurn = 180;
  // A remainder keeps the sign of a negative number, so a full turn is added before the second
  // one: -90 becomes 270 and is shown as 90 degrees counterclockwise, while 450 becomes 90
  // clockwise. Exactly 180 counts as clockwise.
  degrees = (degrees % kFullTurn + kFullTurn) % kFullTurn;
  if (degrees == 0) return kNoRotation.ToString();
  return degrees <= kHalfTurn ? kClockwise.Format(degrees) : kCounterclockwise.Format(kFullTurn - degrees);
}

class PageBoxesWriter {
 public:
  explicit PageBoxesWriter(const GrChapterContext& context) : context_(context), flow_(context.flow) {
    const GrReportLayout& layout = context.layout;
    style_.font = flow_.GetFont(GrReportPageFlow::kBody);
    style_.fontSize = layout.bodyFont.size;
    style_.boxColors = {layout.artBoxColor, layout.bleedBoxColor, layout.cropBoxColor, layout.mediaBoxColor,
                        layout.trimBoxColor};
    style_.dimensionColor = layout.bodyFont.color;
    style_.labelBackground = layout.labelBackgroundColor;
  }

  void Write(const PageGroup& group) {
    WriteDiagrams(group.boxes);
    GrWriteRow(context_, 0, {kPageBox.ToString(), kDefinedSize.ToString(), kEffectiveSize.ToString()},
               GrReportPageFlow::kTableHeader);
    for (const BoxRow& row : kBoxRows) {
      const GotPageBoxSet& boxes = group.boxes;
      // Even a box that is not defined gets an effective size. Rotation and scaling apply to this
      // column only: an effective box of 200 by 300, with a rotation of 90 and a scaling of 2, is
      // listed as 600 by 400. Only the size is used, so where the matrix moves the box does not
      // matter.
      GRect effective = boxes.GetEffectiveBox(row.box);
      effective.Transform(
          GMatrix::Rotation(-boxes.GetRotation()).Then(GMatrix::Scaling(boxes.GetScaling(), boxes.GetScaling())));
      GrWriteRow(
          context_, 0,
          {row.name.ToString(), boxes.HasBox(row.box) ? FormatSize(boxes.GetBox(row.box)) : kNotDefined.ToString(),
           FormatSize(effective)});
    }
    flow_.SkipLine();
    GString pages;
    group.pages.ToString(pages, 0, GString(","), GString("-"));
    WriteLine((group.pages.GetCount() == 1 ? kForPage : kForPages).Format(pages));
    const GRect media = group.boxes.GetBox(GotPageBoxSet::kMediaBox);
    GString origin =
        kMediaOrigin.Format(GUnits::FormatNumber(media.x0, kDecimals), GUnits::FormatNumber(media.y0, kDecimals));
    GrAppendUnitName(origin);
    WriteLine(origin);
    WriteLine(FormatRotation(group.boxes.GetRotation()));
    WriteLine(kScaling.Format(GString::GStringFromDouble(group.boxes.GetScaling(), kDecimals)));
  }

 private:
  void WriteLine(const GString& text) { flow_.WriteParagraph(text, GrReportPageFlow::kBody); }

  // Side by side, on one page with their titles where that can be.
  void WriteDiagrams(const GotPageBoxSet& boxes) {
    constexpr double kHalfGap = 5;
    const GRect& area = context_.layout.bodyArea;
    const double middle = (area.x0 + area.x1) / 2;
    const GotPageBoxDiagram defined(boxes, false), effective(boxes, true);
    const GrReportPageFlow::Block titles =
        flow_.Measure({{kDefinedBoxes.ToString(), area.x0, middle - kHalfGap},
                       {kEffectiveBoxes.ToString(), middle + kHalfGap, area.x1}},
                      GrReportPageFlow::kTableHeader, GrReportPageFlow::Alignment::kCenter);
    // Room kept free for the titles, which are written only after the diagrams have settled on a
    // page.
    const double above = titles.GetHeight() + flow_.GetWriter(GrReportPageFlow::kTableHeader).GetLineGap() +
                         flow_.GetLineAdvance(GrReportPageFlow::kBody);
    const auto draw = [&](const GotPageBoxDiagram& diagram, double left, double right, bool mayShrink, double& bottom) {
      return DrawPageBoxDiagram(diagram, flow_.GetContent(), {left, area.y0, right, flow_.GetTop() - above}, mayShrink,
                                style_, bottom);
    };
    double right = 0, left = 0;
    // Only this diagram can cause a page break: it is tried at full size first, and if that fails,
    // it may shrink on a new page. The defined one follows on the same page and may always shrink,
    // so the two stay side by side. The lambda asks the flow for its top and content at each call,
    // and so finds the new page.
    if (!draw(effective, middle + kHalfGap, area.x1, false, right)) {
      flow_.StartPage();
      draw(effective, middle + kHalfGap, area.x1, true, right);
    }
    draw(defined, area.x0, middle - kHalfGap, true, left);
    flow_.Write(titles);
    // Coordinates grow upwards, so the smaller bottom belongs to the diagram that reaches further
    // down: with 420 and 380 the text goes on below 380.
    flow_.MoveTo(std::min(left, right));
    flow_.SkipLine();
    flow_.SkipLine();
  }

  const GrChapterContext& context_;
  GrReportPageFlow& flow_;
  GrPageBoxStyle style_;
};

}  // namespace

void GrWritePageBoxes(const GrChapterContext& context, const GrReportItems& items) {
  PageBoxesWriter writer(context);
  bool isFirst = true;
  for (const PageGroup& group : GroupPages(items)) {
    if (!std::exchange(isFirst, false)) {
      // The first group stands right below the chapter title, so only later ones need a gap. It is
      // taken before the room is checked, and is lost on a new page, where the flow starts at the
      // top again. The room asked for is a percentage of the body height.
      context.flow.MoveDown(context.flow.GetLineAdvance(GrReportPageFlow::kTitle));
      const double needed = context.chapter.spaceNeeded / 100 * context.layout.bodyArea.GetHeight();
      if (context.layout.newPageForNewChapter || !context.flow.HasRoom(needed)) context.flow.StartPage();
    }
    writer.Write(group);
  }
}
