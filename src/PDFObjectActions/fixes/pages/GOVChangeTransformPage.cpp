/*
 * Turns the chosen operation and its settings into a single matrix and applies that to the content
 * of a page. Transform first asks FindCropped whether cropping matters. GetMatrix then computes
 * the matrix from a target, which is a page box less its margins, and a reference, which is a
 * given rectangle or the measured content. With usePageRotation_ this happens in display space,
 * and the finished matrix is converted to user space. The table of variants supplies ids and texts
 * by operation, for the settings as well as for old report records.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeTransformPage.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVSelectionScope.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVGetFixedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPrintedAnnotations.h"
#include "PDFObjectActions/support/pages/GOVAnchorTexts.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVPageFrame.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace PageTransform {

using namespace GPositionSupport;

// A row of the table below, which is indexed by the operation number, so its rows must follow the
// order of GOVChangeTransformPage::Operation. The two flips share an id and differ only in their
// description.
struct Variant {
  std::int32_t id;
  GText name, description, finding, readout;
  Position anchor = kCentre;  // of those that only place
};
const GText kToCorner{410086, "Move page content to corner"};
const GText kMovedToCorner{4301036, "Moved page content to the %RequiredCorner% corner of the media box"};
const GText kFlip{410112, "Flip content"}, kFlipped{4301042, "Flipped page content"},
    kFlippedReadout{301042, "Flipped page content"};
const GText kNoDirection{471867, "Line %1: Page content should be transformed horizontally or vertically"};
// By operation.
const Variant kVariants[] = {
    {GOVisitorBase::kNoID, {}, {}, {}, {}},
    {1049, {410080, "Center page content"}, {}, {4301035, "Centered page content"}, {301035, "Centered page content"}},
    {1051,
     kToCorner,
     {410090, "Move page content to upper left"},
     kMovedToCorner,
     {301037, "Moved page content to the upper left corner of the media box"},
     kTopLeft},
    {1053,
     kToCorner,
     {410100, "Move page content to upper right"},
     kMovedToCorner,
     {301039, "Moved page content to the upper right corner of the media box"},
     kTopRight},
    {1050,
     kToCorner,
     {410085, "Move page content to lower left"},
     kMovedToCorner,
     {301036, "Moved page content to the lower left corner of the media box"},
     kBottomLeft},
    {1052,
     kToCorner,
     {410095, "Move page content to lower right"},
     kMovedToCorner,
     {301038, "Moved page content to the lower right corner of the media box"},
     kBottomRight},
    {1054,
     {410105, "Shrink page content to fit"},
     {},
     {4301040, "Shrank page content to fit"},
     {301040, "Shrank page content to fit"}},
    {1056,
     {410110, "Move page content"},
     {410111, "Move page content by (%1, %2)"},
     {4309593, "Moved page content by %MoveDistance%"},
     {301043, "Moved page content"}},
    {2017,
     {410106, "Scale page content to fit"},
     {},
     {4301041, "Scaled page content to fit"},
     {301041, "Scaled page content to fit"}},
    {2018, {410107, "Scale page content"}, {}, {4301044, "Scaled page content"}, {301044, "Scaled page content"}},
    {2067, kFlip, {410113, "Flip content horizontally"}, kFlipped, kFlippedReadout},
    {2067, kFlip, {410114, "Flip content vertically"}, kFlipped, kFlippedReadout},
    {2068,
     {410115, "Rotate content"},
     {410116, "Rotate content %1 degrees"},
     {4301045, "Rotated page content"},
     {301045, "Rotated page content"}}};
constexpr std::int32_t kOldOperationTag = 17;

// Numbers outside the enumeration may arrive from stored records. Both -1 and 13 lead to row 0,
// which has no texts. kRotate has to remain the last operation for this bound to cover the table.
const Variant& Of(std::int32_t operation) {
  return kVariants[operation > 0 && operation <= GOVChangeTransformPage::kRotate ? operation : 0];
}

// The matrix, and then the move that puts this position of the rectangle on that of the target.
GMatrix Place(const GMatrix& matrix, GRect rect, const GRect& target, std::uint32_t position) {
  // Transform changes `rect` itself, which is a copy. With a scaling of 0.5, a rectangle of 200 x
  // 100 at the origin and a target of 100 x 100 there, the centres are (50, 25) and (50, 50), so
  // the move is (0, 25).
  const GPoint from = GRectAnchorPoint(rect.Transform(matrix), position, 0), to = GRectAnchorPoint(target, position, 0);
  return matrix.Then(GMatrix::Translation(to.x - from.x, to.y - from.y));
}

// What shows of a page, without the ends of hidden marks. Bleed that is cropped off counts: the content is placed on
// the sheet then.
class ShownContent final : public GOVGetClippedBoundingBox {
 public:
  // Where the frame hides something the measuring is clipped to the crop box, else to the media
  // box. The frame is kept by reference and must outlive this object.
  ShownContent(const GOVPageFrame& frame, bool selectedOnly)
      : GOVGetClippedBoundingBox(selectedOnly, frame.HidesPart() ? kCropBox : kMediaBox), frame_(frame) {}
  void VisitElement(GOElement& element) override {
    if (!frame_.HidesMark(element)) GOVGetClippedBoundingBox::VisitElement(element);
  }

 private:
  const GOVPageFrame& frame_;
};

}  // namespace PageTransform
}  // namespace

GOVChangeTransformPage::GOVChangeTransformPage(Operation operation, Position corner, const GRect& reference,
                                               GOPage::PageBoxType box, bool usePageRotation)
    : GOVClass({.id = PageTransform::Of(operation).id, .certify = GOVCertify::kGeometry, .kinds = GOVKinds::kPage}),
      operation_(operation),
      reference_(reference),
      corner_(static_cast<std::int32_t>(corner)),
      box_(box),
      usePageRotation_(usePageRotation) {
  Ready();
}

GOVChangeTransformPage::GOVChangeTransformPage(double scaleX, double scaleY, Position corner, GOPage::PageBoxType box,
                                               bool usePageRotation, bool aboutAnchor)
    : GOVChangeTransformPage(kScale, corner, {}, box, usePageRotation) {
  // The constructor delegated to has called Ready before these were set, so it is called again
  // once the settings are complete.
  amount_ = {scaleX, scaleY};
  aboutAnchor_ = aboutAnchor;
  Ready();
}

GOVChangeTransformPage::GOVChangeTransformPage(const GPoint& distance, bool usePageRotation)
    : GOVChangeTransformPage(kMove, GPositionSupport::kCentre, {}, GOPage::kMediaBox, usePageRotation) {
  amount_ = distance;
  Ready();
}

GOVChangeTransformPage::GOVChangeTransformPage(double degrees, Position corner, GOPage::PageBoxType box,
                                               bool usePageRotation)
    : GOVChangeTransformPage(kRotate, corner, {}, box, usePageRotation) {
  amount_.x = degrees;
  Ready();
}

GOVChangeTransformPage::Position GOVChangeTransformPage::GetAnchor(Operation operation) {
  return PageTransform::Of(operation).anchor;
}

void GOVChangeTransformPage::SetReferenceRect(const GRect& reference) {
  reference_ = reference;
  Ready();
}

void GOVChangeTransformPage::Fields(GOVFields& f) {
  if (f.IsReading()) reference_ = {}, corner_ = 0, amount_ = {}, box_ = GOPage::kMediaBox;
  f("OperationType", 1, operation_);
  f("ReferenceRect", 2, reference_);
  f("ReferenceCorner", 5, corner_);
  f("TransformX", 6, amount_.x);
  f("TransformY", 7, amount_.y);
  f.Since(2, true);
  f("PageBoxType", 8, box_, 2, GOPage::kMediaBox);
  f("LeftMargin", 9, left_, 3, 0.0);
  f("RightMargin", 10, right_, 3, 0.0);
  f("TopMargin", 11, top_, 3, 0.0);
  f("BottomMargin", 12, bottom_, 3, 0.0);
  f("UsePageRotation", 13, usePageRotation_, 4, true);
  f("TransformHorizontally", 14, horizontally_, 5, true);
  f("TransformVertically", 15, vertically_, 5, true);
  f("UseVisibleObjects", 16, visibleOnly_, 6, false);
  f("ScaleXYUseAnchorPoint", 17, aboutAnchor_, 7, false);
  if (!f.IsReading()) return;
  // With an empty rectangle GetReference measures the content, so for these two operations a
  // stored one has no effect.
  if (operation_ == kShrinkToFit || operation_ == kScaleToFit) reference_ = {};
  // Early lists kept the distance in the rectangle.
  if (operation_ == kMove && !f.Has(6) && !f.Has(7)) amount_ = {reference_.x1, reference_.y1};
}

void GOVChangeTransformPage::FieldsChanged() {
  SetName(PageTransform::Of(operation_).name);
  SetFinding(PageTransform::Of(operation_).finding);
}

GString GOVChangeTransformPage::GetDescription() const {
  const GText& text = PageTransform::Of(operation_).description;
  if (operation_ == kMove) return text.Format(GString::FromLength(amount_.x, 2), GString::FromLength(amount_.y, 2));
  if (operation_ == kRotate) return text.Format(GString::GStringFromDouble(amount_.x, 1));
  return text ? text.ToString() : GetName();
}

bool GOVChangeTransformPage::CheckSettings(GString& message) const {
  if (horizontally_ || vertically_) return true;
  message = PageTransform::kNoDirection.ToString();
  return false;
}

void GOVChangeTransformPage::CreateMessages() {
  if (!GetCard().finding) return;
  Constant("RequiredCorner", GOVAnchorWord(PageTransform::Of(operation_).anchor));
  Constant("RequiredRectangle", GOVValue::Length(reference_));
  Constant("PageBoxType", GOVBoxTexts::Word(box_));
  Constant("MoveDistance", GOVValue::Length(GSize{amount_.x, amount_.y}));
  Constant("Scale", GOVValue::Length(GRect{left_, right_, top_, bottom_}));
}

// A given rectangle wins and is returned as it stands, so it has to be in the space that GetMatrix
// works in. Otherwise the content is measured in user space, within the frame if there is one, and
// converted at the end. An empty result is not converted, and callers test for it.
GRect GOVChangeTransformPage::GetReference(GOPage& page, const GOVPageFrame* frame) const {
  if (!reference_.IsEmpty()) return reference_;
  const GProgressScope progress(0);
  // Declared out here so that the selection lasts until the function returns, and so covers the
  // measuring below.
  std::optional<GOVSelectionScope> visible;
  if (visibleOnly_) {
    GOVSelectInvisible invisible;
    visible.emplace(page).AndNot(invisible);
  }
  GRect box;
  if (frame) {
    PageTransform::ShownContent shown(*frame, visibleOnly_);
    page.Accept(shown);
    box = shown.GetBox();
  } else {
    GOVGetFixedBoundingBox bounds(visibleOnly_, false);
    bounds.SetApplyClipping(true);  // what a clip hides stays hidden wherever it goes
    page.Accept(bounds);
    box = bounds.GetUnionBox();
  }
  // Fields and comments move along with what is around them, and would end beyond the page if they didn't count.
  GOVAddPrintedAnnotations(page, page.GetBox(GOPage::kCropBox, true, GOPage::kUserSpace), false, box);
  return usePageRotation_ && !box.IsEmpty() ? box.Transform(page.GetDefaultMatrix()) : box;
}

// Measures twice at most. Content 400 wide doesn't fit a target of 200, so what the page shows of
// it is measured instead; if that is nothing, the whole content counts after all. Sizes are
// compared after the scaling, so the same width passes with a factor of 0.5.
GRect GOVChangeTransformPage::GetPlaced(GOPage& page, const GMatrix& scaling, const GRect& target) const {
  const GRect all = GetReference(page);
  const GSize size = GOVBoxTests::GetSize(GRect(all).Transform(scaling)), room = GOVBoxTests::GetSize(target);
  constexpr double kRounding = GOVBoxTests::kBoxRounding;
  if (size.width <= room.width + kRounding && size.height <= room.height + kRounding) return all;
  const GOVPageFrame frame(page);
  const GRect shown = GetReference(page, &frame);
  return shown.IsEmpty() ? all : shown;
}

// Relies on the flips and the rotation being the last operations of the enumeration.
bool GOVChangeTransformPage::TakesWholeSheet() const {
  return operation_ == kMove || operation_ >= kFlipHorizontally || (operation_ == kScale && aboutAnchor_);
}

std::optional<GOVPageFrame> GOVChangeTransformPage::FindCropped(GOPage& page) const {
  // A corner is as exact as a distance: other boxes may follow.
  const bool isExact = TakesWholeSheet() && (operation_ == kMove || corner_ != GPositionSupport::kCentre);
  // So a rotation about a corner ignores the cropping, and one about the centre regards it. An
  // empty result also stands for a frame that hides nothing, and GetMatrix then takes the chosen
  // box whole.
  if (!reference_.IsEmpty() || isExact) return {};
  GOVPageFrame frame(page);
  frame.FindHiddenMarks(page);
  return frame.HidesPart() ? std::optional(frame) : std::nullopt;
}

GMatrix GOVChangeTransformPage::GetMatrix(GOPage& page) const { return GetMatrix(page, FindCropped(page)); }

GMatrix GOVChangeTransformPage::GetMatrix(GOPage& page, const std::optional<GOVPageFrame>& cropped) const {
  const GOPage::BoxMode space = usePageRotation_ ? GOPage::kDisplaySpace : GOPage::kUserSpace;
  const GRect whole = GOVGetShownBox(page, box_, true, space),
              crop = GOVGetShownBox(page, GOPage::kCropBox, true, space);
  // With a media box from 0 to 600 and a crop box from 50 to 550, the target reaches from 50 to
  // 550. If the chosen box lies wholly outside the crop box nothing would be left, so it is used
  // uncut.
  const GRect left = cropped ? GOVBounds::Cut(whole, crop) : whole, box = GOVBoxTests::HasArea(left) ? left : whole;
  const GRect target{box.x0 + left_, box.y0 + top_, box.x1 - right_, box.y1 - bottom_};
  const auto corner = static_cast<std::uint32_t>(corner_);
  switch (operation_) {
    case kCentre:
    case kToUpperLeft:
    case kToUpperRight:
    case kToLowerLeft:
    case kToLowerRight: {
      // Holds for both directions together: a move of (0.8, -0.9) is dropped, while (0.8, 3) is
      // done with both its parts.
      constexpr double kInPlace = 1;
      const GRect reference = cropped ? GetReference(page, &*cropped) : GetPlaced(page, {}, target);
      const GMatrix move = PageTransform::Place({}, reference, target, PageTransform::Of(operation_).anchor);
      if (reference.IsEmpty() || (std::fabs(move.e) <= kInPlace && std::fabs(move.f) <= kInPlace)) return {};
      return GMatrix::Translation(horizontally_ ? move.e : 0, vertically_ ? move.f : 0);
    }
    case kShrinkToFit:
    case kScaleToFit: {
      const GRect reference = cropped ? GetReference(page, &*cropped) : GetReference(page);
      const GSize room = GOVBoxTests::GetSize(target), size = GOVBoxTests::GetSize(reference);
      // The division comes before the test for an empty reference. For doubles a zero size yields
      // infinity or no number instead of a stop, and an empty reference is turned away on the next
      // line.
      double factor = std::min(room.width / size.width, room.height / size.height);
      if (reference.IsEmpty() || !(factor > 0)) return {};
      // Content that already fits keeps its size with a factor of 1, but is still moved to the
      // anchor.
      if (operation_ == kShrinkToFit) factor = std::min(factor, 1.0);
      // What is written is rounded, and fits no more closely than that.
      constexpr double kFits = 0.01;
      const GMatrix fit = PageTransform::Place(GMatrix::Scaling(factor, factor), reference, target, corner);
      return GOVBoxTests::AreEqual(GRect(reference).Transform(fit), reference, kFits) ? GMatrix() : fit;
    }
    case kMove:
      return GMatrix::Translation(amount_.x, amount_.y);
    case kScale: {
      // About the anchor, the target is its own reference: one from 0 to 200 scaled by 0.5 about
      // its centre goes to 50 to 150, and the content moves the same way. Otherwise the scaled
      // content is placed at the corner of the target.
      const GMatrix scaling = GMatrix::Scaling(amount_.x, amount_.y);
      const GRect reference = aboutAnchor_ ? target
                              : cropped    ? GetReference(page, &*cropped)
                                           : GetPlaced(page, scaling, target);
      if (reference.IsEmpty()) return {};
      return PageTransform::Place(scaling, reference, target, corner);
    }
    case kFlipHorizontally:
      // Mirrors about the middle of the target and not about the origin: with a target from 0 to
      // 200, x = 30 goes to 170.
      return PageTransform::Place(GMatrix::Scaling(-1, 1), target, target, GPositionSupport::kCentre);
    case kFlipVertically:
      return PageTransform::Place(GMatrix::Scaling(1, -1), target, target, GPositionSupport::kCentre);
    case kRotate:
      return GMatrix::TransformAboutPoint(GMatrix::Rotation(amount_.x), GRectAnchorPoint(target, corner, 0));
    default:
      return {};
  }
}

// The frame is found once and given to GetMatrix, so that the matrix and the keeping of hidden
// parts rest on the same cropping. The content is touched only after the matrix has passed its
// test, so false means that nothing was moved.
bool GOVChangeTransformPage::Transform(GOPage& page) const {
  const std::optional<GOVPageFrame> cropped = FindCropped(page);
  const GMatrix matrix = GetMatrix(page, cropped);
  if (!GOVTransformPage::IsUsable(matrix) || GMatrix::IsClose(matrix, {})) return false;
  page.RequireWholeContent();
  const GMatrix move = usePageRotation_ ? GOVTransformPage::FromDisplay(page, matrix) : matrix;
  // Done ahead of MoveContent, and with the same move. Operations that take the whole sheet along
  // skip this, except scaling about the anchor.
  if (cropped && (operation_ == kScale || !TakesWholeSheet()))
    cropped->KeepHiddenAndMarks(page, move, operation_ == kScale);
  GOVTransformPage::MoveContent(page, move);
  return true;
}

bool GOVChangeTransformPage::InterpretRecord(GrReportDataV1& data) {
  // An unknown operation number finds the row without texts, and the record then counts as
  // interpreted with no message.
  const GText& readout = PageTransform::Of(GOVOldEntry(data).GetInteger(PageTransform::kOldOperationTag)).readout;
  return !readout || InterpretRecordWithMessage(data, readout);
}

const GOVRegistration<GOVChangeTransformPage> kRegisterChangeTransformPage([](auto add) {
  using T = GOVChangeTransformPage;
  // One instance for each id. Both flips have the same one, so kFlipVertically isn't listed;
  // scaling, moving and turning have their own constructors and follow below.
  for (const auto operation : {T::kCentre, T::kToUpperLeft, T::kToUpperRight, T::kToLowerLeft, T::kToLowerRight,
                               T::kShrinkToFit, T::kScaleToFit, T::kFlipHorizontally})
    add(operation);
  add(1.0, 1.0, GPositionSupport::kCentre, GOPage::kMediaBox, true, false);
  add(GPoint(), true);
  add(90.0, GPositionSupport::kCentre, GOPage::kMediaBox, true);
});
