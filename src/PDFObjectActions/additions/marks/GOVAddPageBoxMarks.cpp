/*
 * Draws cutting lines at the corners of page boxes and registration targets beyond the sides of
 * the trim box, each by a visitor that adds its marks as a page begins. Small helpers turn boxes
 * and centres into segments in display space, and a painter kept for the run makes paths of them.
 * The painter has to be begun for each page before the first shape, and the order of its calls
 * decides which shape covers which.
 */
#include "PDFObjectActions/additions/marks/GOVAddPageBoxMarks.h"

#include <cmath>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/marks/GOOutsideMarks.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/page/GOPage.h"

namespace {

const GText kBoxMarksName{473420, "Add page box marks"};
const GText kNoBoxMarks{473421, "Line %1: Trim or Bleed marks should be added"};
const GText kAddedBoxMarks{4310570, "Added %Style% %Marks%"};
const GText kTrimMarksWord{4310571, "Trim marks"};
const GText kBleedMarksWord{4310572, "Bleed marks"};
const GText kBothMarksWord{4310573, "Trim and Bleed marks"};
const GText kBoxMarkStyles[] = {{4310574, "InDesign"}, {4310575, "QuarkXPress"}};

const GText kRegistrationName{473435, "Add registration marks"};
const GText kAddedRegistration{4310600, "Added %Style% registration marks"};
const GText kRegistrationStyles[] = {{4310601, "InDesign"}, {4310602, "QuarkXPress"}};

// The offset is the gap between the box and the near end of a line. The far ends lie 21 points
// from their own box in both cases: 6 + 15 for trim, 3 + 18 for bleed. Only the InDesign style
// uses these four.
constexpr double kTrimOffset = 6, kTrimLength = 15;
constexpr double kBleedOffset = 3, kBleedLength = 18;
constexpr double kQuarkXPressLength = 14;
constexpr double kPaperAroundTarget = 1;  // in a colour bar

// Each line starts with its own move, so that lines in one path stay apart.
void AddLine(GPathData& path, double x0, double y0, double x1, double y1) {
  path.MoveTo({x0, y0});
  path.LineTo({x1, y1});
}

// Two lines at each corner of the box, along its sides. They run from the inner to the outer frame.
GPathData DrawCorners(const GRect& box, const GRect& inner, const GRect& outer) {
  GPathData path;
  // Each level gives one line to the left and one to the right; the loop below does the same for
  // up and down, which makes eight lines. With a box edge at 100 and the trim distances, the left
  // lines run from 94 to 79.
  for (const double y : {box.y1, box.y0}) {
    AddLine(path, inner.x0, y, outer.x0, y);
    AddLine(path, inner.x1, y, outer.x1, y);
  }
  for (const double x : {box.x0, box.x1}) {
    AddLine(path, x, inner.y1, x, outer.y1);
    AddLine(path, x, inner.y0, x, outer.y0);
  }
  return path;
}

GPathData DrawCircle(const GPoint& centre, double diameter) {
  // One curve for each quarter, counter-clockwise from the right. The control points lie on the
  // tangents at the distance k from the ends of the curve, about 2.74 for a diameter of 10.
  const double r = diameter / 2, k = r * 0.5485837703548636, x = centre.x, y = centre.y;
  GPathData path;
  path.MoveTo({x + r, y});
  path.CurveTo({x + r, y + k}, {x + k, y + r}, {x, y + r});
  path.CurveTo({x - k, y + r}, {x - r, y + k}, {x - r, y});
  path.CurveTo({x - r, y - k}, {x - k, y - r}, {x, y - r});
  path.CurveTo({x + k, y - r}, {x + r, y - k}, {x + r, y});
  path.ClosePath();
  return path;
}

GPathData DrawCross(const GPoint& centre, double width, double height) {
  GPathData path;
  AddLine(path, centre.x - width / 2, centre.y, centre.x + width / 2, centre.y);
  AddLine(path, centre.x, centre.y - height / 2, centre.x, centre.y + height / 2);
  return path;
}

GPathData DrawDiagonalCross(const GPoint& centre, double length) {
  // Half of the length is projected on each axis, so the lines are as long as asked although they
  // are slanted: a length of 6.2 gives 2.19 each way.
  const double e = length / 2 * std::sqrt(0.5);
  GPathData path;
  AddLine(path, centre.x - e, centre.y - e, centre.x + e, centre.y + e);
  AddLine(path, centre.x - e, centre.y + e, centre.x + e, centre.y - e);
  return path;
}

void DrawInDesignTarget(GOPrinterMarkPainter& painter, const GRect& place) {
  constexpr double kRing = 10, kDisc = 6;
  const GPoint centre{(place.x0 + place.x1) / 2, (place.y0 + place.y1) / 2};
  const GPathData ring = DrawCircle(centre, kRing), cross = DrawCross(centre, place.GetWidth(), place.GetHeight());
  // Order matters here. The rims of ring and cross come before either mark, or the rim of one
  // would cut the other. The rim of the disc comes before the inked cross, which thus runs up to
  // the disc without a gap. The disc then hides the middle of the cross, and a thin cross without
  // ink is laid over it.
  painter.DrawUnderlay(ring, kGOInDesignMarks);
  painter.DrawUnderlay(cross, kGOInDesignMarks);
  painter.DrawMark(ring, kGOInDesignMarks);
  painter.DrawUnderlay(DrawCircle(centre, kDisc), kGOInDesignMarks);
  painter.DrawMark(cross, kGOInDesignMarks);
  painter.Fill(DrawCircle(centre, kDisc), true);
  painter.DrawInverse(DrawCross(centre, kDisc, kDisc), kGOInDesignMarks);
}

void DrawQuarkXPressTarget(GOPrinterMarkPainter& painter, const GRect& place) {
  constexpr double kRing = 10, kDisc = 6.2, kEdge = 0.2;
  const GPoint centre{(place.x0 + place.x1) / 2, (place.y0 + place.y1) / 2};
  const GPathData ring = DrawCircle(centre, kRing), cross = DrawCross(centre, place.GetWidth(), place.GetHeight());
  painter.DrawUnderlay(cross, kGOQuarkXPressMarks);
  painter.DrawUnderlay(ring, kGOQuarkXPressMarks);
  // The disc without ink is 6.4 across and the inked one 6.0, which leaves a ring 0.2 wide between
  // them. The inked cross is drawn between the two, so its arms pass through that ring and end at
  // the inner disc.
  painter.Fill(DrawCircle(centre, kDisc + kEdge), false);
  painter.DrawMark(cross, kGOQuarkXPressMarks);
  painter.DrawMark(ring, kGOQuarkXPressMarks);
  painter.Fill(DrawCircle(centre, kDisc - kEdge), true);
  painter.DrawInverse(DrawDiagonalCross(centre, kDisc), kGOQuarkXPressMarks);
}

}  // namespace

GOVAddPageBoxMarks::GOVAddPageBoxMarks(bool trimMarks, bool bleedMarks, GOPrinterMarkStyle style)
    : GOVClass({.id = 4703, .name = kBoxMarksName, .finding = kAddedBoxMarks, .certify = GOVCertify::kPageContent}),
      trimMarks_(trimMarks),
      bleedMarks_(bleedMarks),
      style_(style) {
  Ready();
}

void GOVAddPageBoxMarks::Fields(GOVFields& f) {
  f("AddTrimMarks", 0, trimMarks_);
  f("AddBleedMarks", 1, bleedMarks_);
  f.Choice("MarkStyle", 2, style_, kGOInDesignMarks, kGOQuarkXPressMarks);
}

bool GOVAddPageBoxMarks::CheckSettings(GString& message) const {
  if (!trimMarks_ && !bleedMarks_) message = kNoBoxMarks.ToString();
  return trimMarks_ || bleedMarks_;
}

// Objects from earlier additions lose their flag first, so that a later step that selects what was
// added last meets only these marks.
void GOVAddPageBoxMarks::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

void GOVAddPageBoxMarks::CreateMessages() {
  // The last choice would also take the case of neither mark, which CheckSettings rejects.
  Constant("Marks", trimMarks_ && bleedMarks_ ? kBothMarksWord : trimMarks_ ? kTrimMarksWord : kBleedMarksWord);
  // The style is the index into this table, so the table has to keep the order of the enum.
  Constant("Style", kBoxMarkStyles[style_]);
}

GOVEdit::Result GOVAddPageBoxMarks::AddAtBeginPage(GOPage& page, Added& added) {
  const auto draw = [&](GOPage::PageBoxType type, double offset, double length) {
    if (!GOVHasShownBox(page, type)) return;
    // Begun only when a box is really there, so a page without one is left alone. An empty list
    // can stand for "not yet begun" because each drawing adds two paths; the second box then goes
    // on with the same painter.
    if (added.IsEmpty()) painter_->Begin(page, added);
    const GRect box = page.GetBox(type, false, GOPage::kDisplaySpace);
    GRect inner = GOVBoxTests::Grow(box, offset), outer = GOVBoxTests::Grow(box, offset + length);
    // The outer ends come from one frame for both boxes here, so trim and bleed lines end at the
    // same distance. If the frame is 23 points outside a trim edge at 100, the left lines run from
    // 91 to 77, whatever offset and length were passed.
    if (style_ == kGOQuarkXPressMarks) {
      outer = GOPrinterMarkPainter::GetQuarkXPressFrame(page);
      inner = GOVBoxTests::Grow(outer, -kQuarkXPressLength);
    }
    painter_->DrawBoth(DrawCorners(box, inner, outer), style_);
  };
  if (trimMarks_) draw(GOPage::kTrimBox, kTrimOffset, kTrimLength);
  if (bleedMarks_) draw(GOPage::kBleedBox, kBleedOffset, kBleedLength);
  return Changed(!added.IsEmpty());
}

GOVAddRegistrationMarks::GOVAddRegistrationMarks(GOPrinterMarkStyle style)
    : GOVClass(
          {.id = 4711, .name = kRegistrationName, .finding = kAddedRegistration, .certify = GOVCertify::kPageContent}),
      style_(style) {
  Ready();
}

void GOVAddRegistrationMarks::Fields(GOVFields& f) {
  f.Choice("MarkStyle", 0, style_, kGOInDesignMarks, kGOQuarkXPressMarks);
}

void GOVAddRegistrationMarks::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).ClearLastAdded().AddClone(*this);
}

void GOVAddRegistrationMarks::CreateMessages() { Constant("Style", kRegistrationStyles[style_]); }

GOVEdit::Result GOVAddRegistrationMarks::AddAtBeginPage(GOPage& page, Added& added) {
  if (!GOVHasShownBox(page, GOPage::kTrimBox)) return kUnchanged;
  // Made before the painter adds anything, so that the targets to come are not yet on the page.
  const GOOutsideMarks others(page);
  painter_->Begin(page, added);
  for (const GRect& place : GOPrinterMarkPainter::GetTargets(page, style_)) {
    // A target that would meet another mark, such as a colour bar, gets a ground without ink
    // first. It is 1 point larger on each side, 14 by 14 for an InDesign target of 12, and must
    // lie beneath the target.
    if (others.Meet(place)) {
      GPathData paper;
      paper.AppendRectFromBox(GOVBoxTests::Grow(place, kPaperAroundTarget));
      painter_->Fill(paper, false);
    }
    (style_ == kGOInDesignMarks ? DrawInDesignTarget : DrawQuarkXPressTarget)(*painter_, place);
  }
  return Changed();
}

const GOVRegistration<GOVAddPageBoxMarks> kRegisterAddPageBoxMarks;
const GOVRegistration<GOVAddRegistrationMarks> kRegisterAddRegistrationMarks;
