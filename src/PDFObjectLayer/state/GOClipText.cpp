/*
 * Makes clips out of text, and joins those of one text object into a group. A clip text pairs the
 * text base with its own matrix record, which travels with the text state on import and export.
 * The group turns the logic of its base class round: boxes are united, and one member that meets a
 * region is enough.
 */
#include "PDFObjectLayer/state/GOClipText.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

GOClipText::GOClipText(const GOTextBase& shape)
    : GOTextBase(shape), matrix_(GOGraphicsState::GetDefaultInstance().GetMatrixState()) {
  SetMarkedContentState(shape.AsContentObject().GetMarkedContentState());
  SetMarkIndex(shape.AsContentObject().GetMarkIndex());
}

GOClipText::GOClipText(const GOClipText& source, GOCloneStrategy& strategy)
    : GOClippingObject(source, strategy), GOTextBase(source, strategy), matrix_(source.matrix_) {}

std::unique_ptr<GOContentObject> GOClipText::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOClipText>(*this, strategy);
}

void GOClipText::Accept(GOVisitor& visitor) {
  const auto guard = GOContextGuard::GOContextGuardElement(*this);
  if (HasCodes()) visitor.Guard([&] { ProcessFontResource(visitor); });
  visitor.Guard([&] { visitor.VisitClipText(*this); });
}

bool GOClipText::IntersectsRect(const GRect& rect, GOBoundsMode mode) const {
  const GRect box = GetBounds(mode);
  // Two opposite corners inside put the whole box inside, so the glyphs need no test: a box from
  // 2,3 to 8,9 in a rectangle from 0,0 to 10,10.
  if (rect.Contains({box.x0, box.y0}) && rect.Contains({box.x1, box.y1})) return true;
  if (!(rect.x1 >= box.x0 && box.x1 >= rect.x0 && rect.y1 >= box.y0 && box.y1 >= rect.y0)) return false;
  GQuad quad;
  GQuad::FromRect(quad, rect);
  // Intersects expects coordinates of the content, so the rectangle goes back through the inverse.
  return Intersects(quad.Transform(GOContextStack::GetMatrixToSpace(mode).GetInverse()));
}

void GOClipText::SetMatrix(const GMatrix& matrix) {
  matrix_.Write().SetMatrix(matrix);
  MarkContentModified();
}

void GOClipText::SetMatrixRecord(const GOStateRef<GOMatrixState>& record) {
  matrix_ = record;
  MarkContentModified();
}

void GOClipText::ImportGraphicsState(const GOGraphicsState& state) {
  matrix_ = state.GetMatrixState();
  // Must be qualified: the override in this class calls ImportGraphicsState, so a virtual call
  // would recurse without end.
  GOTextBase::SetTextState(state);
}

void GOClipText::ExportGraphicsState(GOGraphicsState& state) const {
  state.SetTextState(GetTextState());
  state.SetMatrixState(matrix_);
}

std::unique_ptr<GOContentObject> GOTextClippingGroup::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOTextClippingGroup>(*this, strategy);
}

void GOTextClippingGroup::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitTextClippingGroup(*this); });
  VisitMembers(visitor);
  visitor.Guard([&] { visitor.EndTextClippingGroup(*this); });
}

// Stops at the first member that does not fit, but that one has been appended by then. For a text,
// a path and a text it leaves the first two in the list and answers false, so the list is of use
// only after true.
bool GOTextClippingGroup::CollectTexts(std::vector<GOClipRef>& texts) const {
  return std::ranges::all_of(GetMembers(), [&](const GOClipRef& member) {
    if (const auto* inner = dynamic_cast<const GOTextClippingGroup*>(member.Get())) return inner->CollectTexts(texts);
    return texts.emplace_back(member)->IsKind(GOObjectKind::kClipText);
  });
}

GRect GOTextClippingGroup::GetBounds(GOBoundsMode mode) const {
  GRect bounds;
  for (const GOClipRef& member : GetMembers()) {
    // Boxes from 0 to 10 and from 20 to 30 give 0 to 30, gap included.
    if (const GRect box = member->GetBounds(mode); !box.IsEmpty()) bounds.AddRect(box);
  }
  return bounds;
}

bool GOTextClippingGroup::IntersectsRegion(const GQuad& region, bool interior) const {
  return std::ranges::any_of(GetMembers(),
                             [&](const GOClipRef& member) { return member->IntersectsRegion(region, interior); });
}
