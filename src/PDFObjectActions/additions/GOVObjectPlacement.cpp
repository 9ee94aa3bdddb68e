/*
 * Stands a group of new objects at an anchor point of a page box. Place applies the caller's
 * matrix, measures what shows of the group, and then shifts all of it by a single translation, so
 * the objects keep their positions to each other. The arithmetic is done in the page as seen,
 * while the objects themselves are kept in user space between the steps, because Measure and
 * Transform work there.
 */
#include "PDFObjectActions/additions/GOVObjectPlacement.h"

#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/bounds/GOVGetFixedBoundingBox.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"

namespace {

// Letters differ in height and depth. Slanting texts have no line that a box could follow.
void TakeLine(GRect& box, const GRect& model, const GOObject& text, const GMatrix& view) {
  GPoint start, end;
  if (model.IsEmpty() || !text.IsKind(GOObjectKind::kText) || !static_cast<const GOText&>(text).GetBaseline(start, end))
    return;
  start.Transform(view);
  end.Transform(view);
  // A level baseline takes its height from the model: a box from y 2 to 9 with a model from 0 to
  // 10 becomes 0 to 10, while x stays the text's own.
  if (GDoubleEqual(start.y, end.y)) {
    box = {box.x0, model.y0, box.x1, model.y1};
  } else if (GDoubleEqual(start.x, end.x)) {
    box = {model.x0, box.y0, model.x1, box.y1};
  }
}

}  // namespace

GMatrix GOVObjectPlacement::GetViewMatrix(const GOPage& page) const {
  return page.ComputeDefaultMatrix(usePageRotation ? page.GetRotation() : 0, usePageScaling ? page.GetUserUnit() : 1);
}

GPoint GOVObjectPlacement::GetAnchor(const GOPage& page) const {
  const GRect target = GOVGetShownBox(page, static_cast<GOPage::PageBoxType>(box), true).Transform(GetViewMatrix(page));
  return GRectAnchorPoint(target, boxAnchor, 0);
}

GRect GOVObjectPlacement::Measure(std::span<GOObject* const> objects) {
  GOVGetFixedBoundingBox measure(false, false);
  measure.SetApplyClipping(true);
  measure.SetOnAnyPage(true);
  for (GOObject* object : objects) object->Accept(measure);
  return measure.GetUnionBox();
}

void GOVObjectPlacement::Transform(std::span<GOObject* const> objects, const GMatrix& matrix) {
  if (matrix.IsIdentity()) return;
  GOVChangeMatrix mover(GOVTransformPage::WithoutCrumbs(matrix));
  mover.EnableLogging(false);
  mover.SetEntersForms(false);
  mover.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kSubPath);
  const GOVUnloggedScope unlogged;  // whoever adds them reports where they end
  for (GOObject* object : objects) GOVNested::RunOnAll(mover, *object);
}

void GOVObjectPlacement::Place(const GOPage& page, std::span<GOObject* const> objects, const GMatrix& matrix,
                               std::span<GOObject* const> model) const {
  const GMatrix view = GetViewMatrix(page), fromView = view.GetInverse();
  Transform(objects, matrix.Then(fromView));
  GRect box = Measure(objects).Transform(view);
  if (!model.empty()) {
    Transform(model, matrix.Then(fromView));
    TakeLine(box, Measure(model).Transform(view), *model.front(), view);
  }
  const GPoint from = GRectAnchorPoint(box, objectsAnchor, 0), to = GetAnchor(page);
  // With the target at (100, 50), an offset of (10, 0) and the group's own anchor at (30, 20), the
  // move is (80, 30).
  const GMatrix move = GMatrix::Translation(to.x + offset.x - from.x, to.y + offset.y - from.y);
  // The move is meant for the page as seen, so it stands between the view and its inverse. Applied
  // directly in user space it would go the wrong way on a turned page.
  Transform(objects, view.Then(move).Then(fromView));
}
