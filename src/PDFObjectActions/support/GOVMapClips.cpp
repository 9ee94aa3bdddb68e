/*
 * Rebuilds, copies and examines clips, which may be groups nested in groups. GOVMapClips is the
 * base for copying: it replaces members and keeps the group itself where nothing changed. It and
 * GOVSurroundClips both remember their last group, so that a group that only adds members to it
 * costs no more than the added ones. GOVSharedClipCopies saves work in another way, with a table
 * of finished copies for one matrix.
 */
#include "PDFObjectActions/support/GOVMapClips.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"

// The clip must be there and be a clipping group, as it is cast without a test.
GOClipRef GOVMapClips(const GOClipRef& group, const std::function<GOClipRef(const GOClipRef&)>& map,
                      GOVMappedClips* last) {
  const auto& whole = static_cast<const GOClippingGroup&>(*group);
  const auto* earlier = last && group->IsPlainGroup() ? static_cast<GOClippingGroup*>(last->group.Get()) : nullptr;
  // It has grown if it shares all members of the last group. After A, B with the answer A', B', a
  // group A, B, C has 2 in common with a group of 2: only C is mapped, and its result is appended
  // to a copy of A', B'.
  const bool hasGrown = earlier && whole.CountCommonMembers(*earlier) == earlier->GetCount();
  const std::vector<GOClipRef> members = whole.GetMembers(hasGrown ? earlier->GetCount() : 0);
  std::vector<GOClipRef> mapped;
  for (const GOClipRef& member : members) mapped.push_back(map(member));

  GOClipRef result = group;
  // Even if the new members stay as they are, the group must be rebuilt when the part taken from
  // the last answer was changed.
  if (mapped != members || (hasGrown && last->mapped != last->group)) {
    if (group->IsPlainGroup()) {
      const auto copy = hasGrown ? GMakeShared<GOClippingGroup>(static_cast<const GOClippingGroup&>(*last->mapped))
                                 : GMakeShared<GOClippingGroup>();
      copy->GOContentObject::SetParent(group->GetParent());
      copy->CopySelection(*group);
      for (const GOClipRef& member : mapped) copy->Append(member);
      result = copy;
    } else {
      // A group of another kind keeps that kind by being cloned. It never counts as grown, so the
      // mapped members begin at 0 and i is the right place for each.
      GOCloneStrategyShallow shallow;
      result = GOCloneShared(*group, shallow);
      for (std::size_t i = 0; i < mapped.size(); ++i)
        static_cast<GOClippingGroup&>(*result).SetAt(static_cast<std::int32_t>(i), mapped[i]);
    }
  }
  // Kept also when nothing changed, so the next group in the row can build on this one. Other
  // kinds of groups leave the last answer alone.
  if (last && group->IsPlainGroup()) *last = {group, result};
  return result;
}

std::vector<GOClipRef> GOVGetClips(const GOClipRef& clip, bool apart) {
  if (!clip) return {};
  return apart && clip->IsPlainGroup() ? static_cast<const GOClippingGroup&>(*clip).GetMembers() : std::vector{clip};
}

bool GOVHasSelectedClip(const GOClippingObject& clip) {
  if (clip.IsSelected() || !clip.IsKind(GOObjectKind::kClippingGroup)) return clip.IsSelected();
  return std::ranges::any_of(static_cast<const GOClippingGroup&>(clip).GetMembers(),
                             [](const GOClipRef& member) { return GOVHasSelectedClip(*member); });
}

// In a plain group each member has to let the box through, and `counts` is asked about the
// members, not about the group. An empty group lets all through.
bool GOVShowsAllOf(const GOClippingObject& clip, const GRect& box,
                   const std::function<bool(const GOClippingObject&)>& counts) {
  constexpr std::int32_t kLongOutline = 200;
  if (clip.IsPlainGroup()) {
    const auto& group = static_cast<const GOClippingGroup&>(clip);
    return group.GetCount() > kLongOutline || std::ranges::all_of(group.GetMembers(), [&](const GOClipRef& member) {
             return GOVShowsAllOf(*member, box, counts);
           });
  }
  if (counts && !counts(clip)) return true;
  const auto* const path = dynamic_cast<const GOClipPath*>(&clip);
  // For a clip that is no path, such as text, nothing is worked out, and the box counts as
  // cropped.
  if (!path) return false;
  if (path->GetNodeCount() > kLongOutline) return true;
  // All subpaths are tested as one path, since the fill mode decides over them together: a second
  // outline may cut a hole into the first.
  std::vector<const GPathData*> segments;
  for (std::int32_t i = 0; i < path->GetSubPathCount(); ++i)
    segments.push_back(&path->GetSubPathAt(i).GetSegmentData());
  GQuad quad;
  GQuad::FromRect(quad, GOVBoxTests::WithoutEdge(box));  // what lies along the outline isn't cropped
  return GOPathHoldsQuad({segments, path->GetMatrix(), path->GetFillMode(), nullptr}, quad);
}

GOClipRef GOVCopyClip(const GOClipRef& clip, const GMatrix& matrix) {
  if (clip->IsKind(GOObjectKind::kClippingGroup))
    return GOVMapClips(clip, [&](const GOClipRef& member) { return GOVCopyClip(member, matrix); });
  GOCloneStrategyShallow shallow;
  const GOClipRef copy = GOCloneShared(*clip, shallow);
  if (copy->IsKind(GOObjectKind::kClipPath)) {
    auto& path = static_cast<GOClipPath&>(*copy);
    // The clip's own matrix comes first and the new one after it. The other way round, the move
    // would be scaled and turned by the clip's matrix.
    path.SetMatrix(path.GetMatrix().Then(matrix));
  } else if (copy->IsKind(GOObjectKind::kClipText)) {
    auto& text = static_cast<GOClipText&>(*copy);
    text.SetMatrix(text.GetMatrix().Then(matrix));
  }
  return copy;
}

GOClipRef GOVSharedClipCopies::Copy(const GOClipRef& clip, const GMatrix& matrix) {
  // The key doesn't include the matrix, so copies made with another one must go. Sharing therefore
  // pays only while calls in a row have the same matrix.
  if (matrix_ != matrix) copies_.clear();
  matrix_ = matrix;
  GOClipRef& copy = copies_[clip->GetCreationNumber()];
  if (!copy) copy = GOVCopyClip(clip, matrix);
  return copy;
}

GOVSurroundClips::GOVSurroundClips(const GOClipRef& limit) : limit_(limit) {
  // A limit that is a plain group is taken apart, so its members stand directly before those of
  // the element.
  for (const GOClipRef& member : GOVGetClips(limit)) alone_->Append(member);
}

void GOVSurroundClips::operator()(GOElement& element) {
  const GOClipRef clip = element.GetClipping();
  if (!clip) return element.AddClipping(limit_);
  const auto* group = clip->IsPlainGroup() ? static_cast<const GOClippingGroup*>(clip.Get()) : nullptr;
  // With limit L, clips A, B gave L, A, B. If A, B, C comes next, that result is copied and only C
  // is appended.
  const bool hasGrown = group && last_ && group->CountCommonMembers(*last_) == last_->GetCount();
  // Always a new group, because an element already uses the surrounded one as its clip and must
  // not get further members.
  const auto own = GMakeShared<GOClippingGroup>(hasGrown ? *surrounded_ : *alone_);
  own->GOContentObject::SetParent(element.GetParent());
  for (const GOClipRef& member : group ? group->GetMembers(hasGrown ? last_->GetCount() : 0) : std::vector{clip})
    own->Append(member);
  if (group) {
    // The reference keeps the original group alive for the next comparison, even after the element
    // has given it up.
    last_ = GSharedObject<const GOClippingGroup>(group);
    surrounded_ = own;
  }
  element.SetClipping(own);
}
