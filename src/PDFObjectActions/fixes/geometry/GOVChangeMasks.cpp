/*
 * Turns selected paths or texts into a clip for the selected elements below them and, the other
 * way round, takes clips off elements and shows them as objects again. GOVChangeMakeMask goes
 * through a page from the top: the first suitable path or run of texts becomes the mask, and these
 * sources stay on the page until Clip finds an element to put under it. GOVChangeReleaseMask runs
 * behind selectors that it adds itself, and remembers the clips it has shown, so that one shared
 * by many elements appears once. Both keep their state for one page.
 */
#include "PDFObjectActions/fixes/geometry/GOVChangeMasks.h"

#include "PDFObjectActions/selectors/structure/GOVSelectClips.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/content/GOGroupMarks.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"

namespace {

// Behind a selector of clips: the selected elements, and those whose clip is selected.
class GOVSelectMaskedElements final : public GOVClass<GOVSelectMaskedElements, GOVDefaultSelect> {
 public:
  GOVSelectMaskedElements() : GOVClass({.certify = GOVCertify::kNothing}) {}
  std::int32_t GetSelectionInputs() const override { return 1; }
  bool SelectObject(GOObject& object) override { return object.IsSelected(); }
  bool SelectElement(GOElement& element) override {
    // An element that isn't selected itself still counts when its clip is, since releasing a clip
    // means changing the elements that carry it.
    return element.IsSelected() || (element.GetClipping() && element.GetClipping()->IsSelected());
  }
};

// Hands the whole graphics state of the element to the new clip, so that the clip lies where the
// element was drawn. The clip is also as selected as the element was.
template <class Clip, class Element>
GSharedObject<Clip> MakeClip(const Element& element) {
  GOGraphicsState state;
  element.ExportGraphicsState(state);
  GSharedObject<Clip> clip = GMakeShared<Clip>(element);
  clip->ImportGraphicsState(state);
  clip->SetFlags(kGOVLastAdded);
  clip->CopySelection(element);
  return clip;
}

}  // namespace

GOVChangeMakeMask::GOVChangeMakeMask()
    : GOVClass({.id = 1117,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kPageContent,
                .kinds = GOVKinds::kPageContent}) {
  GetProcessingStrategy().SetOptionA(true);  // from the top down
}

GOVEdit::Result GOVChangeMakeMask::Clip(GOElement& element) {
  for (GOElement* source : work_->sources) {
    // Measured before the deletion, after which the source can't be asked any more. The first
    // clipped element removes all sources; later calls find the list empty and just add the same
    // mask. If nothing selected lies below, this never runs and the sources stay as they were.
    const GRect area = GOVAreAreasLogged() ? source->GetBoundingBox(kGOUserSpace) : GRect();
    if (GOContent* content = source->GetParent()) content->DeleteObject(*source);
    if (!area.IsEmpty()) GOVLogArea(*this, area, {});
  }
  work_->sources.clear();
  element.AddClipping(work_->mask);
  return Changed();
}

GOVEdit::Result GOVChangeMakeMask::ChangeElement(GOElement& element) {
  if (!work_->mask) return kUnchanged;
  // Anything that is clipped ends the collecting, so a text further down is clipped as well
  // instead of joining the mask.
  work_->collecting = false;
  return Clip(element);
}

GOVEdit::Result GOVChangeMakeMask::ChangePath(GOPath& path) {
  work_->collecting = false;
  if (work_->mask) return Clip(path);
  if (GOHasGroupMark(path)) return kUnchanged;
  GSharedObject<GOClipPath> mask = MakeClip<GOClipPath>(path);
  // A path that is not filled has no rule for what lies inside it, and a clip needs one.
  if (mask->GetFillRule() == kGONoFill) mask->SetFillRule(kGONonzero);
  work_->mask = mask;
  work_->sources = {&path};
  return kUnchanged;
}

GOVEdit::Result GOVChangeMakeMask::ChangeText(GOText& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (font && font->GetFontKind() == GOFontResource::kType3) return ChangeElement(text);  // such letters clip nothing
  GOClipRef& mask = work_->mask;
  if (mask && !work_->collecting) return Clip(text);
  if (GOHasGroupMark(text)) return kUnchanged;
  const GSharedObject<GOClipText> clip = MakeClip<GOClipText>(text);
  if (!mask) {
    mask = clip;
  } else {
    // A single text is a clip by itself; the group is made when the second joins, and takes in the
    // first. Two separate clips would leave just what they have in common, while the letters of
    // all texts in the group are to show. For texts T1 and T2 above a picture, both go into the
    // group, and both leave the page when the picture is clipped.
    if (!mask->IsKind(GOObjectKind::kTextClippingGroup)) {
      const GSharedObject<GOTextClippingGroup> group = GMakeShared<GOTextClippingGroup>();
      group->Append(mask);
      mask = group;
    }
    static_cast<GOTextClippingGroup&>(*mask).Append(clip);
  }
  work_->sources.push_back(&text);
  return kUnchanged;
}

GOVChangeReleaseMask::GOVChangeReleaseMask()
    : GOVClass({.id = 1118,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kPageContent | GOVKinds::kFormContent}) {
  GetProcessingStrategy().SetOptionA(true);  // so that no outline is covered by what it clipped
}

void GOVChangeReleaseMask::ExpandInto(GOVisitorList& list) const {
  // The order counts: GOVSelectMaskedElements takes the clips found by the selector before it as
  // its input, and the clone changes the elements that this yields.
  GOVScopes(list)
      .ClearLastAdded()
      .Add(GOVSelectCompleteClippingGroup())
      .Add(GOVSelectMaskedElements())
      .AddClone(*this)
      .Pop()
      .Pop();
}

void GOVChangeReleaseMask::Show(const GOClippingObject& clip, const GOElement& element) {
  // Several elements may share a clip, and groups may share members; the creation number keeps
  // each from being drawn twice.
  if (!released_->clips.insert(clip.GetCreationNumber()).second) return;
  if (clip.IsPlainGroup()) {
    const auto& group = static_cast<const GOClippingGroup&>(clip);
    // Members at the start that the last group had too were shown with it, so the walk begins
    // behind them. After a group of A, B and C, one of A, B and D has two in common, and just D is
    // left to show.
    const std::int32_t known = released_->last ? group.CountCommonMembers(*released_->last) : 0;
    const std::vector<GOClipRef> members = group.GetMembers(known);
    for (auto member = members.rbegin(); member != members.rend(); ++member) Show(**member, element);
    released_->last = GSharedObject<const GOClippingGroup>(&group);
    return;
  }
  GOGraphicsState state;
  std::unique_ptr<GOElement> shape;
  if (clip.IsKind(GOObjectKind::kClipPath)) {
    const auto& path = static_cast<const GOClipPath&>(clip);
    state.SetMatrix(path.GetMatrix());
    // A clip path brings no paint of its own; the stroke is what makes it visible.
    state.SetStroked(true);
    shape = std::make_unique<GOPath>(path, state);
  } else if (clip.IsKind(GOObjectKind::kClipText)) {
    const auto& text = static_cast<const GOClipText&>(clip);
    text.ExportGraphicsState(state);
    shape = std::make_unique<GOText>(text, state);
  } else {
    return;  // the texts of a group have no outline of their own
  }
  shape->SetFlags(kGOVLastAdded);
  // The new shape is selected if the element was, so later steps on the selection include it.
  shape->CopySelection(element);
  element.GetParent()->InsertObjectNextTo(element, std::move(shape), false);
}

GOVEdit::Result GOVChangeReleaseMask::ChangeElement(GOElement& element) {
  const GOClipRef clip = element.GetClipping();
  // Show inserts the shapes into the parent of the element, so one without a parent can't be
  // handled.
  if (!clip || !element.GetParent()) return kUnchanged;
  Show(*clip, element);
  element.SetClipping({});
  return Changed();
}

const GOVRegistration<GOVChangeMakeMask> kRegisterChangeMakeMask;
const GOVRegistration<GOVChangeReleaseMask> kRegisterChangeReleaseMask;
