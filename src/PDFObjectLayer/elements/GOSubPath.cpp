/*
 * Keeps the segments of a sub-path, edits them, and answers for its box and for hits. Edits end in
 * SegmentsChanged, which drops the cached box and tells the owner. While there is an owner, marked
 * content, matrix, paint and fill mode come from it; without one the sub-path uses its own marked
 * content and a default matrix, and is hit along a hairline.
 */
#include "PDFObjectLayer/elements/GOSubPath.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOSubPathEditable.h"

namespace {

constexpr double kSubPathHairline = 0.001;

}  // namespace

std::unique_ptr<GOContentObject> GOSubPath::Clone(GOCloneStrategy&) const { return std::make_unique<GOSubPath>(*this); }

void GOSubPath::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitSubPath(*this); });
}

// What is the owner's.

void GOSubPath::SetOwner(GOPathBase* owner) {
  owner_ = owner;
  // The box depends on who measures it, so it can't outlast a change of owner.
  DropCachedBounds();
}

void GOSubPath::MarkContentModified() {
  if (owner_) owner_->SubPathsChanged();
}

const GSharedObject<GOMarkedContentState>& GOSubPath::GetMarkedContentState() const {
  return owner_ ? owner_->GetContentObject().GetMarkedContentState() : GOMarkable::GetMarkedContentState();
}

void GOSubPath::SetMarkedContentSequence(const GOMarkedContentSequence& sequence) {
  owner_ ? owner_->GetContentObject().SetMarkedContentSequence(sequence)
         : GOMarkable::SetMarkedContentSequence(sequence);
}

void GOSubPath::SetMarkedContentState(const GSharedObject<GOMarkedContentState>& state) {
  owner_ ? owner_->GetContentObject().SetMarkedContentState(state) : GOMarkable::SetMarkedContentState(state);
}

// Drawing.

void GOSubPath::SegmentsChanged() {
  // The box goes first, so that an owner who measures again when told doesn't get the old one.
  DropCachedBounds();
  MarkContentModified();
}

void GOSubPath::SetSegments(GPathData segments) {
  segments_ = std::move(segments);
  SegmentsChanged();
}

template <class F>
void GOSubPath::Draw(bool replace, F draw) {
  if (replace) segments_.Clear();
  // Read after clearing and before drawing, so that SegmentsAdded learns where the new part
  // begins.
  const std::int32_t offset = segments_.GetBuffer().GetLength();
  draw();
  SegmentsAdded(offset);
  SegmentsChanged();
}

void GOSubPath::MoveTo(const GPoint& point) {
  Draw(true, [&] { segments_.MoveTo(point); });
}

void GOSubPath::SetRect(const GPoint& origin, const GPoint& size) {
  Draw(true, [&] { segments_.AppendRect(origin, size); });
}

void GOSubPath::SetRectFromBox(const GRect& box) {
  Draw(true, [&] { segments_.AppendRectFromBox(box); });
}

void GOSubPath::LineTo(const GPoint& point) {
  Draw(false, [&] { segments_.LineTo(point); });
}

void GOSubPath::CurveTo(const GPoint& control1, const GPoint& control2, const GPoint& end) {
  Draw(false, [&] { segments_.CurveTo(control1, control2, end); });
}

void GOSubPath::CurveToV(const GPoint& control2, const GPoint& end) {
  Draw(false, [&] { segments_.CurveToV(control2, end); });
}

void GOSubPath::CurveToY(const GPoint& control1, const GPoint& end) {
  Draw(false, [&] { segments_.CurveToY(control1, end); });
}

void GOSubPath::Close() {
  segments_.ClosePath();
  SegmentsChanged();
}

void GOSubPath::Open() {
  segments_.OpenLastFigure();
  SegmentsChanged();
}

void GOSubPath::Reverse() {
  GOSubPathEditable nodes(*this);
  nodes.Reverse();
  // Goes through SetSegments, so the reversed segments replace the old ones as a whole and the
  // owner is told once they are in place.
  SetSegments(nodes.GetSegmentData());
}

void GOSubPath::Transform(const GMatrix& matrix) {
  segments_.Transform(matrix);
  SegmentsChanged();
}

// Geometry.

GRect GOSubPath::GetBoundingBox(GOBoundsMode mode) const {
  // An empty box stands for one not measured yet, so a sub-path whose box really is empty is
  // measured at every call. The cache is in content space; boxes for other spaces are derived from
  // it.
  if (bounds_.IsEmpty()) bounds_ = owner_ ? owner_->Measure(segments_) : GOSegmentBounds(segments_, GMatrix());
  if (mode == kGOContentSpace || bounds_.IsEmpty()) return bounds_;
  return GRect(bounds_).Transform(GOContextStack::GetMatrixToSpace(mode));
}

bool GOSubPath::IntersectsQuadEx(const GQuad& quad, bool clipArea) const {
  const GOLineState* line = owner_ ? owner_->GetPaint() : nullptr;
  GOStrokeStyle style = line ? GOStrokeStyle::Of(*line) : GOStrokeStyle();
  const bool painted = line && (line->IsStroked() || line->IsFilled());
  // What is neither stroked nor filled can still be hit along its segments.
  if (!painted) style.width = kSubPathHairline;
  // A paint implies an owner, so the pointer is set in both cases. With clipArea the interior
  // counts even without a paint.
  const GOFillMode fill = line || (owner_ && clipArea) ? owner_->GetFillMode() : kGONoFill;
  const GPathData* const segments[] = {&segments_};
  // GOPainted borrows the matrix, hence a local that lives through the call.
  const GMatrix matrix = owner_ ? owner_->GetMatrix() : GMatrix();
  return GOPathMeetsQuad({segments, matrix, fill, !painted || line->IsStroked() ? &style : nullptr}, quad);
}

bool GOSubPath::IntersectsRect(const GRect& rect, GOBoundsMode mode) const {
  const GRect box = GetBoundingBox(mode);
  if (rect.Contains({box.x0, box.y0}) && rect.Contains({box.x1, box.y1})) return true;
  if (!GOBoxesMeet(box, rect)) return false;
  GQuad quad;
  GQuad::FromRect(quad, rect);
  // The checks above settle the clear cases in the space of the mode; for the rest the rectangle
  // goes back to content space, where quads are tested.
  return IntersectsQuad(quad.Transform(GOContextStack::GetMatrixToSpace(mode).GetInverse()));
}
