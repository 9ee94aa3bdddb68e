/*
 * Applies a matrix, chosen by the derived class, to each selected element and clip, and a common
 * one to annotations. The Change methods measure an object in the page's user space and pass its
 * box to Move, which takes the matrix from KeepCrops or else from FindMatrix, and hands the object
 * to a shared GOVChangeMatrix. KeepCrops has to run before anything on the page moves, as it
 * measures objects and clips where they lie. Prepare must have returned true before the mover is
 * used, for it is created there.
 */
#include "PDFObjectActions/fixes/geometry/GOVTransformObjects.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/lists/GOVChangeIsolateClippaths.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"

namespace {

// Selected elements that have a clip, each with the number of clips at the start that the one before has, too: where
// thousands lie in each other, only the others are worth a look.
class ClippedElements final : public GOVCollector {
 public:
  explicit ClippedElements(std::function<void(GOElement&, std::int32_t)> use)
      : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent), use_(std::move(use)) {}
  void BeginForm(GOForm& form) override { VisitElement(form); }
  void VisitElement(GOElement& element) override {
    const GOClipRef& clip = element.GetClipping();
    if (!element.IsSelected() || !clip) return;
    // BeginForm leads here as well, so an element that comes twice in a row is used once.
    if (std::exchange(last_, element.GetCreationNumber()) == element.GetCreationNumber()) return;
    const GOClipRef before = std::exchange(lastClip_, clip);
    // Only members of two plain groups can be compared; otherwise nothing counts as shared, and
    // all clips are looked at.
    const bool mayShare = before && before->IsPlainGroup() && clip->IsPlainGroup();
    use_(element, mayShare ? static_cast<const GOClippingGroup&>(*clip).CountCommonMembers(
                                 static_cast<const GOClippingGroup&>(*before))
                           : 0);
  }

 private:
  std::function<void(GOElement&, std::int32_t)> use_;
  std::uint32_t last_ = 0;
  GOClipRef lastClip_;
};

// Of a group, from the member `first` on.
void ForEachSelectedClip(const GOClippingObject& clip, std::int32_t first,
                         const std::function<void(const GOClippingObject&)>& use) {
  if (!clip.IsKind(GOObjectKind::kClippingGroup)) return clip.IsSelected() ? use(clip) : void();
  for (const GOClipRef& member : static_cast<const GOClippingGroup&>(clip).GetMembers(first))
    ForEachSelectedClip(*member, 0, use);
}

GRect MeasureWhole(GOElement& element) {
  const std::optional<GRect> group = GOVMeasureEndlessGroup(element);
  return group && !group->IsUnbounded() ? *group : element.GetBoundingBox(kGOUserSpace);
}

// Selected clips move by themselves. What is all hidden counts whole.
GRect MeasureInFrame(GOElement& element) {
  const GOClipRef& clip = element.GetClipping();
  // The empty box leads to the measure of the whole: a clip with a matrix of its own says nothing
  // about where the element will show.
  const GRect shown = clip && GOVHasSelectedClip(*clip) ? GRect() : GOVFormLimits::GetShown(element);
  return shown.IsEmpty() || shown.IsUnbounded() ? MeasureWhole(element) : shown;
}

}  // namespace

void GOVTransformObjects::ExpandInto(GOVisitorList& list) const {
  // Clips are isolated first, so that moving one for a selected object doesn't crop others
  // elsewhere.
  GOVScopes(list).Add(GOVChangeIsolateClippaths()).AddClone(*this);
}

void GOVTransformObjects::ExpandForWholeForms(GOVisitorList& list) const {
  GOVScopes scopes(list);
  scopes.Narrow(GOVSelectContentsFromForm());
  // The class is named to bypass virtual dispatch: an override of ExpandInto that calls this
  // method would otherwise call itself without end.
  GOVTransformObjects::ExpandInto(list);
  scopes.Pop();
}

void GOVTransformObjects::KeepCrops(GOPage& page) {
  cropped_.Reset();
  constexpr std::uint32_t kSeveral = 0;
  std::unordered_map<std::uint32_t, std::uint32_t> users;  // of each clip
  std::int32_t counted = 0;                                // so many at the start are known to have several users
  ClippedElements count([&](const GOElement& element, std::int32_t shared) {
    // Clips at the start may be skipped once two elements in a row had them. After [a, b, c], [a,
    // b, d] shares 2 but skips min(0, 2) = 0, which marks a and b as used by several. A third, [a,
    // b, e], skips min(2, 2) = 2 and looks at e alone.
    const std::int32_t first = std::min(std::exchange(counted, shared), shared);
    ForEachSelectedClip(*element.GetClipping(), first, [&](const GOClippingObject& clip) {
      std::uint32_t& user = users.try_emplace(clip.GetCreationNumber(), element.GetCreationNumber()).first->second;
      // Once set, kSeveral stays, as it differs from the number of every element that follows.
      if (user != element.GetCreationNumber()) user = kSeveral;
    });
  });
  page.Accept(count);
  // This needs a second pass, since a clip that seems to have one user may get another further
  // down the page.
  ClippedElements find([&](GOElement& element, std::int32_t shared) {
    std::vector<std::uint32_t> together{element.GetCreationNumber()};
    const GRect whole = MeasureWhole(element);
    GRect shown = whole, letters;  // letters that crop together show what is in any of them
    ForEachSelectedClip(*element.GetClipping(), shared, [&](const GOClippingObject& clip) {
      if (users[clip.GetCreationNumber()] != element.GetCreationNumber()) return;
      together.push_back(clip.GetCreationNumber());
      const GRect bounds = clip.GetBounds(kGOUserSpace);
      if (clip.IsKind(GOObjectKind::kClipPath)) {
        shown = GOVBounds::Cut(shown, bounds);
      } else {
        // Letters at 0 to 10 and 12 to 20 unite to 0 to 20, while cutting with one after the other
        // would leave nothing.
        GOVBounds::Unite(letters, bounds);
      }
    });
    // Without a clip of its own, the element gets no entry, and Move asks FindMatrix later.
    if (together.size() == 1) return;
    if (!letters.IsEmpty()) shown = GOVBounds::Cut(shown, letters);
    // What is all hidden stays so.
    const GMatrix matrix = FindMatrix(element, shown.IsEmpty() ? whole : shown);
    // A picture from 0 to 100 with its own clip from 20 to 60 gets the matrix for 20 to 60, and so
    // does the clip. With different matrices, another part of the picture would show.
    for (const std::uint32_t number : together) cropped_->emplace(number, matrix);
  });
  page.Accept(find);
}

void GOVTransformObjects::AfterPage() {
  mover_.Reset();
  cropped_.Reset();
}

bool GOVTransformObjects::Prepare(const GMatrix& found) {
  const GMatrix matrix = GOVTransformPage::WithoutCrumbs(found);
  // A matrix that can't be used or hardly differs from the identity ends here, so the object isn't
  // reported as changed.
  if (!GOVTransformPage::IsUsable(matrix) || GMatrix::IsClose(matrix, {})) return false;
  std::unique_ptr<GOVChangeMatrix>& mover = *mover_;
  if (!mover) {
    mover = std::make_unique<GOVChangeMatrix>();
    mover->EnableLogging(false);
    mover->SetTakesFrames(TakesFrames());
  }
  mover->SetMatrix(matrix);
  return true;
}

template <class Object>
GOVEdit::Result GOVTransformObjects::Move(Object& object, const GRect& box, Result (GOVChangeMatrix::*move)(Object&)) {
  const auto known = cropped_->find(object.GetCreationNumber());
  // The stored matrix goes first, or a clip would be placed by its own bounds and part from its
  // element.
  if (!Prepare(known != cropped_->end() ? known->second : FindMatrix(object, box))) return kUnchanged;
  GOVChangeMatrix& mover = **mover_;
  if (mover.IsHeldByMask()) return Failure(GOVChangeMatrix::kHeldByMask), kUnchanged;
  return Changed((mover.*move)(object));
}

GOVEdit::Result GOVTransformObjects::ChangeElement(GOElement& element) {
  return Move(element, TakesFrames() ? MeasureInFrame(element) : MeasureWhole(element),
              &GOVChangeMatrix::ChangeElement);
}

GOVEdit::Result GOVTransformObjects::ChangeClipPath(GOClipPath& path) {
  return Move(path, path.GetBounds(kGOUserSpace), &GOVChangeMatrix::ChangeClipPath);
}

GOVEdit::Result GOVTransformObjects::ChangeClipText(GOClipText& text) {
  return Move(text, text.GetBounds(kGOUserSpace), &GOVChangeMatrix::ChangeClipText);
}

GOVEdit::Result GOVTransformObjects::ChangeAnnotation(GOAnnotation& annotation) {
  // Where the content stays, so does what lies on it.
  if (GOPage* page = GOContextStack::GetCurrentPage()) page->RequireWholeContent();
  // The common matrix is the identity unless a derived class supplies one, so annotations stay
  // where each object has its own.
  return Prepare(FindCommonMatrix()) ? Changed((*mover_)->ChangeAnnotation(annotation)) : kUnchanged;
}
