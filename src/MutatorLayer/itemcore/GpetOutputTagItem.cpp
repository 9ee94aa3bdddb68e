/*
 * Checks and sets ICC tags on objects by the rule of the item and the colour management of the
 * same profile. Checks and fixes both load the colour management item first, ask whether it
 * converts this kind of object, and only then fetch the output profiles from it.
 */
#include "MutatorLayer/itemcore/GpetOutputTagItem.h"

#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"

namespace {

const GText kHaveNoTag{201711, "are not tagged with an ICC profile"};
const GText kHaveOtherTag{201712, "are not tagged with the output profile"};

}  // namespace

GpetOutputTagItem::GpetOutputTagItem(std::int32_t id, GpetIdentity card, bool forImages, const Keys& keys,
                                     const GText& heading, const GText& fixLine)
    : GpetProfileItem(id, std::move(card)),
      forImages_(forImages),
      heading_(heading),
      fixLine_(fixLine),
      rule_(this, keys.rule, "MustHave", "anyProfile outputProfile", kAnyProfile, keys.oldRule),
      fix_(this, keys.fix, "Fix", false, keys.oldFix) {}

GpetOutputProfiles GpetOutputTagItem::GetProfiles(const GmProfile& profile, const GpetProfileItem& management) const {
  return GpetGetOutputProfiles(forImages_, [&](std::int32_t tag) {
    // The tag is resolved for this profile before it is read, as the parameter in use can differ
    // from the one asked for.
    return management.GetICCProfile(GpetResolveColorManagementParameter(profile, tag));
  });
}

bool GpetOutputTagItem::Converts(const GmProfile& profile, const GpetProfileItem& management) const {
  constexpr std::int32_t kForImages = GpetColorTags::kEnabled + GpetColorTags::kForImages;
  // Only the switch for images needs resolving. Other objects go by the general one.
  return management.Get<bool>(forImages_ ? GpetResolveColorManagementParameter(profile, kForImages)
                                         : GpetColorTags::kEnabled);
}

void GpetOutputTagItem::CreateChecks(const GmProfile& profile, GpetList& list) const {
  const auto management = GpetLoadOnlyItem(kGpetColorManagement, profile);
  if (!management) return;
  // Tests for the other rule, so a stored value that is neither of the two is checked like
  // kAnyProfile.
  if (rule_ != kOutputProfile) {
    GpetCheckTags(list, forImages_, /*mustHaveOne=*/true);
  } else if (Converts(profile, *management)) {
    // Without a conversion there is no output profile to compare with, and this rule then checks
    // nothing.
    GpetCheckOutputTags(list, forImages_, GetProfiles(profile, *management));
  }
}

void GpetOutputTagItem::CreateFixes(const GmProfile& profile, GpetList& list) const {
  const auto management = GpetLoadOnlyItem(kGpetColorManagement, profile);
  if (!fix_ || !management) return;
  const bool converts = Converts(profile, *management);
  // Without a conversion the step gets empty output profiles. Tags that are already there are
  // replaced only under the output rule, because the other one is content with any profile.
  GpetSetOutputTags(list, forImages_, converts ? GetProfiles(profile, *management) : GpetOutputProfiles(),
                    /*replace=*/rule_ == kOutputProfile);
}

void GpetOutputTagItem::Describe(GpetItemDescription& lines) const {
  lines.Check(heading_);
  if (const GText rule = rule_.Pick({kHaveNoTag, kHaveOtherTag}); rule) lines.Check(rule);
  lines.FixIf(fix_, fixLine_);
}

// Neither rule covers the other: a color for which there is no output profile, such as a spot color, needs no tag.
bool GpetOutputTagItem::Matches(const GpetOther& other) const {
  // Two items that share a value outside the enumeration don't match.
  if (!rule_.IsSameIn(other) || (rule_ != kAnyProfile && rule_ != kOutputProfile)) return false;
  // What the output rule demands depends on the colour management, so that has to agree between
  // the two profiles. For kAnyProfile it plays no part.
  return rule_ == kAnyProfile || GpetCompareColorManagement(forImages_, other.ownProfile, other.profile);
}
