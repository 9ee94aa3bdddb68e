/*
 * Carries out the check, the two optional fixes and the description for a derived item, all from
 * the Facts its constructor passes. Check and fixes get the same facts_.objects and so deal with
 * the same kind of object.
 */
#include "MutatorLayer/itemcore/GpetTransparentObjectsItem.h"

#include "MutatorLayer/items/GpetRepairTexts.h"

GpetTransparentObjectsItem::GpetTransparentObjectsItem(std::int32_t id, GpetIdentity card, const Facts& facts)
    : GpetProfileItem(id, std::move(card)),
      facts_(facts),
      remove_(this, facts.removeTag, "Fix", false, facts.oldRemove),
      changeOverprint_(this, facts.overprintTag, facts.overprintName, false, facts.oldOverprint) {}

void GpetTransparentObjectsItem::CreateChecks(const GmProfile&, GpetList& list) const {
  GpetCheckTransparentObjects(list, facts_.objects);
}

void GpetTransparentObjectsItem::CreateFixes(const GmProfile& profile, GpetList& list) const {
  // Only the profile's general switch is tested here; remove_ and changeOverprint_ are handed on
  // even when both are off.
  if (GpetIsSwitchOn(profile, kGpetTransparency, kGpetTransparencyFix)) return;
  GpetFixTransparentObjects(list, facts_.objects, remove_, changeOverprint_);
}

void GpetTransparentObjectsItem::Describe(GpetItemDescription& lines) const {
  lines.Check(facts_.problem);
  lines.FixIf(remove_, GpetRepairText::kRemoveTransparency);
  lines.FixIf(changeOverprint_, facts_.overprintRepair);
}
