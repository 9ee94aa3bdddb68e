/*
 * Sets, resizes or removes one page box, or brings pages to the largest or smallest size in the
 * document. Where pages are compared, VisitDocument has to run first, as it fills the survey that
 * ChangeBeginPage and Resize read. ChangeBeginPage lets ComputeBox and ApplyRule work out the new
 * box, ends early if nothing is to be done or the box is refused, and then writes. If content goes
 * along, ShrinkWithBoxes or PlaceContent scales or moves it; MoveBleed, KeepWhole and KeepShown
 * bring the remaining boxes into line with the result.
 */
#include "PDFObjectActions/fixes/pages/GOVChangePageBox.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/geometry/GCrumbs.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "BasicFrameworkCoreLayer/text/GRectText.h"
#include "PDFObjectActions/selectors/pages/GOVSelectByPageBox.h"
#include "PDFObjectActions/selectors/pages/GOVSelectByPageSize.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPrintedAnnotations.h"
#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVPageFrame.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace BoxFix {

constexpr std::int32_t kChangeMediaBoxID = 1044, kToLargestID = 3115, kToSmallestID = 3116, kRemoveCropBoxID = 3129;
const GOVBoxTexts::Five kBoxNames = {
    {410123, "media"}, {410124, "crop"}, {410125, "art"}, {410126, "trim"}, {410127, "bleed"}};
const GText kChangeName{410120, "Change %1 box"};
const GText kRemoveName{410129, "Remove %1 box"};
const GText kLargestName{492200, "Set page size to the largest in document"};
const GText kLargestDescription{492201, "Set page size to the largest in document"};
const GText kSmallestName{492210, "Set page size to the smallest in document"};
const GText kSmallestDescription{492211, "Set page size to the smallest in document"};
const GText kRectDescription{410122, "Resize %1 box"};
const GText kResizeDescription{410631, "Resize %1 box by (%2, %3, %4, %5)"};
const GText kOtherBoxDescription{410121, "Change %1 box to %2 box size"};
const GText kSelectionDescription{410670, "Resize %1 box to selection"};
const GText kChangedTo{4308200, "Changed %BoxType% to %RequiredDimensions%"};
const GText kChangedToSelection{4309570, "Changed %BoxType% to the bounding box of the selection"};
const GText kResizedBy{4310015, "Resized %BoxType% by %RequiredDimensions%"};
const GText kResizedTo{4310016, "Resized %BoxType% to %RequiredDimensions%"};
const GText kRemoved{4308426, "Removed %BoxType%"};
const GOVBoxTexts::Five kReadouts = {{301046, "Changed page size to (%1, %2) pt"},
                                     {308203, "Changed crop box to (%1, %2) pt"},
                                     {308200, "Changed art box to (%1, %2) pt"},
                                     {308201, "Changed trim box to (%1, %2) pt"},
                                     {308202, "Changed bleed box to (%1, %2) pt"}};
const GText kRemovedReadout{308426, "Removed %1 box"};
const GText kFailedReadout{309305, "Failed to change page size of page(s) %1"};
constexpr std::int32_t kOldCountTag = 8, kOldTextTag = 17, kOldChangedTag = 24, kOldFailedTag = 26,
                       kOldFailedPagesTag = 27;

// The ID is counted on from that of the first box of the job, so the order of the box types is
// part of the stored IDs: the type after the media box gives 1045 for a change. InterpretRecord
// reverses this sum to find the box again.
std::int32_t IDOf(GOVChangePageBox::Job job, GOPage::PageBoxType box) {
  if (job == GOVChangePageBox::kChangeBox) return kChangeMediaBoxID + box - GOPage::kMediaBox;
  if (job == GOVChangePageBox::kRemoveBox) return kRemoveCropBoxID + box - GOPage::kCropBox;
  return job == GOVChangePageBox::kToLargest ? kToLargestID : kToSmallestID;
}

// Each side stays as far from that of the other box as it was.
GRect Follow(const GRect& box, const GRect& from, const GRect& to) {
  // Every edge moves by as much as the same edge of the other box: where that one goes from 100 to
  // 200 on the right, an edge at 109 goes to 209 and still lies 9 beyond it.
  return {box.x0 + to.x0 - from.x0, box.y0 + to.y0 - from.y0, box.x1 + to.x1 - from.x1, box.y1 + to.y1 - from.y1};
}

// How much farther a box reaches around another one at one edge than at another.
double GetUnevenness(const GRect& outer, const GRect& inner) {
  // Margins of 9, 9, 9 and 0 give 9, and equal margins give 0. A margin is negative where the
  // outer box ends short of the inner one.
  const auto [least, most] =
      std::minmax({inner.x0 - outer.x0, inner.y0 - outer.y0, outer.x1 - inner.x1, outer.y1 - inner.y1});
  return most - least;
}

// Such as a wide table, a slide or a folded plan among upright pages: it would lose its ends.
bool LiesAcross(const GSize& page, const GSize& room) {
  const bool isWide = page.width > page.height;
  // A square counts as upright. For a page of 842 by 595 and a room of 595 by 842 the orientations
  // differ, and 247 of the width would be lost.
  if (isWide == (room.width > room.height)) return false;
  const double lost = isWide ? page.width - room.width : page.height - room.height;
  return lost > GOCropMarksSupport::kMostBleed;
}

}  // namespace BoxFix
}  // namespace

GOVChangePageBox::GOVChangePageBox(Job job, GOPage::PageBoxType box, Transform transform, double precision,
                                   bool addMissingBox, bool ignoreUserUnit, bool keepConsistent)
    : GOVClass({.id = BoxFix::IDOf(job, box),
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage}),
      job_(job),
      box_(box),
      transform_(job == kRemoveBox ? GOVChangeTransformPage::kNothing : transform),
      precision_(precision),
      addMissingBox_(addMissingBox),
      ignoreUserUnit_(ignoreUserUnit),
      keepConsistent_(keepConsistent) {
  Ready();
}

GOVChangePageBox::GOVChangePageBox(GOPage::PageBoxType box, const GRect& rect, Transform transform, bool mirrorMargins,
                                   double precision, bool addMissingBox, bool keepConsistent, bool ignoreUserUnit)
    : GOVChangePageBox(kChangeBox, box, transform, precision, addMissingBox, ignoreUserUnit, keepConsistent) {
  rect_ = rect;
  mirrorMargins_ = mirrorMargins;
  // The constructor called above has run Ready before the rectangle and the mirroring were known,
  // so it has to run once more with them.
  Ready();
}

void GOVChangePageBox::Fields(GOVFields& f) {
  // Reading starts from these values and not from those the constructor chose; this must come
  // before the fields below, which may replace them.
  if (f.IsReading()) transform_ = GOVChangeTransformPage::kNothing, ignoreUserUnit_ = keepConsistent_ = true;
  f("Type", 1, rule_);
  f("PageBoxType", 2, box_);
  f("PageBoxToType", 3, otherBox_);
  f(5, rect_);
  f("LeftNewPageBoxRect", rect_.x0);
  f("RightNewPageBoxRect", rect_.x1);
  f("BottomNewPageBoxRect", rect_.y0);
  f("TopNewPageBoxRect", rect_.y1);
  f("TransformType", 7, transform_);
  f.Since(2, true);
  f("MirrorMargins", 8, mirrorMargins_, 2, false);
  f("JustClipTheBox", 9, justClip_, 2, false);
  f("LeftAround", 10, around_.left, 2, 0.0);
  f("RightAround", 11, around_.right, 2, 0.0);
  f("TopAround", 12, around_.top, 2, 0.0);
  f("BottomAround", 13, around_.bottom, 2, 0.0);
  f("Precision", 14, precision_, 2, kUsualPrecision);
  f("AddMissingBox", 15, addMissingBox_, 2, true);
  f("IgnoreUserUnit", 16, ignoreUserUnit_, 2, true);
  f(17, keepConsistent_, 2, true);
  f.Since(3, !ignoreUserUnit_);
  f.Since(4, rule_ == kToSelection);
  f("OnlyIfPagesDiffer", 18, onlyIfPagesDiffer_, f.IsWriting() ? 2 : 5, false);
  ResizeFields(f);
}

void GOVChangePageBox::ResizeFields(GOVFields& f) {
  f("LeftResize", resize_.left);
  f("RightResize", resize_.right);
  f("TopResize", resize_.top);
  f("BottomResize", resize_.bottom);
  // Four separate amounts are used only where opposite sides differ. Otherwise one point is
  // enough: 3 for left and right and 5 for top and bottom become (3, 5), and reading spreads it
  // over the four sides again.
  if (f.Since(6, IsByRule(kResize) && (resize_.left != resize_.right || resize_.top != resize_.bottom))) {
    f(19, resize_.left);
    f(20, resize_.top);
    f(21, resize_.right);
    f(22, resize_.bottom);
    return;
  }
  GPoint both = f.IsReading() ? GPoint() : GPoint{resize_.left, resize_.top};
  f(6, both);
  if (f.IsReading()) resize_ = {both.x, both.x, both.y, both.y};
}

void GOVChangePageBox::FieldsChanged() {
  rect_.Normalize();
  // Setting a box needs nothing of what is on the page; moving content or measuring a selection
  // does. This replaces the kinds given in the constructor, so a new rule that looks at content
  // has to be added here.
  const bool needsContents = IsByRule(kToSelection) || transform_ != GOVChangeTransformPage::kNothing;
  SetKinds(needsContents ? GOVKinds::kPage : GOVKinds::kDocument);
  SetNeededFacts(ComparesPages() ? GOVFacts::kAll : 0);
  SetFinding(job_ == kRemoveBox       ? BoxFix::kRemoved
             : IsByRule(kToSelection) ? BoxFix::kChangedToSelection
             : IsByRule(kResize)      ? BoxFix::kResizedBy
             : IsByRule(kToOtherBox)  ? BoxFix::kResizedTo
                                      : BoxFix::kChangedTo);
}

GString GOVChangePageBox::GetName() const {
  if (job_ == kToLargest || job_ == kToSmallest)
    return (job_ == kToLargest ? BoxFix::kLargestName : BoxFix::kSmallestName).ToString();
  return (job_ == kRemoveBox ? BoxFix::kRemoveName : BoxFix::kChangeName)
      .Format(GOVBoxTexts::Pick(BoxFix::kBoxNames, box_));
}

GString GOVChangePageBox::GetDescription() const {
  if (job_ == kRemoveBox) return GetName();
  if (job_ != kChangeBox)
    return (job_ == kToLargest ? BoxFix::kLargestDescription : BoxFix::kSmallestDescription).ToString();
  const GText box = GOVBoxTexts::Pick(BoxFix::kBoxNames, box_);
  const auto length = [](double points) { return GString::FromLength(points, 2); };
  switch (rule_) {
    case kToRect:
      return BoxFix::kRectDescription.Format(box);
    case kResize:
      return BoxFix::kResizeDescription.Format(box, length(resize_.left), length(resize_.top), length(resize_.right),
                                               length(resize_.bottom));
    case kToOtherBox:
      return BoxFix::kOtherBoxDescription.Format(box, GOVBoxTexts::Pick(BoxFix::kBoxNames, otherBox_));
    case kToSelection:
      return BoxFix::kSelectionDescription.Format(box);
  }
  // Reached for a rule that is none of the four, which then has no description.
  return {};
}

void GOVChangePageBox::ExpandInto(GOVisitorList& list) const {
  // With a selection, a clone is put into a scope of the pages that have selected objects, so
  // other pages are not visited for it.
  if (rule_ != kToSelection) return GOVDefaultChange::ExpandInto(list);
  GOVScopes(list).WithPagesOfSelection().AddClone(*this).Pop();
}

void GOVChangePageBox::CreateMessages() {
  Constant("BoxType", GOVBoxTexts::Word(box_));
  FailureMessage(GOVBoxTexts::kFailed).Constant("BoxType", GOVBoxTexts::Word(box_));
}

void GOVChangePageBox::VisitDocument(GODocument& document) {
  // Done before the early return, so that no size of a document visited earlier is left for
  // ChangeBeginPage.
  survey_.Reset();
  if (!ComparesPages()) return;
  GSize& known = survey_->size;
  GSize first;
  bool differ = false;
  for (std::int32_t i = 0, count = document.GetPageCount(); i < count; ++i) {
    const GSharedObject<GOPage> page = document.GetPage(i);
    // Sizes are compared upright: pages of 842 by 595 and of 595 by 842 both count as 595 by 842.
    // Resize turns the result back for a landscape page.
    const GSize size = GOVBoxTests::GetPortraitSize(GOVGetShownBox(*page, box_, true, GetBoxMode()));
    if (i == 0) known = first = size;
    // Width and height are taken separately, so the result may be the size of no page at all: 600
    // by 800 and 500 by 900 give 600 by 900.
    if (job_ == kToLargest) known = {std::max(known.width, size.width), std::max(known.height, size.height)};
    if (job_ == kToSmallest) known = {std::min(known.width, size.width), std::min(known.height, size.height)};
    const bool isSame = onlySize_ ? GOVSelectByPageSize::AreSame(size, first)
                                  : GRect::IsEqual({0, 0, size.width, size.height}, {0, 0, known.width, known.height});
    differ = differ || !isSame || !GOVBoxTests::HasArea(page->GetBox(box_, true));
  }
  survey_->allSame = onlyIfPagesDiffer_ && !differ;
}

GRect GOVChangePageBox::Resize(const GRect& current) const {
  GSize size = job_ == kChangeBox ? GOVBoxTests::GetSize(rect_) : survey_->size;
  // The surveyed size is upright, so a landscape box swaps it: 612 by 792 becomes 792 by 612.
  if (ComparesPages() && GRectIsPortrait(current) != (size.height >= size.width)) std::swap(size.width, size.height);
  const std::uint32_t place = onlySize_ ? GOVChangeTransformPage::GetAnchor(transform_) : GPositionSupport::kCentre;
  const GRect box{0, 0, size.width, size.height};
  const GPoint from = GRectAnchorPoint(box, place, 0), to = GRectAnchorPoint(current, place, 0);
  // The anchor of a box of the new size at the origin is laid onto the same anchor of the current
  // box. By the centre, a width of 500 on a box from 0 to 600 gives 50 to 550.
  return {to.x - from.x, to.y - from.y, to.x - from.x + size.width, to.y - from.y + size.height};
}

void GOVChangePageBox::MoveBleed(GOPage& page, const GRect& from, const GRect& to) const {
  // Among the boxes that can be changed, the trim box is the one a bleed is measured from, so a
  // change of another one leaves the bleed box alone.
  if (box_ != GOPage::kTrimBox || !GOVHasShownBox(page, GOPage::kBleedBox)) return;
  const GRect bleed = page.GetBox(GOPage::kBleedBox);
  if (!GOVBoxTests::IsAround(bleed, from)) return;  // it was no bleed of that box
  page.SetBox(GOPage::kBleedBox, BoxFix::Follow(bleed, from, to), keepConsistent_);
}

// A crop box that had all of the box in it still has. Where that was the whole page it follows, unless this would hide
// more than a bleed: else a Letter page that became A4 would be shown as something between.
void GOVChangePageBox::KeepShown(GOPage& page, const GOVPageFrame& frame, GRect crop, const GRect& from,
                                 const GRect& to) const {
  using namespace GOVBoxTests;
  if (box_ == GOPage::kCropBox || !IsAround(crop, from)) return;
  // What goes with its content hides nothing of it.
  const bool goesAlong = !onlySize_ && transform_ != GOVChangeTransformPage::kNothing;
  // Content that moves with the box keeps what was shown in view, so the old crop box may then be
  // given up however far it reached.
  const bool keepsMost = goesAlong || IsInside(crop, Grow(to, frame.mostBleed));
  const bool follows = box_ == GOPage::kMediaBox || (IsAround(from, crop) && keepsMost);
  const bool isNamed = page.HasBox(GOPage::kCropBox);
  // Nothing is done while the new box still lies within the crop box. An unnamed crop box falls
  // back to the media box, so one is written only where it follows and the sheet would show more
  // than the new box. One that does not follow is extended to hold both.
  if (!IsInside(to, crop) && (isNamed || (follows && !IsAround(to, page.GetBox(GOPage::kMediaBox)))))
    page.SetBox(GOPage::kCropBox, follows ? to : crop.AddRect(to), keepConsistent_);
  // One that named the whole sheet, or ended with the bleed, goes on to show that.
  const bool isSheet = IsSameBox(frame.crop, frame.sheet);
  const GRect bleed = page.GetBox(GOPage::kBleedBox);
  // The frame was made before any box was set, so it tells what the crop box once matched, while
  // the page answers with the boxes as they are now.
  if (isNamed && goesAlong && (isSheet || (frame.bleed && IsSameBox(frame.crop, *frame.bleed))) &&
      !EndsWithin(bleed, page.GetBox(GOPage::kCropBox)))
    page.SetBox(GOPage::kCropBox, isSheet ? page.GetBox(GOPage::kMediaBox) : bleed, false);
}

// Else the page would be trimmed beside its edges. Answers what became of the box.
GRect GOVChangePageBox::ShrinkWithBoxes(GOPage& page, const GRect& from, const GRect& to) const {
  // The smaller ratio lets both sides fit: 600 by 800 into 300 by 600 gives 0.5, not 0.75, and
  // ends as 300 by 400 around the same centre.
  const double factor = std::min(to.GetWidth() / from.GetWidth(), to.GetHeight() / from.GetHeight());
  // Written as a negation so that a ratio that is not a number, as from an empty box, also ends
  // here. Nothing is enlarged; a page that fits already keeps its content and boxes.
  if (!(factor > 0 && factor < 1)) return from;
  const GMatrix matrix = GMatrix::TransformAboutPoint(GMatrix::Scaling(factor, factor),
                                                      GRectAnchorPoint(from, GPositionSupport::kCentre, 0));
  GOVTransformPage::MoveAll(page, matrix);
  const GRect shrunk = GRect(from).Transform(matrix);
  // The fitted page may be smaller than the new box on one side, so boxes that framed all of it
  // are drawn out to the new edges.
  KeepWhole(page, shrunk, to);
  return shrunk;
}

// What framed the whole page, which was fitted into a new one, frames that.
void GOVChangePageBox::KeepWhole(GOPage& page, const GRect& fitted, const GRect& to) const {
  for (const auto type : {GOPage::kArtBox, GOPage::kTrimBox, GOPage::kBleedBox, GOPage::kCropBox}) {
    // The list runs from the inner boxes outwards and stops at the box being changed: for the trim
    // box only the art box is looked at, for the media box all four are.
    if (type == box_) break;
    const GRect box = page.GetBox(type);
    if (page.HasBox(type) && GOVBoxTests::IsAround(box, fitted))
      page.SetBox(type, BoxFix::Follow(box, fitted, to), false);
  }
}

GMatrix GOVChangePageBox::PlaceContent(GOPage& page, const GRect& from, const GOVPageFrame* marked) const {
  // The corner is that of the page as the box is given: as stored, or as displayed.
  const GRect reference = ignoreUserUnit_ ? from : GRect(from).Transform(page.GetDefaultMatrix());
  // Both callers set the new box before they come here, since the matrix is worked out from the
  // page as it stands, with the old box as the reference.
  const GOVChangeTransformPage transform(transform_, GPositionSupport::kCentre, reference, box_, !ignoreUserUnit_);
  const GMatrix matrix = transform.GetMatrix(page),
                move = ignoreUserUnit_ ? matrix : GOVTransformPage::FromDisplay(page, matrix);
  // The marks have to be dealt with before the content is transformed, and only where it is
  // scaled; a mere shift does not call for it.
  if (marked && !GDoubleEqual(matrix.a, 1)) marked->KeepMarks(page, move);
  // If nothing was transformed the identity is returned, so that the caller does not move boxes
  // away from content that stayed.
  return transform.Transform(page) ? move : GMatrix();
}

void GOVChangePageBox::SetWithContent(GOPage& page, const GOVPageFrame& frame, const GRect& from, const GRect& to,
                                      bool makesBleed) const {
  if (makesBleed && !page.HasBox(GOPage::kTrimBox) && !page.HasBox(GOPage::kArtBox))  // either tells its size
    page.SetBox(GOPage::kTrimBox, frame.crop, false);
  // Taken before the box is set, as setting it may already adjust the boxes that are to be moved
  // along.
  const GOVTransformPage::InnerBoxes inner(page, box_, GOVTransformPage::InnerBoxes::kAll);
  // A sheet that is too small for the box would cut what goes with it.
  const bool adjustsOthers = keepConsistent_ || box_ != GOPage::kMediaBox;
  page.SetBox(box_, to, adjustsOthers);
  const GMatrix matrix = PlaceContent(page, from, makesBleed ? &frame : nullptr);
  const bool isMoved = !GMatrix::IsClose(matrix, {}), isScaled = !GDoubleEqual(matrix.a, 1);
  // Boxes inside go where the content goes, except when it was enlarged to make a bleed: the trim
  // size must then stay, or there would be no bleed around it.
  if (isMoved && !(isScaled && makesBleed)) inner.Move(page, matrix);
  if (isScaled) KeepWhole(page, GRect(from).Transform(matrix), to);
  // A bleed of the new box was set for that before, unless it lies as evenly around the old one.
  const GRect bleed = page.GetBox(GOPage::kBleedBox);
  // Positive if the bleed lies more evenly around the new box. A bleed from -10 to 120 both ways
  // has margins of 10 around a box from 0 to 110, but of 10 and 20 around one from 0 to 100, which
  // makes 0 against 10.
  const double closer = BoxFix::GetUnevenness(bleed, from) - BoxFix::GetUnevenness(bleed, to);
  const bool isSet =
      frame.IsBleedOf(bleed, to) && (!frame.IsBleedOf(bleed, from) || closer > GOVBoxTests::kBoxRounding);
  if (onlySize_ || (isMoved && !isSet)) MoveBleed(page, from, to);
  // Other boxes were moved since the box was first set, so it is set once more to make them
  // consistent with it.
  if (adjustsOthers) page.SetBox(box_, to, true);
}

GRect GOVChangePageBox::ApplyRule(GOPage& page, const GRect& current) const {
  // The largest and smallest jobs, and a change of size alone, keep the place of the current box,
  // so the rules below do not apply to them.
  if (job_ != kChangeBox || onlySize_) return Resize(current);
  if (rule_ == kToRect) return rect_;
  if (rule_ == kResize) return resize_.Around(current);
  // The sheet grows to both boxes, where these are to be consistent.
  const bool isCut = !keepConsistent_ || box_ == GOPage::kMediaBox;
  if (rule_ == kToOtherBox) return GOVGetShownBox(page, otherBox_, isCut, GetBoxMode());
  if (rule_ != kToSelection) return current;
  const GProgressScope progress(0);
  // The extent of the objects comes first, then that of the annotations that print, and the sum is
  // cut to the sheet. All of this happens in user space.
  GOVGetClippedBoundingBox bounds(true, GOVGetClippedBoundingBox::kMediaBox);
  page.Accept(bounds);
  GRect box = bounds.GetBox();
  const GRect sheet = page.GetBox(GOPage::kMediaBox, true, GOPage::kUserSpace);
  GOVAddPrintedAnnotations(page, sheet, true, box);
  box = GOVBounds::Cut(box, sheet);
  // An empty box is returned as it is, because ComputeBox tests for it and then keeps the current
  // box.
  return ignoreUserUnit_ || box.IsEmpty() ? box : box.Transform(page.GetDefaultMatrix());
}

GRect GOVChangePageBox::ComputeBox(GOPage& page, const GRect& current) const {
  GRect box = ApplyRule(page, current);
  if (IsByRule(kToSelection) && box.IsEmpty()) return current;  // nothing of it shows: no margins around it, either
  // Pages with an even number are mirrored. The media box is left out, as it is itself the measure
  // for the mirroring.
  const bool mirrors = mirrorMargins_ && box_ != GOPage::kMediaBox && GOVSelectPages::GetPageNumber(page) % 2 == 0;
  Sides around = around_;
  if (mirrors && IsByRule(kToSelection)) {
    std::swap(around.left, around.right);  // the objects stay where they are
  } else if (mirrors) {
    const GRect media = page.GetBox(GOPage::kMediaBox, false, GetBoxMode());
    // Mirrored about the middle of the sheet: on one from 0 to 600, a box from 50 to 500 comes to
    // lie from 100 to 550, so its margins of 50 and 100 change sides.
    box = {media.x0 + media.x1 - box.x1, box.y0, media.x0 + media.x1 - box.x0, box.y1};
  }
  if (otherBox_ < GOPage::kMediaBox) return box;
  if (justClip_) box = box.Intersect(GOVGetShownBox(page, otherBox_, true, GetBoxMode()));
  // Margins are added after the clipping and may thus reach beyond the other box. A box clipped to
  // nothing gets none, so it stays empty and ChangeBeginPage refuses it.
  return rule_ == kToSelection && !box.IsEmpty() ? around.Around(box) : box;
}

// Works out the new box and makes all tests that can refuse it before the first write, so a failed
// page is left as it was. A new test that may fail belongs before the content is required and the
// frame is made.
GOVEdit::Result GOVChangePageBox::ChangeBeginPage(GOPage& page) {
  if (survey_->allSame) return kUnchanged;
  if (job_ == kRemoveBox) {
    // A page cannot do without its media box, and a box it does not name is already gone.
    if (box_ == GOPage::kMediaBox || !page.HasBox(box_)) return kUnchanged;
    page.RemoveBox(box_);
    return Changed();
  }
  // The old box is in user space and is later set against the stored one; the current box is in
  // the same mode as the computed one. Comparing across the two would go wrong on pages that are
  // turned or have a user unit.
  const GRect old = GOVGetShownBox(page, box_, true), current = page.GetBox(box_, true, GetBoxMode());
  const GRect box = GWithoutCrumbs(ComputeBox(page, GOVGetShownBox(page, box_, true, GetBoxMode())));
  const GOVComparator equal = GOVSelectByPageBox::Within(GComparatorBase::Equal, precision_);
  // A turned page is shown from the corner of its sheet on, wherever that lies: as shown, a sheet has a size only.
  const bool isSheetAsShown = box_ == GOPage::kMediaBox && IsByRule(kToRect) && !ignoreUserUnit_ &&
                              !GMatrix::IsClose(page.GetRotationMatrix(), {});
  // Place and size are compared only where the rule fixes both. Otherwise equal sizes are enough,
  // and a box that lies elsewhere is not moved.
  const bool isSame = job_ == kChangeBox && !onlySize_ && !isSheetAsShown
                          ? GOVBoxTests::AreEqual(current, box, equal)
                          : GOVBoxTests::AreEqual(GOVBoxTests::GetSize(current), GOVBoxTests::GetSize(box), equal);
  // A box the page does not name may match through its fallback; it is still written if missing
  // boxes are to be added.
  if (isSame && (!addMissingBox_ || page.HasBox(box_))) return kUnchanged;
  // A box that is larger than the sheet was compared as far as it lies on it. With its content, it makes that grow.
  if (!keepConsistent_ && transform_ == GOVChangeTransformPage::kNothing && page.HasBox(box_) &&
      GOVBoxTests::AreEqual(page.GetBox(box_, false, GetBoxMode()), box, equal))
    return kUnchanged;
  // It would lose an end.
  if (onlySize_ && transform_ != GOVChangeTransformPage::kShrinkToFit &&
      BoxFix::LiesAcross(GOVBoxTests::GetSize(current), GOVBoxTests::GetSize(box))) {
    Failure(GOVBoxTexts::kFailed);
    return kUnchanged;
  }

  const GRect stored = ignoreUserUnit_ ? box : GRect(box).Transform(page.GetDefaultMatrix().GetInverse());
  const bool movesContent =
      onlySize_ ? transform_ == GOVChangeTransformPage::kShrinkToFit : transform_ != GOVChangeTransformPage::kNothing;
  // Beside an empty or unbounded box, one that leaves the coordinate limit on its way back to user
  // space is refused. Lying beside the sheet counts only where the content stays, since there
  // would be nothing to show.
  if (!GOVBoxTests::HasArea(box) || box.IsUnbounded() || (!ignoreUserUnit_ && !stored.IsWithinCoordinateLimit()) ||
      (!movesContent && GOVIsBesideSheet(page, stored))) {
    Failure(GOVBoxTexts::kFailed);
    return kUnchanged;
  }
  if (movesContent) page.RequireWholeContent();
  // Has to be made before the first box is set, as the steps below compare the new state with it.
  const GOVPageFrame frame(page);
  // Content that is enlarged to bleed runs over the edges of a page that keeps its size.
  const bool makesBleed = box_ == GOPage::kBleedBox && frame.MakesBleed(stored, old);
  // What lies beyond the trim box of a page that is enlarged to bleed stays there, also where only that box is shown.
  const bool keepsMarks = transform_ == GOVChangeTransformPage::kScaleToFit && makesBleed && frame.trim &&
                          GOVBoxTests::IsInside(stored, frame.sheet);
  if ((movesContent && !keepsMarks) || ((onlySize_ || ComparesPages()) && !GOVBoxTests::IsInside(stored, frame.crop)))
    frame.KeepHidden(page, box_);
  // A sheet that ends just beyond a trim box is that of a program that names no bleed box.
  if ((movesContent || onlySize_) && box_ == GOPage::kTrimBox && frame.trim && !page.HasBox(GOPage::kBleedBox) &&
      frame.MakesBleed(frame.sheet, *frame.trim))
    page.SetBox(GOPage::kBleedBox, frame.sheet, false);
  // The trim box has the size of what is printed, whatever else is shown around it.
  const bool isWhole = box_ != GOPage::kTrimBox || GOVBoxTests::IsAround(old, frame.crop);
  const bool shrinksAll = movesContent && onlySize_ && isWhole;
  // When all was shrunk, the box itself has changed, so the bleed and the crop box are measured
  // from the shrunk one.
  const GRect from = shrinksAll ? ShrinkWithBoxes(page, old, stored) : old;
  const GRect crop = page.GetBox(GOPage::kCropBox);  // a new sheet may cut it
  // A box that gives its size to this one stays what it is.
  const bool takesBoxes = movesContent && !shrinksAll && !IsByRule(kToOtherBox);
  if (takesBoxes) {
    SetWithContent(page, frame, old, stored, makesBleed);
  } else {
    page.SetBox(box_, stored, keepConsistent_);
    if (onlySize_) MoveBleed(page, from, stored);
    // Left out after ShrinkWithBoxes, which has scaled the content already; a second pass would
    // transform it twice.
    if (movesContent && !shrinksAll) PlaceContent(page, old);
  }
  const bool showsAll = takesBoxes && box_ != GOPage::kMediaBox && !makesBleed;
  if (onlySize_ || job_ != kChangeBox || showsAll) KeepShown(page, frame, crop, from, stored);
  LogRequiredDimensions(box);
  return kChanged;
}

void GOVChangePageBox::LogRequiredDimensions(const GRect& box) {
  // The four amounts travel as a rectangle, in the order left, top, right, bottom that the
  // description uses too.
  const GRect amounts{resize_.left, resize_.top, resize_.right, resize_.bottom};
  Finding().Value("RequiredDimensions", IsByRule(kToOtherBox) ? GOVValue(GOVBoxTexts::Word(otherBox_))
                                                              : GOVValue::Length(IsByRule(kResize) ? amounts : box));
}

bool GOVChangePageBox::InterpretRecord(GrReportDataV1& data) {
  const GOVOldEntry entry(data);
  GODBInterpreter& out = *GODBInterpreter::Current();
  const GString text = entry.GetText(BoxFix::kOldTextTag);
  GSize size;
  GSizeFromText(size, text);
  const auto changedTo = [&](std::int32_t box) {
    return GOVBoxTexts::Pick(BoxFix::kReadouts, box)
        .Format(GString::GStringFromDouble(size.width, 1), GString::GStringFromDouble(size.height, 1));
  };
  const std::int32_t count = entry.GetInteger(BoxFix::kOldCountTag, 0);
  if (job_ == kChangeBox || job_ == kRemoveBox) {
    out.PutMessage(GODBKind::kFixed,
                   job_ == kRemoveBox ? BoxFix::kRemovedReadout.Format(text)
                                      : changedTo(GetVisitorID() - BoxFix::kChangeMediaBoxID + GOPage::kMediaBox),
                   count, GODBCountMode::kAddCount);
    return true;
  }
  // Without a number of its own, the total count stands for the changed pages. Zero gives no
  // message, and failed pages are reported separately below, so one record can lead to both.
  if (const std::int32_t changed = entry.GetInteger(BoxFix::kOldChangedTag, count); changed > 0)
    out.PutMessage(GODBKind::kFixed, changedTo(GOPage::kMediaBox), changed, GODBCountMode::kAddCount);
  if (entry.GetInteger(BoxFix::kOldFailedTag, 0) > 0)
    out.LogText(GODBKind::kError, BoxFix::kFailedReadout.Format(entry.GetText(BoxFix::kOldFailedPagesTag)),
                GODBCountMode::kAddCount);
  return true;
}

const GOVRegistration<GOVChangePageBox> kRegisterChangePageBox([](auto add) {
  constexpr GRect kLetter{0, 0, 612, 792};
  // The registered set holds one change for each box, starting from a Letter page of 612 by 792
  // points, and a removal for each but the media box; IDOf derives the ID of each from these
  // arguments.
  for (const GOPage::PageBoxType box : GOVTransformPage::kAllBoxes) {
    add(box, kLetter);
    if (box != GOPage::kMediaBox) add(GOVChangePageBox::kRemoveBox, box);
  }
  add(GOVChangePageBox::kToLargest, GOPage::kMediaBox);
  add(GOVChangePageBox::kToSmallest, GOPage::kMediaBox);
});
