/*
 * Finds printing marks on a page and selects the paths, and for colour bars also the texts, that
 * lie within them. When a page begins, the shared base asks the derived selector's FindMarks for
 * boxes in display space and enters them in a grid; the objects that follow are tested by their
 * bounding boxes against the marks near them. The derived selectors differ in how they find marks
 * and how far they widen the boxes. The boxes belong to one page, so SelectBeginPage must run
 * before objects of that page are tested.
 */
#include "PDFObjectActions/selectors/marks/GOVSelectMarks.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/marks/GORegistrationMarksSupport.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"

namespace {

const GText kTrimMarksName{494480, "Select trim marks"};
const GText kSelectBothMarks{494558, "Select trim and bleed marks"};
const GText kSelectBleedMarks{494559, "Select bleed marks"};
const GText kNoMarkKind{494557, "Line %1: Select at least one Mark type to select and at least one color."};
const GText kRegistrationMarksName{473425, "Select registration marks"};
const GText kColorBarsName{473430, "Select color bars"};

constexpr std::uint32_t kMarkSelectorFlags = GOVCertify::kGeometry | GOVCertify::kColor;

GRect Widen(const GRect& box, double by) { return {box.x0 - by, box.y0 - by, box.x1 + by, box.y1 + by}; }

}  // namespace

bool GOVSelectMarks::SelectBeginPage(GOPage& page) {
  marks_.Reset();
  marks_->boxes = FindMarks(page);
  GRect extent;
  for (const GRect& mark : marks_->boxes) GOVBounds::Unite(extent, mark);
  // The grid is laid out over the union of the boxes, which therefore has to be complete before
  // the first one is added. Each box goes in under its index, by which IsInMark finds it again.
  marks_->grid = GOVRectGrid(extent);
  for (std::size_t i = 0; i < marks_->boxes.size(); ++i)
    marks_->grid.Add(static_cast<std::int32_t>(i), marks_->boxes[i]);
  return false;
}

bool GOVSelectMarks::IsInMark(const GRect& box) const {
  if (GOContextStack::GetSpecialContentDepth() > 0) return false;
  // Searching near one corner is enough, since a mark that holds the whole box also holds that
  // corner. A box from 12 to 18 fits a mark from 10 to 20, whose search finds it by the corner at
  // 12; the test then checks all four sides, and touching edges count as inside.
  return marks_->grid.AnyNear({box.x0, box.y0, box.x0, box.y0}, [&](std::int32_t number) {
    const GRect& mark = marks_->boxes[number];
    return box.x0 >= mark.x0 && box.x1 <= mark.x1 && box.y0 >= mark.y0 && box.y1 <= mark.y1;
  });
}

// Marks may share a path with artwork; then only their sub-paths are selected.
bool GOVSelectMarks::SelectPath(GOPath& path) {
  if (marks_->boxes.empty()) return false;
  if (IsInMark(path.GetBoundingBox(kGODisplaySpace))) return true;
  constexpr std::int32_t kMostLines = 1000;  // no marks have more, and asking for sub-paths is costly
  if (path.GetSubPathCount() > kMostLines) return false;
  // Each sub-path may lie in a different mark, so one path that draws the marks at all corners is
  // still selected whole. A single sub-path outside the marks refuses the path and leaves the
  // choice to SelectSubPath.
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    if (!IsInMark(path.GetSubPathAt(i).GetBoundingBox(kGODisplaySpace))) return false;
  }
  // A path without sub-paths goes through the loop untested and must not count as a match.
  return path.GetSubPathCount() > 0;
}

bool GOVSelectMarks::SelectSubPath(GOSubPath& path) {
  return !marks_->boxes.empty() && IsInMark(path.GetBoundingBox(kGODisplaySpace));
}

GOVSelectCropMarks::GOVSelectCropMarks(const GOCropMarksSupport& finder, bool trimMarks, bool bleedMarks)
    : GOVClass({.id = 4509, .name = kTrimMarksName, .certify = kMarkSelectorFlags, .barrier = GOVBarrier::kLeads}),
      finder_(finder),
      trimMarks_(trimMarks),
      bleedMarks_(bleedMarks) {
  Ready();
}

void GOVSelectCropMarks::Fields(GOVFields& f) {
  finder_.Fields(f, GetVisitorID(), "SelectTrimMarks", trimMarks_, "SelectBleedMarks", bleedMarks_);
}

GString GOVSelectCropMarks::GetDescription() const {
  return (trimMarks_ && bleedMarks_ ? kSelectBothMarks : bleedMarks_ ? kSelectBleedMarks : kTrimMarksName).ToString();
}

bool GOVSelectCropMarks::CheckSettings(GString& message) const {
  // With both kinds of mark turned off, FindMarks would return no boxes and nothing could be
  // selected.
  const bool works = finder_.colors.HasAny() && (trimMarks_ || bleedMarks_);
  if (!works) message = kNoMarkKind.ToString();
  return works;
}

std::vector<GRect> GOVSelectCropMarks::FindMarks(GOPage& page) {
  constexpr double kStroke = 1;  // a wider line beneath a mark belongs to it
  const GOCropMarksSupport::Result result = finder_.Find(page);
  std::vector<GRect> marks;
  const auto add = [&](const GOCropMarksSupport::Frame* frame) {
    // A null frame adds nothing, so a page may yield trim marks without bleed marks or the
    // reverse.
    if (!frame) return;
    for (const GRect& mark : frame->marks) marks.push_back(Widen(mark, kStroke));
  };
  if (trimMarks_) add(result.GetTrim());
  if (bleedMarks_) add(result.GetBleed());
  return marks;
}

GOVSelectRegistrationMarks::GOVSelectRegistrationMarks(const GOMarkDetectionSettings& colors)
    : GOVClass(
          {.id = 4704, .name = kRegistrationMarksName, .certify = kMarkSelectorFlags, .barrier = GOVBarrier::kLeads}),
      colors_(colors) {
  Ready();
}

void GOVSelectRegistrationMarks::Fields(GOVFields& f) {
  colors_.Fields(f, GetVisitorID());
  f("Detect100PercentBlack", 4, colors_.black);
}

std::vector<GRect> GOVSelectRegistrationMarks::FindMarks(GOPage& page) {
  GTable<GOCollectedPath> paths;
  GOVCollectPaths collector(paths);
  // The page is walked once, and the three finders below work on the same collected paths.
  page.Accept(collector);
  const GRect trim = GOVGetShownBox(page, GOPage::kTrimBox, true, GOPage::kDisplaySpace);
  const GRect media = page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace);
  std::vector<GRect> marks;
  GOCenterRegistrationMarksSupport().FindMarks(paths, colors_, trim, media, marks);
  GOIllustratorRegistrationMarksSupport().FindMarks(paths, colors_, trim, media, marks);
  GOTomboRegistrationMarksSupport().FindMarks(paths, colors_, trim, media, marks);
  // IsInMark asks for full containment, so this margin lets in paths that stick out of a mark by
  // up to kGOMarkTolerance.
  for (GRect& mark : marks) mark = Widen(mark, kGOMarkTolerance);
  return marks;
}

GOVSelectColorBars::GOVSelectColorBars(const GOColorBarSupport::PatchSizes& sizes, double border)
    : GOVClass({.id = 4705, .name = kColorBarsName, .certify = kMarkSelectorFlags}), sizes_(sizes), border_(border) {
  Ready();
}

void GOVSelectColorBars::Fields(GOVFields& f) {
  f("MinPatchSize", 1, sizes_.smallest);
  f("MaxPatchSize", 2, sizes_.largest);
  f("ColorPatchesMaxBorder", 3, border_);
}

// A text must fit as a whole into one widened bar; unlike a path, it is not tried in parts.
bool GOVSelectColorBars::SelectText(GOText& text) { return IsInMark(text.GetBoundingBox(kGODisplaySpace)); }

std::vector<GRect> GOVSelectColorBars::FindMarks(GOPage& page) {
  GTable<GOCollectedPath> paths;
  GOVCollectPaths collector(paths);
  page.Accept(collector);
  const GRect trim = page.GetBox(GOPage::kTrimBox, true, GOPage::kDisplaySpace);
  // True only if the page has a trim box that leaves some of the media box outside it. Where the
  // trim box is as large as the media box there is no margin for bars, so those found inside it
  // are kept.
  const bool isTrimmed = GOVHasShownBox(page, GOPage::kTrimBox) &&
                         !GOVBoxTests::IsAround(trim, page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace));
  // Scribus draws a black line around each patch.
  std::vector<GRect> bars = GOColorBarSupport::FindPatchGroups(paths, sizes_, isTrimmed);
  // Squares within the trim box are artwork, such as a crossword, unless bars have no other place.
  if (isTrimmed)
    std::erase_if(bars, [&](const GRect& bar) { return GOVBoxTests::Meet(GOVBoxTests::WithoutEdge(bar), trim); });
  // Widened only after the test against the trim box. With the default border of 2.2, a bar 1 unit
  // outside that box would otherwise reach 1.2 into it and be dropped.
  for (GRect& bar : bars) bar = Widen(bar, border_);
  return bars;
}

const GOVRegistration<GOVSelectCropMarks> kRegisterSelectCropMarks;
const GOVRegistration<GOVSelectRegistrationMarks> kRegisterSelectRegistrationMarks;
const GOVRegistration<GOVSelectColorBars> kRegisterSelectColorBars;
