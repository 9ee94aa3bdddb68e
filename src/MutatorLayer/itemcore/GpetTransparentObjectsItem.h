#pragma once

#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"

// The base of the items that report transparent objects with another property, and can make them opaque or change
// their overprint. Their fixes give way to that of the item for all transparency.
class GpetTransparentObjectsItem : public GpetProfileItem {
 protected:
  struct Facts {
    std::int32_t removeTag, oldRemove, overprintTag, oldOverprint;
    const char* overprintName;
    GpetTransparentObjects objects;
    GText problem, overprintRepair;
  };

  GpetTransparentObjectsItem(std::int32_t id, GpetIdentity card, const Facts& facts);

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const final;
  void CreateFixes(const GmProfile& profile, GpetList& list) const final;
  void Describe(GpetItemDescription& lines) const final;

  const Facts facts_;
  GpetBool remove_, changeOverprint_;
};
