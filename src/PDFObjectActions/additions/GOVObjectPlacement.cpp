#include "PDFObjectActions/additions/GOVObjectPlacement.h"

#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/bounds/GOVGetFixedBoundingBox.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"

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

void GOVObjectPlacement::Place(const GOPage& page, std::span<GOObject* const> objects, const GMatrix& matrix) const {
  const GMatrix view = GetViewMatrix(page), fromView = view.GetInverse();
  Transform(objects, matrix.Then(fromView));
  const GPoint from = GRectAnchorPoint(Measure(objects).Transform(view), objectsAnchor, 0), to = GetAnchor(page);
  const GMatrix move = GMatrix::Translation(to.x + offset.x - from.x, to.y + offset.y - from.y);
  Transform(objects, view.Then(move).Then(fromView));
}
