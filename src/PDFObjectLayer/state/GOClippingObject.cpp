/*
 * Stores the members of a group as a chain of links that runs from the last to the first, so that
 * groups can share their beginnings and a copy costs one handle. Links are not relinked when a
 * group changes: it moves to another link and pushes new ones on top, while other groups stay on
 * theirs. In long chains some links also keep the common bounds of what lies below them. One
 * counter, raised when a watched clip changes, tells whether such kept values still hold.
 */
#include "PDFObjectLayer/state/GOClippingObject.h"

#include <algorithm>
#include <functional>
#include <unordered_map>

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOPlacedBox.h"
#include "PDFObjectLayer/state/GOSeenClips.h"

namespace {

constexpr GRect kUnclippedArea{-1e6, -1e6, 1e6, 1e6};
// Also the distance between links that keep a Common, and how far GetAt walks before it builds a
// table.
constexpr std::int32_t kLongestChainToWalk = 16;

// One counter for all chains: a change of one watched clip makes the kept values of unrelated
// groups stale too.
std::uint64_t changesOfWatchedClips = 0;

}  // namespace

// What the members of a chain have in common, as long as no watched clip changes.
struct GOClippingGroup::Common {
  void Add(const GOClippingObject& member) {
    bounds = bounds.Intersect(member.GetBounds(kGOContentSpace));
    isOneFigure = isOneFigure && member.IsOneFigure();
  }

  GRect bounds = GOPlacedBox::kEverywhere;  // in the coordinates of the content
  bool isOneFigure = true;
  // Taken when the collecting starts, so a change in the middle of it leaves the result stale, not
  // wrongly current.
  std::uint64_t changes = changesOfWatchedClips;
};

// One member and, through `below`, all before it. It never changes.
struct GOClippingGroup::Link final : GRefCount {
  Link(GSharedObject<Link> earlier, const GOClipRef& member)
      : below(std::move(earlier)),
        clip(member),
        first(below ? below->first : clip),
        count(below ? below->count + 1 : 1) {}
  // Without recursion: a chain may be as long as its content.
  ~Link() override {
    while (below && below->GetRefCount() == 1) below = GSharedObject<Link>(std::move(below->below));
  }

  GSharedObject<Link> below;
  GOClipRef clip;
  // Refers into the first link, which `below` keeps alive. It has to be declared after `below` and
  // `clip`, from which it is initialised.
  const GOClipRef& first;  // of the whole chain
  std::int32_t count;
  mutable std::unique_ptr<Common> common;  // only in one of kLongestChainToWalk
};

template <class F>
bool GOClippingGroup::AnyMember(F test) const {
  // The test must not change this group, as the walk holds bare pointers. An empty group gives
  // false, so the callers that negate both test and result get true for it.
  for (const Link* link = last_.Get(); link; link = link->below.Get()) {
    if (test(*link->clip)) return true;
  }
  return false;
}

// Any clip.

void GOClippingObject::MarkContentModified() {
  // Clearing the flag lets a run of changes count once; the next GetCommon that has to collect
  // sets it again.
  if (std::exchange(isWatched_, false)) ++changesOfWatchedClips;
  GOContentObject::MarkContentModified();
}

void GOClippingObject::Watch() const {
  isWatched_ = true;
  if (!IsKind(GOObjectKind::kClippingGroup)) return;
  // A member of an inner group reports its change to itself alone, not to the group, so it needs a
  // watch of its own.
  for (const GOClipRef& member : static_cast<const GOClippingGroup&>(*this).GetMembers()) member->Watch();
}

void GOClippingObject::Combine(GOClipRef& held, const GOClipRef& clip, GOContent* parent) {
  if (!held) {
    held = clip;
    if (parent) clip->SetParent(parent);
    return;
  }
  // A plain group with a single holder grows in place. Otherwise the result is a new group: held A
  // and clip B give A, B; if that is shared, adding C gives a new group A, B, C on the same two
  // links. A text group becomes one member, since its texts add up.
  if (!held->IsPlainGroup() || held->GetRefCount() > 1) {
    const auto group = held->IsPlainGroup() ? GMakeShared<GOClippingGroup>(static_cast<const GOClippingGroup&>(*held))
                                            : GMakeShared<GOClippingGroup>();
    if (!held->IsPlainGroup()) group->Push(held);
    // Qualified, to set the parent of the group alone; the virtual call would walk the whole
    // chain, though the members are already in place.
    group->GOContentObject::SetParent(held->GetParent());
    if (parent && parent != held->GetParent()) group->SetParent(parent);
    held = group;
  }
  static_cast<GOClippingGroup&>(*held).Append(clip);
}

GOClipRef GOClippingObject::MakeUnique() {
  if (GetRefCount() <= 1) return GOClipRef(this);
  GOCloneStrategyShallow strategy;
  return GOCloneShared(*this, strategy);
}

bool GOClippingObject::IntersectsClipArea(const GQuad& region, const GOClippingObject* clip) {
  if (!clip) return false;
  if (!clip->IsKind(GOObjectKind::kClippingGroup)) return clip->IntersectsArea(region);
  const auto& group = static_cast<const GOClippingGroup&>(*clip);
  const auto meets = [&](const GOClippingObject& member) { return IntersectsClipArea(region, &member); };
  // Each member of a plain group has to meet the region, but just one of a text group. Empty, the
  // first answers true and the second false.
  return clip->IsPlainGroup() ? !group.AnyMember(std::not_fn(meets)) : group.AnyMember(meets);
}

// Groups.

GOClippingGroup::GOClippingGroup() = default;

GOClippingGroup::GOClippingGroup(const GOClippingGroup& source) : GOClippingObject(source), last_(source.last_) {}

GOClippingGroup::GOClippingGroup(const GOClippingGroup& source, GOCloneStrategy& strategy)
    : GOClippingObject(source, strategy), last_(source.last_) {
  // The source's chain is taken over first, so that SetMembers can keep its links for as long as
  // the strategy hands back the same members.
  std::vector<GOClipRef> members = source.GetMembers();
  for (GOClipRef& member : members) member = strategy.CloneObject(member);
  SetMembers(members);
}

GOClippingGroup::~GOClippingGroup() = default;

std::unique_ptr<GOContentObject> GOClippingGroup::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOClippingGroup>(*this, strategy);
}

void GOClippingGroup::Accept(GOVisitor& visitor) {
  const GOClipRef alive(this);  // the visitor may take it from its last holder
  visitor.Guard([&] { visitor.VisitClippingGroup(*this); });
  VisitMembers(visitor);
  visitor.Guard([&] { visitor.EndClippingGroup(*this); });
}

void GOClippingGroup::VisitMembers(GOVisitor& visitor) {
  // Keeps the links alive for the bare pointers below, even if the visitor changes this group
  // meanwhile.
  const GSharedObject<Link> walked = last_;
  GOSeenClips* const seen = GOSeenClips::For(visitor);
  const std::uint32_t forgotten = seen ? seen->CountForgotten() : 0;
  std::vector<const Link*> links;
  // A link that was seen stands for all below it, so the walk can end there.
  for (const Link* link = walked.Get(); link && !(seen && seen->Contains(link)); link = link->below.Get())
    links.push_back(link);
  std::unordered_map<GOClipRef, GOClipRef> replacements;
  // The vector was filled from the last member, so taking from its back visits them in their
  // order.
  for (; !links.empty(); links.pop_back()) {
    const GOClipRef& member = links.back()->clip;
    if (last_ != walked && !AnyMember([&](const GOClippingObject& present) { return member == &present; })) continue;
    GOClipRef answer = visitor.GetProcessingStrategy().RegisterObject(member, visitor);
    if (answer != member) replacements.emplace(member, std::move(answer));
  }
  if (replacements.empty()) {
    // Links are recorded only when the walk was undisturbed: neither the group has changed nor has
    // `seen` forgotten anything since the start.
    if (!seen || last_ != walked || seen->CountForgotten() != forgotten) return;
    // Others may branch off anywhere.
    for (const GSharedObject<Link>* link = &walked; *link && !seen->Contains(link->Get()); link = &(*link)->below)
      seen->Add(*link);
    return;
  }
  // Read afresh, so that replacements apply to the members as the visitor left them. An empty
  // answer removes its member in SetMembers.
  std::vector<GOClipRef> members = GetMembers();
  for (GOClipRef& member : members) {
    const auto found = replacements.find(member);
    if (found == replacements.end()) continue;
    member = found->second;
    if (member && !member->GetParent()) member->SetParent(GetParent());
  }
  SetMembers(members);
  MarkContentModified();
}

void GOClippingGroup::SetParent(GOContent* parent) {
  GOClippingObject::SetParent(parent);
  for (const Link* link = last_.Get(); link; link = link->below.Get()) link->clip->SetParent(parent);
}

void GOClippingGroup::SetMarkedContentSequence(const GOMarkedContentSequence& sequence) {
  for (const GOClipRef& member : GetMembers()) member->SetMarkedContentSequence(sequence);
}

void GOClippingGroup::SetMarkedContentState(const GSharedObject<GOMarkedContentState>& state) {
  for (const GOClipRef& member : GetMembers()) member->SetMarkedContentState(state);
}

bool GOClippingGroup::IncludesClip(const GOClippingObject* other) const {
  if (!other || other == this) return true;
  if (!other->IsPlainGroup())
    return AnyMember([&](const GOClippingObject& member) { return member.IncludesClip(other); });
  const auto& group = static_cast<const GOClippingGroup&>(*other);
  const std::int32_t common = CountCommonMembers(group);
  // Members at the shared start need no test. For A, B, C against A, B, D just D is looked up, and
  // the order of the rest does not matter.
  for (const Link* link = group.last_.Get(); link && link->count > common; link = link->below.Get()) {
    if (!IncludesClip(link->clip.Get())) return false;
  }
  return true;
}

bool GOClippingGroup::IsEffective() const {
  return AnyMember([](const GOClippingObject& member) { return member.IsEffective(); });
}

GOClippingGroup::Common GOClippingGroup::GetCommon() const {
  std::vector<const Link*> unknown;
  const Link* link = last_.Get();
  // Goes down to the nearest link whose kept values are current, then the loop below adds the
  // later members on the way up.
  for (; link && !(link->common && link->common->changes == changesOfWatchedClips); link = link->below.Get())
    unknown.push_back(link);
  Common common = link ? *link->common : Common();
  // With 40 members this is 32: links 16 and 32 keep values, so members 1 to 32 must be watched.
  // The last 8 are collected anew on each call and need no watch.
  const std::int32_t kept = GetCount() - GetCount() % kLongestChainToWalk;
  for (; !unknown.empty(); unknown.pop_back()) {
    const Link& next = *unknown.back();
    if (next.count <= kept) next.clip->Watch();
    common.Add(*next.clip);
    if (next.count % kLongestChainToWalk == 0) next.common = std::make_unique<Common>(common);
  }
  return common;
}

GRect GOClippingGroup::GetBounds(GOBoundsMode mode) const {
  const GMatrix& toSpace = GOContextStack::GetMatrixToSpace(mode);
  GRect bounds = GOPlacedBox::kEverywhere;
  // Kept boxes are in content coordinates. A matrix that turns them would give a wider box than
  // the members give one by one, so then they are asked singly.
  if (GetCount() > kLongestChainToWalk && GOKeepsUpright(toSpace)) {
    bounds = GetCommon().bounds;
    if (!bounds.IsEmpty()) bounds.Transform(toSpace);
  } else {
    for (const Link* link = last_.Get(); link; link = link->below.Get())
      bounds = bounds.Intersect(link->clip->GetBounds(mode));
  }
  // Intersecting, rather than replacing, preserves a side that some member did limit.
  return bounds.IsUnbounded() ? kUnclippedArea.Intersect(bounds) : bounds;
}

bool GOClippingGroup::IsOneFigure() const {
  if (!IsPlainGroup() || !last_) return false;
  if (GetCount() > kLongestChainToWalk) return GetCommon().isOneFigure;
  return !AnyMember([](const GOClippingObject& member) { return !member.IsOneFigure(); });
}

bool GOClippingGroup::IntersectsRegion(const GQuad& region, bool interior) const {
  return !AnyMember([&](const GOClippingObject& member) { return !member.IntersectsRegion(region, interior); });
}

// The members.

std::int32_t GOClippingGroup::GetCount() const { return last_ ? last_->count : 0; }

const GOClipRef& GOClippingGroup::GetAt(std::int32_t index) const {
  const Link* link = last_.Get();
  if (index == 0) return link->first;
  // With 40 members, index 30 is ten steps or fewer from the end and is walked to; index 5 uses
  // the table.
  if (link->count - index <= kLongestChainToWalk) {
    while (link->count > index + 1) link = link->below.Get();
    return link->clip;
  }
  if (unfolded_.empty()) {
    unfolded_.resize(static_cast<std::size_t>(link->count));
    // Bare pointers, valid while last_ holds this chain; Push and SetMembers therefore clear the
    // table.
    for (; link; link = link->below.Get()) unfolded_[link->count - 1] = link;
  }
  return unfolded_[index]->clip;
}

std::vector<GOClipRef> GOClippingGroup::GetMembers(std::int32_t first) const {
  std::vector<GOClipRef> members(static_cast<std::size_t>(std::max(GetCount() - first, 0)));
  for (const Link* link = last_.Get(); link && link->count > first; link = link->below.Get()) {
    // Filled from the back: of 5 members from index 3 on, link 5 goes to slot 1 and link 4 to slot
    // 0.
    members[link->count - 1 - first] = link->clip;
  }
  return members;
}

std::int32_t GOClippingGroup::CountCommonMembers(const GOClippingGroup& other) const {
  std::int32_t common = std::min(GetCount(), other.GetCount());
  if (common == 0) return 0;
  const Link *mine = last_.Get(), *theirs = other.last_.Get();
  while (mine->count > common) mine = mine->below.Get();
  while (theirs->count > common) theirs = theirs->below.Get();
  // With both chains cut to the same length, meeting the same link proves the rest equal. Each
  // difference lowers the result, so the earliest decides: A, B, C against A, X, C gives 1.
  for (; mine != theirs; mine = mine->below.Get(), theirs = theirs->below.Get()) {
    if (mine->clip != theirs->clip) common = mine->count - 1;
  }
  return common;
}

// Sets no parent and marks nothing; the callers see to that.
void GOClippingGroup::Push(const GOClipRef& clip) {
  last_ = GMakeShared<Link>(last_, clip);
  unfolded_.clear();
}

// Keeps the links of the members that stay at the start; empty handles are left out.
void GOClippingGroup::SetMembers(const std::vector<GOClipRef>& members) {
  Link* kept = last_.Get();
  for (const Link* link = kept; link; link = link->below.Get()) {
    const auto index = static_cast<std::size_t>(link->count - 1);
    // Each mismatch moves `kept` below it, which leaves the longest unchanged start. From A, B, C,
    // D to A, empty, C, D it is the link of A, and C and D get new links.
    if (index >= members.size() || members[index] != link->clip) kept = link->below.Get();
  }
  last_ = GSharedObject<Link>(kept);
  unfolded_.clear();
  for (auto member = members.begin() + GetCount(); member != members.end(); ++member) {
    if (*member) Push(*member);
  }
}

void GOClippingGroup::Append(const GOClipRef& clip) {
  clip->SetParent(GetParent());
  Push(clip);
  MarkContentModified();
}

void GOClippingGroup::SetAt(std::int32_t index, const GOClipRef& clip) {
  std::vector<GOClipRef> members = GetMembers();
  if (std::exchange(members[index], clip) == clip) return;
  SetMembers(members);
  MarkContentModified();
}

bool GOClippingGroup::Remove(const GOClippingObject& clip) {
  std::vector<GOClipRef> members = GetMembers();
  // From the end, so of a clip that is there twice the later one goes: A, B, A becomes A, B.
  for (auto member = members.rbegin(); member != members.rend(); ++member) {
    if (*member == &clip) {
      member->Reset();
      SetMembers(members);
      MarkContentModified();
      return true;
    }
    // The inner group is changed in place and marks itself, so its other holders see the removal
    // too.
    if ((*member)->IsKind(GOObjectKind::kClippingGroup) && static_cast<GOClippingGroup&>(**member).Remove(clip))
      return true;
  }
  return false;
}
