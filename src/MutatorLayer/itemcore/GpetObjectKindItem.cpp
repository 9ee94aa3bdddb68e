/*
 * Puts the check or the fix of a derived class behind a selection of the chosen objects, and
 * writes the fix only while its switch is on.
 */
#include "MutatorLayer/itemcore/GpetObjectKindItem.h"

GpetObjectKindItem::GpetObjectKindItem(std::int32_t id, GpetIdentity card, const Facts& facts)
    : GpetProfileItem(id, std::move(card)),
      facts_(facts),
      objects_(this, facts.objectsTag, "Objects", "textAndLineArt images all", kAllObjects, facts.oldObjects),
      fix_(this, facts.fixTag, "Fix", false, facts.oldFix) {}

void GpetObjectKindItem::CreateFixes(const GmProfile&, GpetList& list) const {
  if (fix_) CreateFix(list, GpetSelectObjectKindToFix(list, *objects_));
}

void GpetObjectKindItem::Describe(GpetItemDescription& lines) const {
  GpetDescribeScopeChoice(facts_.heading, objects_, fix_, facts_.repair, lines);
}

bool GpetObjectKindItem::IsMatchedBy(const GpetOther& other) const {
  const Objects theirs = objects_.Of(other);
  // A check of all objects also reports what a check of one kind finds, but not the reverse. Equal
  // choices are left to Matches.
  return objects_ == kAllObjects && (theirs == kTextAndLineArt || theirs == kImages);
}
