#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContentObject.h"

class GOClippingObject;
using GOClipRef = GSharedObject<GOClippingObject>;

// What limits where elements paint: a GOClipPath, a GOClipText or a group of such. It is counted, and shared by all
// elements that are drawn under it: a change shows in every one of them, unless its holder takes MakeUnique first. Its
// parent is the content of those elements, never a group. Make one with GMakeShared, copy one with GOCloneShared.
class GOClippingObject : public GOContentObject, public GRefCount {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOContentObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kClippingObject);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void MarkContentModified() override;
  // A group whose members all clip, as against one of texts.
  bool IsPlainGroup() const {
    return IsKind(GOObjectKind::kClippingGroup) && !IsKind(GOObjectKind::kTextClippingGroup);
  }

  // Narrows what `held` lets through by one more clip: it becomes that clip, or a plain group that ends with it. Those
  // who share the old one keep it. New groups get the parent, or without one that of the clip held.
  static void Combine(GOClipRef& held, const GOClipRef& clip, GOContent* parent = nullptr);
  // Itself when it has one holder at most, else a copy that shares the members.
  GOClipRef MakeUnique();
  // Whether the other one, which may be null, is a part of this clip: by identity, not by shape.
  virtual bool IncludesClip(const GOClippingObject* other) const { return !other || other == this; }
  // False for groups that hold nothing but groups.
  virtual bool IsEffective() const { return true; }

  virtual GRect GetBounds(GOBoundsMode mode) const = 0;
  // Whether what it lets through of a box is what that has in common with its bounds: they may hold several figures or
  // texts, with nothing between them.
  virtual bool IsOneFigure() const { return false; }
  // Whether its outline, as a line one unit wide, or with `interior` also its area meets a quad in the coordinates of
  // its content. A plain group answers true when each member does, so it may where their common area does not.
  virtual bool IntersectsRegion(const GQuad& region, bool interior) const = 0;
  bool Intersects(const GQuad& region) const { return IntersectsRegion(region, false); }
  // The same for the area alone; false for no clip.
  static bool IntersectsClipArea(const GQuad& region, const GOClippingObject* clip);

 protected:
  GOClippingObject() = default;
  GOClippingObject(const GOClippingObject&) = default;
  GOClippingObject(const GOClippingObject& source, GOCloneStrategy& strategy) : GOContentObject(source, strategy) {}

  // IntersectsClipArea of a clip that is no group.
  virtual bool IntersectsArea(const GQuad& region) const { return IntersectsRegion(region, true); }

 private:
  friend class GOClippingGroup;

  // Groups that keep something about a member watch it: its next change makes all that they keep stale.
  void Watch() const;

  mutable bool isWatched_ = false;
};

// Clips that follow each other; together they let through what each of them does. Groups that grew from one another
// share their common members as a chain, so a page with many nested clips takes memory for each only once. Long chains
// keep what their members have in common, until one of these changes. Every change marks the content as modified.
class GOClippingGroup : public GOClippingObject {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOClippingObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kClippingGroup);

  GOClippingGroup();
  // The members go through the strategy's CloneObject.
  GOClippingGroup(const GOClippingGroup& source, GOCloneStrategy& strategy);
  // With the same members.
  GOClippingGroup(const GOClippingGroup& source);
  ~GOClippingGroup() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
  // These three go to the members too; marked content to them alone.
  void SetParent(GOContent* parent) override;
  void SetMarkedContentSequence(const GOMarkedContentSequence& sequence) override;
  void SetMarkedContentState(const GSharedObject<GOMarkedContentState>& state) override;

  // Also when it includes every member of another plain group.
  bool IncludesClip(const GOClippingObject* other) const override;
  bool IsEffective() const override;
  // What the boxes of the members have in common; a million units each way where none limits it.
  GRect GetBounds(GOBoundsMode mode) const override;
  bool IsOneFigure() const override;
  bool IntersectsRegion(const GQuad& region, bool interior) const override;

  std::int32_t GetCount() const;
  // 0 <= index < count; valid until the next change.
  const GOClipRef& GetAt(std::int32_t index) const;
  // Those from the index on, in their order. Better than GetAt for a loop: the group keeps no table for it.
  std::vector<GOClipRef> GetMembers(std::int32_t first = 0) const;
  // How many members at the start are the same in both groups; quick where one grew from the other.
  std::int32_t CountCommonMembers(const GOClippingGroup& other) const;
  // The clip gets the group's parent.
  void Append(const GOClipRef& clip);
  void SetAt(std::int32_t index, const GOClipRef& clip);
  // Also from a group among the members; false when it is nowhere.
  bool Remove(const GOClippingObject& clip);

 protected:
  // Each once a page, and the group takes what replaces them. A member that was removed meanwhile is passed over.
  void VisitMembers(GOVisitor& visitor);

 private:
  friend class GOClippingObject;
  struct Common;
  struct Link;

  // From the last member to the first.
  template <class F>
  bool AnyMember(F test) const;
  Common GetCommon() const;
  void Push(const GOClipRef& clip);
  void SetMembers(const std::vector<GOClipRef>& members);

  GSharedObject<Link> last_;
  mutable std::vector<const Link*> unfolded_;  // for GetAt in long chains
};
