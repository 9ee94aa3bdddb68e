/*
 * Keeps the matrix, transparency record and clip of an element, which it may share with other
 * elements and with graphics states. Setters replace a handle or change a record through Write, so
 * that the others keep theirs, and then mark the content as modified. ImportGraphicsState and
 * ExportGraphicsState pass all three from and to a state. During a visit, ProcessClipping may
 * exchange the clip, while ProcessSoftMask has the mask's contents processed in the context of the
 * element.
 */
#include "PDFObjectLayer/elements/GOElement.h"

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

GOElement::GOElement() : GOElement(GOGraphicsState::GetDefaultInstance()) {}

GOElement::GOElement(const GOGraphicsState& state)
    : matrix_(state.GetMatrixState()), transparency_(state.GetTransparencyState()), clip_(state.GetClip()) {}

// The matrix record is taken as it is; for the other two the strategy decides what is shared and
// what is copied.
GOElement::GOElement(const GOElement& source, GOCloneStrategy& strategy)
    : GOContentObject(source, strategy),
      matrix_(source.matrix_),
      transparency_(source.transparency_.Clone(strategy)),
      clip_(strategy.CloneObject(source.clip_)) {}

GOElement::~GOElement() = default;

// A clip that already has a parent keeps it, and taking the element out of its content leaves the
// clip's parent as it was.
void GOElement::SetParent(GOContent* parent) {
  GOContentObject::SetParent(parent);
  if (parent && clip_ && !clip_->GetParent()) clip_->SetParent(parent);
}

// For a rectangle from 0 to 10 both ways, a box from 2 to 5 is inside and meets it, one from 12 to
// 15 lies apart, and one from 8 to 12 needs the exact test. Boxes that only touch the edge go to
// that test too.
bool GOElement::IntersectsRect(const GRect& rect, GOBoundsMode mode) const {
  const GRect box = GetBoundingBox(mode);
  if (box.x0 >= rect.x0 && box.x1 <= rect.x1 && box.y0 >= rect.y0 && box.y1 <= rect.y1) return true;
  if (box.x0 > rect.x1 || box.x1 < rect.x0 || box.y0 > rect.y1 || box.y1 < rect.y0) return false;
  GQuad quad;
  GQuad::FromRect(quad, rect);
  // The rectangle is in the coordinates of the mode, but Intersects expects those of the content,
  // hence the inverse.
  if (mode != kGOContentSpace) quad.Transform(GOContextStack::GetMatrixToSpace(mode).GetInverse());
  return Intersects(quad);
}

// The state belongs to the content that lists the element, not to a form's own: so the base's MarkContentModified.

void GOElement::SetMatrix(const GMatrix& matrix) {
  matrix_.Write().SetMatrix(matrix);
  GOContentObject::MarkContentModified();
}

GOTransparencyState& GOElement::ChangeTransparencyState() {
  // Marked here because the caller makes its change through the returned reference, after this
  // method has ended.
  GOContentObject::MarkContentModified();
  return transparency_.Write();
}

void GOElement::SetSoftMask(const GSharedObject<GOSoftMaskDict>& mask, const GMatrix& matrix) {
  ChangeTransparencyState().SetSoftMaskWithMatrix(mask, matrix);
}

void GOElement::SetClipping(const GSharedObject<GOClippingObject>& clip) {
  // Setting the same clip again doesn't mark the content, which ProcessClipping relies on when the
  // strategy gives back what it was given.
  if (clip == clip_) return;
  clip_ = clip;
  GOContentObject::MarkContentModified();
}

void GOElement::AddClipping(const GSharedObject<GOClippingObject>& clip) {
  // The new clip must not be empty. Where there was none before, it takes the element's parent.
  if (!clip_) clip->SetParent(GetParent());
  GOClippingObject::Combine(clip_, clip, GetParent());
  GOContentObject::MarkContentModified();
}

namespace {

// The clip without `unwanted`: groups on the way to it are copied, since other elements share them.
bool RemoveFromClip(GSharedObject<GOClippingObject>& held, const GOClippingObject& unwanted, GOContent* parent) {
  // The handle is changed in place, and an empty one tells the caller that the member itself was
  // the unwanted clip.
  if (held == &unwanted) {
    held.Reset();
    return true;
  }
  auto* group = dynamic_cast<GOClippingGroup*>(held.Get());
  // What is no group has no members to search, so the loop is skipped.
  for (std::int32_t i = group ? group->GetCount() - 1 : -1; i >= 0; --i) {
    GSharedObject<GOClippingObject> member = group->GetAt(i);
    if (!RemoveFromClip(member, unwanted, parent)) continue;
    // Only the groups on the path are copied; their other members stay shared. Taking B from [A,
    // [B, C]] gives new groups [A, [C]], while other elements still hold the old ones.
    GOCloneStrategyShallow share;
    const GSharedObject<GOClippingGroup> own = GOCloneShared(*group, share);
    own->SetParent(parent);
    if (member) {
      own->SetAt(i, member);
    } else {
      own->Remove(unwanted);
    }
    held = own;
    return true;
  }
  return false;
}

}  // namespace

bool GOElement::RemoveClipping(const GOClippingObject& clip) {
  if (!RemoveFromClip(clip_, clip, GetParent())) return false;
  GOContentObject::MarkContentModified();
  return true;
}

void GOElement::ImportGraphicsState(const GOGraphicsState& state) {
  // Only handles are copied; the records stay shared with the state until one side writes.
  matrix_ = state.GetMatrixState();
  transparency_ = state.GetTransparencyState();
  clip_ = state.GetClip();
  GOContentObject::MarkContentModified();
}

void GOElement::ExportGraphicsState(GOGraphicsState& state) const {
  state.SetMatrixState(matrix_);
  state.SetTransparencyState(transparency_);
  state.SetClip(clip_);
}

void GOElement::ProcessClipping(GOVisitor& visitor) {
  if (!clip_) return;
  // If registering fails, SetClipping isn't reached and the element keeps its clip.
  visitor.Guard([&] { SetClipping(visitor.GetProcessingStrategy().RegisterObject(clip_, visitor)); });
}

void GOElement::ProcessSoftMask(GOVisitor& visitor) {
  if (!GetSoftMask()) return;
  GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  if (!strategy.AcceptsTypes(GOObjectTypeSet::Of(GOObjectKind::kSoftMaskContent))) return;
  visitor.Guard([&] {
    // The handle keeps the mask alive while it is processed, even if the element is given another.
    // The context guard must last as long, so that the mask's contents are visited with this
    // element as their surroundings.
    const GSharedObject<GOSoftMaskDict> mask = GetSoftMask();
    const auto guard = GOContextGuard::GOContextGuardElement(*this);
    strategy.ProcessOnce(mask, visitor);
  });
}
