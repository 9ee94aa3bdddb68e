#pragma once

#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"

// The base of the items that look at a setting of the graphics state in text and line art, in images, or in all
// objects, and can remove it there:
//   GpetItem({.name = kName, …}, Facts{16016, 16007, 16017, 16204, kHeading, kRemove})
class GpetObjectKindItem : public GpetProfileItem {
 protected:
  enum Objects : std::int32_t { kTextAndLineArt, kImages, kAllObjects };
  struct Facts {
    std::int32_t objectsTag, oldObjects, fixTag, oldFix;
    GText heading, repair;  // the lines of the description; the second takes the objects
  };

  GpetObjectKindItem(std::int32_t id, GpetIdentity card, const Facts& facts);

  // Behind a selection of the objects.
  virtual void CreateCheck(GpetList& list, GOVPurpose purpose) const = 0;
  virtual void CreateFix(GpetList& list, GOVPurpose purpose) const = 0;

  void CreateFixes(const GmProfile&, GpetList& list) const override;
  void Describe(GpetItemDescription& lines) const override;

 private:
  const Facts facts_;

 protected:
  GpetChoice<Objects> objects_;
  GpetBool fix_;

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const final {
    CreateCheck(list, GpetSelectObjectKind(list, *objects_));
  }
  bool Matches(const GpetOther& other) const final { return objects_.IsSameIn(other); }
  bool IsMatchedBy(const GpetOther& other) const final;
};
