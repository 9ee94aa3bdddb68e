/*
 * Separates the clips of selected elements from those of unselected ones. VisitElement asks
 * IsolatedClipping for the clip that belongs to the element's state: the first state to meet a
 * clip keeps the original, and the other gets a copy if the clip has a selection. EndPage then
 * deselects what is left to the unselected elements and drops the maps.
 */
#include "PDFObjectActions/support/lists/GOVChangeIsolateClippaths.h"

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

void DeselectForGood(GOObject& object) {
  if (!object.IsSelected()) return;
  // This toggles, so without the test above it would select what was not selected.
  object.InvertSelection();
  object.ClearFlags(kGOVSelectedByUser);
}

bool HasSelection(const GOClippingObject& clip) {
  if (clip.IsSelected() || !clip.IsKind(GOObjectKind::kClipPath)) return clip.IsSelected();
  const auto& path = static_cast<const GOClipPath&>(clip);
  // Subpaths can be selected while their path is not; they are looked at only where the path is
  // already split.
  for (std::int32_t i = 0; path.IsSplit() && i < path.GetSubPathCount(); ++i) {
    if (path.GetSubPathAt(i).IsSelected()) return true;
  }
  return false;
}

void DeselectClip(GOClippingObject& clip) {
  DeselectForGood(clip);
  if (!clip.IsKind(GOObjectKind::kClipPath)) return;
  auto& path = static_cast<GOClipPath&>(clip);
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) DeselectForGood(path.GetSubPathAt(i));
}

}  // namespace

GOVChangeIsolateClippaths::GOVChangeIsolateClippaths()
    : GOVClass({.name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kPageContent | GOVKinds::kFormContent}) {
  SetFailureMode(GrWarningLevel::kIgnore);
}

GOClipRef GOVChangeIsolateClippaths::IsolatedClipping(const GOClipRef& clip, bool selected) {
  ByState& known = (*clips_)[clip->GetCreationNumber()];
  if (known[selected]) return known[selected];

  GOClipRef own = clip;
  if (clip->IsKind(GOObjectKind::kClippingGroup)) {
    // Each member is isolated by itself, and mapped groups are kept apart by state, so that the
    // two sides do not meet again in one group.
    own = GOVMapClips(
        clip, [&](const GOClipRef& member) { return IsolatedClipping(member, selected); }, &(*groups_)[selected]);
  } else if (known[!selected] && HasSelection(*clip)) {
    GOCloneStrategyShallow shallow;
    own = GOCloneShared(*clip, shallow);
  }
  // Later elements in the same state get this very clip, so they go on sharing.
  return known[selected] = own;
}

void GOVChangeIsolateClippaths::VisitElement(GOElement& element) {
  const GOClipRef clip = element.GetClipping();
  if (!clip) return;
  const GOClipRef own = IsolatedClipping(clip, element.IsSelected());
  if (own == clip) return;
  own->SetParent(element.GetParent());
  element.SetClipping(own);
}

// Only now: until here the originals pass their selection on to the copies.
void GOVChangeIsolateClippaths::EndPage(GOPage&) {
  for (const auto& [number, known] : *clips_) {
    // Only clips that were really separated lose their selection. One met in a single state, or
    // still shared because it had no selection, is left alone.
    if (known[false] && known[true] && known[false] != known[true]) DeselectClip(*known[false]);
  }
  AfterPage();
}
