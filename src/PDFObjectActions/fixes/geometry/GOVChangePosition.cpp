#include "PDFObjectActions/fixes/geometry/GOVChangePosition.h"

#include <cmath>

#include "PDFObjectActions/support/bounds/GOVGetFixedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPrintedAnnotations.h"
#include "PDFObjectActions/support/bounds/GOVSelectedArea.h"
#include "PDFObjectActions/support/pages/GOVAnchorTexts.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/core/GOContextStack.h"

namespace {

const GText kPositionName{410150, "Change position"};
const GText kMoveToDescription{410151, "Move %3 to (%1,%2)"};
const GText kMoveByDescription{410152, "Move by (%1,%2)"};
const GText kMovedObject{4308119, "Moved object"};
const GText kMovedObjectReadout{308119, "Moved object"};
const GText kCornerLabels[] = {{471270, "center"},      {471271, "lower left"},   {471272, "upper left"},
                               {471273, "lower right"}, {471274, "upper right"},  {471275, "center left"},
                               {471276, "center top"},  {471277, "center right"}, {471278, "center bottom"}};

// Of the first layout, which had a code for both.
constexpr std::int32_t kOldCorners[] = {GPositionSupport::kTopLeft,     GPositionSupport::kTopRight,
                                        GPositionSupport::kCentre,      GPositionSupport::kBottomLeft,
                                        GPositionSupport::kBottomRight, GPositionSupport::kBottomLeft};
constexpr std::int32_t kOldRelative = 5;

// By what shows; what doesn't, and clips without their elements, count where there is nothing else.
GRect MeasureSelection(GOPage& page) {
  GRect shown = GOVSelectedArea(page).box;
  GOVAddPrintedAnnotations(page, page.GetBox(GOPage::kCropBox, true, GOPage::kUserSpace), /*selectedOnly=*/true, shown);
  if (!shown.IsEmpty()) return shown;
  GOVGetFixedBoundingBox measure(true, true);
  page.Accept(measure);
  return measure.GetUnionBox();
}

// Places are written with few decimals. Those leave nothing to do for a second run.
GMatrix MoveBy(const GPoint& by) {
  constexpr double kRounding = 1e-3;
  return std::hypot(by.x, by.y) < kRounding ? GMatrix() : GMatrix::Translation(by.x, by.y);
}

}  // namespace

GOVChangeMove::GOVChangeMove(std::int32_t objectsAnchor, std::int32_t boxAnchor, std::int32_t box, bool usePageRotation)
    : GOVClass({.id = 4308,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry | GOVCertify::kAnnotationBoxes,
                .kinds = kMovableKinds}),
      objectsAnchor_(objectsAnchor),
      boxAnchor_(boxAnchor),
      box_(box),
      usePageRotation_(usePageRotation) {
  Ready();
}

void GOVChangeMove::Fields(GOVFields& f) {
  f("SourceBox", 1, box_);
  f("SourceAnchorPoint", 2, boxAnchor_);
  f("ObjectsAnchorPoint", 3, objectsAnchor_);
  f("UsePageRotation", 4, usePageRotation_);
}

void GOVChangeMove::CreateMessages() {
  Constant("ObjectsAnchorPoint", GOVAnchorWord(objectsAnchor_));
  Constant("BoxsAnchorPoint", GOVAnchorWord(boxAnchor_));
  Constant("BoxType", GOVBoxTexts::Word(box_));
}

void GOVChangeMove::BeginPage(GOPage& page) {
  move_.Reset();
  const GRect objects = MeasureSelection(page);
  if (objects.IsEmpty()) return;
  const std::int32_t rotation = usePageRotation_ ? page.GetRotation() : 0;
  const GPoint to =
      GRectAnchorPoint(GOVGetShownBox(page, static_cast<GOPage::PageBoxType>(box_), true), boxAnchor_, rotation);
  const GPoint from = GRectAnchorPoint(objects, objectsAnchor_, rotation);
  *move_ = MoveBy({to.x - from.x, to.y - from.y});
}

GOVChangePosition::GOVChangePosition(bool absolute, std::int32_t corner, bool individual, const GPoint& to,
                                     const GPoint& by, GOPage::PageBoxType box)
    : GOVClass({.id = 2003,
                .name = kPositionName,
                .finding = kMovedObject,
                .readout = kMovedObjectReadout,
                .certify = GOVCertify::kGeometry | GOVCertify::kAnnotationBoxes,
                .kinds = kMovableKinds}),
      absolute_(absolute),
      corner_(corner),
      individual_(individual),
      to_(to),
      by_(by),
      box_(box) {
  Ready();
}

GOVChangePosition::GOVChangePosition(std::int32_t corner, const GPoint& to, bool individual, GOPage::PageBoxType box)
    : GOVChangePosition(true, corner, individual, to, {}, box) {}

GOVChangePosition::GOVChangePosition(const GPoint& by, GOPage::PageBoxType box)
    : GOVChangePosition(false, GPositionSupport::kCentre, true, {}, by, box) {}

void GOVChangePosition::SetUsePageRotation(bool use) {
  usePageRotation_ = use;
  Ready();
}

void GOVChangePosition::SetUsePageScaling(bool use) {
  usePageScaling_ = use;
  Ready();
}

void GOVChangePosition::Fields(GOVFields& f) {
  f("MoveAbsolute", 10, absolute_);
  f.Choice("Corner", 11, corner_, GPositionSupport::kCentre, GPositionSupport::kBottomMiddle);
  f("Individual", 12, individual_);
  f("AbsoluteTo", 13, to_);
  f("RelativeTo", 14, by_);
  if (f.IsReading()) box_ = GOPage::kMediaBox;
  f("PageBox", 15, box_);
  f("UsePageRotation", usePageRotation_);
  f("UsePageScaling", usePageScaling_);
  // One value for both since version 2, two since version 3.
  const bool differ = f.Since(3, usePageRotation_ != usePageScaling_);
  if (f.Since(2, !usePageRotation_)) {
    f(16, usePageRotation_);
  } else if (f.IsReading()) {
    usePageRotation_ = true;
  }
  if (differ) {
    f(17, usePageScaling_);
  } else if (f.IsReading()) {
    usePageScaling_ = usePageRotation_;
  }
  if (f.IsReading() && !f.Has(10)) ReadOldForm(f);
}

void GOVChangePosition::ReadOldForm(GOVFields& f) {
  std::int32_t code = -1;
  f(1, code);
  f(2, by_.x);
  f(3, by_.y);
  to_ = by_;
  individual_ = true;
  if (code < 0 || code > kOldRelative) return;
  absolute_ = code != kOldRelative;
  corner_ = kOldCorners[code];
}

GString GOVChangePosition::GetDescription() const {
  constexpr std::int32_t kDecimals = 4;
  const GPoint& point = absolute_ ? to_ : by_;
  const GString x = GString::FromLength(point.x, kDecimals), y = GString::FromLength(point.y, kDecimals);
  return absolute_ ? kMoveToDescription.Format(x, y, kCornerLabels[corner_]) : kMoveByDescription.Format(x, y);
}

GMatrix GOVChangePosition::GetViewMatrix(const GOPage& page) const {
  return page.ComputeDefaultMatrix(usePageRotation_ ? page.GetRotation() : 0, usePageScaling_ ? page.GetUserUnit() : 1);
}

GMatrix GOVChangePosition::GetMoveTo(const GOPage& page, const GRect& box) const {
  const GMatrix view = GetViewMatrix(page);
  const GPoint from = GRectAnchorPoint(GRect(box).Transform(view), corner_, 0);
  const GRect target = GOVGetShownBox(page, box_, true).Transform(view);
  GMatrix direction = view.GetInverse();
  direction.e = direction.f = 0;
  return MoveBy(GPoint{target.x0 + to_.x - from.x, target.y0 + to_.y - from.y}.Transform(direction));
}

void GOVChangePosition::BeginPage(GOPage& page) {
  groupMove_.Reset();
  if (absolute_ && individual_) KeepCrops(page);
  if (!absolute_ || individual_) return;
  const GRect objects = MeasureSelection(page);
  if (!objects.IsEmpty()) *groupMove_ = GetMoveTo(page, objects);
}

GMatrix GOVChangePosition::FindMatrix(const GOContentObject&, const GRect& box) {
  const GOPage* page = GOContextStack::GetCurrentPage();
  return page && absolute_ && individual_ ? GetMoveTo(*page, box) : FindCommonMatrix();
}

GMatrix GOVChangePosition::FindCommonMatrix() {
  const GOPage* page = GOContextStack::GetCurrentPage();
  if (!page || absolute_) return *groupMove_;
  GMatrix direction = GetViewMatrix(*page).GetInverse();
  direction.e = direction.f = 0;
  const GPoint by = GPoint(by_).Transform(direction);
  return GMatrix::Translation(by.x, by.y);
}

const GOVRegistration<GOVChangeMove> kRegisterChangeMove;
const GOVRegistration<GOVChangePosition> kRegisterChangePosition([](auto add) {
  add(GPositionSupport::kCentre, GPoint(), false);
});
