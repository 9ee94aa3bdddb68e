/*
 * Selects clips from what is selected, elements with a clip, and clip groups whose members are all
 * selected. The first selector walks the whole page as it begins and notes creation numbers, which
 * later answer for each clip. The third passes the selection on and judges a group at its end,
 * when its members have had their answers.
 */
#include "PDFObjectActions/selectors/structure/GOVSelectClips.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

class GOVGatherClipsOfSelectedObjects final : public GOVCollector {
 public:
  explicit GOVGatherClipsOfSelectedObjects(std::unordered_set<std::uint32_t>& clips)
      : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent), clips_(clips) {}

  void VisitElement(GOElement& element) override {
    if (element.IsSelected() && element.GetClipping()) AddClipTree(element.GetClipping());
  }

 private:
  void AddClipTree(const GOClipRef& clip) {
    // A number that is already in the set ends the descent, since its members went in with it.
    if (!clips_.insert(clip->GetCreationNumber()).second || !clip->IsKind(GOObjectKind::kClippingGroup)) return;
    const auto& group = static_cast<const GOClippingGroup&>(*clip);
    const std::int32_t known = last_ ? group.CountCommonMembers(static_cast<const GOClippingGroup&>(*last_)) : 0;
    for (const GOClipRef& member : group.GetMembers(known)) AddClipTree(member);
    // Set only after the members are added, because nested groups replace it on the way.
    last_ = clip;
  }

  GOClipRef last_;  // a group whose members are all known: the next one mostly grew from it
  std::unordered_set<std::uint32_t>& clips_;
};

}  // namespace

bool GOVSelectClipIfObjectSelected::SelectBeginPage(GOPage& page) {
  clips_.Reset();
  GOVGatherClipsOfSelectedObjects gatherer(*clips_);
  page.Accept(gatherer);
  return false;
}

bool GOVSelectClipIfObjectSelected::SelectClippingObject(GOClippingObject& clip) {
  return clips_->contains(clip.GetCreationNumber());
}

bool GOVSelectClippedObjects::SelectElement(GOElement& element) { return static_cast<bool>(element.GetClipping()); }

bool GOVSelectCompleteClippingGroup::SelectObject(GOObject& object) { return object.IsSelected(); }

bool GOVSelectCompleteClippingGroup::SelectEndClippingGroup(GOClippingGroup& group) {
  // With two of A, B, C selected at the start, A, B, C, D has 3 known members and stays at 2, so D
  // is not looked at. A, B, E has 2 known ones, so the count goes on at E.
  const std::int32_t known = last_->group ? group.CountCommonMembers(*last_->group) : 0;
  std::int32_t selected = std::min(known, last_->selected);
  if (selected == known) {
    for (const GOClipRef& member : group.GetMembers(known)) {
      if (!member->IsSelected()) break;
      ++selected;
    }
  }
  *last_ = {GSharedObject<const GOClippingGroup>(&group), selected};
  return selected > 0 && selected == group.GetCount();
}

const GOVRegistration<GOVSelectClippedObjects> kRegisterSelectClippedObjects;
