/*
 * Turns a path into a clip whose outline can be visited, hit-tested and moved to and from a
 * graphics state. The geometry sits in the path base, the matrix in a record that copies take
 * over, and the fill rule here. Changes of matrix or rule end in MarkContentModified, which also
 * makes stale what groups keep about this clip.
 */
#include "PDFObjectLayer/state/GOClipPath.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOStrokeOutline.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

GOClipPath::GOClipPath(GOSubPathBlock subPaths)
    : GOPathBase(std::move(subPaths)), matrix_(GOGraphicsState::GetDefaultInstance().GetMatrixState()) {}

GOClipPath::GOClipPath(const GOPathBase& shape)
    : GOPathBase(shape), matrix_(GOGraphicsState::GetDefaultInstance().GetMatrixState()) {
  SetMarkedContentState(shape.GetContentObject().GetMarkedContentState());
  SetMarkIndex(shape.GetContentObject().GetMarkIndex());
}

GSharedObject<GOClipPath> GOClipPath::GOClipPathFromOutline(const GPathData& outline) {
  return GMakeShared<GOClipPath>(GOSubPathBlock::FromSegments(outline, GMatrix()));
}

GOClipPath::GOClipPath(const GOClipPath& source, GOCloneStrategy& strategy)
    : GOClippingObject(source, strategy), GOPathBase(source), matrix_(source.matrix_), fillRule_(source.fillRule_) {}

std::unique_ptr<GOContentObject> GOClipPath::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOClipPath>(*this, strategy);
}

void GOClipPath::Accept(GOVisitor& visitor) {
  const GOClipRef alive(this);  // the visitor may take it from its last holder
  const GOContextGuard guard = GOContextGuard::GOContextGuardElement(*this);
  VisitSubPaths(visitor);
  visitor.Guard([&] { visitor.VisitClipPath(*this); });
}

void GOClipPath::SetParent(GOContent* parent) {
  GOClippingObject::SetParent(parent);
  SetParentOfSubPaths(parent);
}

// With no interior the fill mode is kGONoFill, so just the line counts. GetFillMode turns an unset
// rule into nonzero, so an interior test covers the area even then.
bool GOClipPath::IntersectsRegion(const GQuad& region, bool interior) const {
  const GOStrokeStyle outline;
  return MeetsQuad(region, interior ? GetFillMode() : kGONoFill, &outline);
}

void GOClipPath::SetFillRule(GOFillMode rule) {
  fillRule_ = rule;
  MarkContentModified();
}

void GOClipPath::SetMatrix(const GMatrix& matrix) {
  matrix_.Write().SetMatrix(matrix);
  // Bounds depend on the matrix, so they must go before anyone asks again; SetFillRule leaves
  // them, as the rule does not move the outline.
  DropCachedBounds();
  MarkContentModified();
}

void GOClipPath::SetMatrixRecord(const GOStateRef<GOMatrixState>& record) {
  matrix_ = record;
  DropCachedBounds();
  MarkContentModified();
}

void GOClipPath::ImportGraphicsState(const GOGraphicsState& state) {
  SetMatrixRecord(state.GetMatrixState());
  SetFillRule(state.GetFillMode());
}

void GOClipPath::ExportGraphicsState(GOGraphicsState& state) const {
  state.SetMatrixState(matrix_);
  // The raw rule, not GetFillMode: an unset one stays kGONoFill.
  state.SetFillMode(fillRule_);
}
