#include "MutatorLayer/itemcore/GpetOutputTagItem.h"

#include <vector>

#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/colour/GOVCheckICCTag.h"
#include "PDFObjectActions/fixes/colour/GOVChangeICCTagColor.h"

namespace {

const GText kHaveNoTag{201711, "are not tagged with an ICC profile"};
const GText kHaveOtherTag{201712, "are not tagged with the output profile"};

struct OutputProfile {
  GOVChangeICCTagColor::Family family;
  GCICCProfileRef icc;
};

// The target profile of each family, or else its source profile. Those that have none are left out: nothing can be said
// of their colours.
std::vector<OutputProfile> GetOutputProfiles(const GmProfile& profile, const GpetProfileItem& management,
                                             bool forImages) {
  constexpr GOVChangeICCTagColor::Family kFamilies[] = {GOVChangeICCTagColor::kGray, GOVChangeICCTagColor::kRGB,
                                                        GOVChangeICCTagColor::kCMYK, GOVChangeICCTagColor::kLab};
  std::vector<OutputProfile> profiles;
  std::int32_t source = GpetColorTags::kFirstProfile + (forImages ? GpetColorTags::kForImages : 0);
  for (const auto family : kFamilies) {
    for (const std::int32_t tag : {source + 1, source}) {
      const auto icc = management.GetICCProfile(GpetResolveColorManagementParameter(profile, tag));
      if (!icc) continue;
      profiles.push_back({family, icc});
      break;
    }
    source += 2;
  }
  return profiles;
}

}  // namespace

GpetOutputTagItem::GpetOutputTagItem(std::int32_t id, GpetIdentity card, bool forImages, const Keys& keys,
                                     const GText& heading, const GText& fixLine)
    : GpetProfileItem(id, std::move(card)),
      forImages_(forImages),
      heading_(heading),
      fixLine_(fixLine),
      rule_(this, keys.rule, "MustHave", "anyProfile outputProfile", kAnyProfile, keys.oldRule),
      fix_(this, keys.fix, "Fix", false, keys.oldFix) {}

void GpetOutputTagItem::Select(GpetList& list) const {
  forImages_ ? GpetSelectImages(list) : GpetSelectTextAndLineArt(list);
}

bool GpetOutputTagItem::Converts(const GmProfile& profile, const GpetProfileItem& management) const {
  constexpr std::int32_t kForImages = GpetColorTags::kEnabled + GpetColorTags::kForImages;
  return management.Get<bool>(forImages_ ? GpetResolveColorManagementParameter(profile, kForImages)
                                         : GpetColorTags::kEnabled);
}

void GpetOutputTagItem::CreateChecks(const GmProfile& profile, GpetList& list) const {
  const auto management = GpetLoadOnlyItem(kGpetColorManagement, profile);
  if (!management) return;
  if (rule_ != kOutputProfile) {
    Select(list);
    list.Check<GOVCheckICCTag>(GOVICCTagging::kTagged);
    return;
  }
  if (!Converts(profile, *management)) return;
  const std::vector<OutputProfile> wanted = GetOutputProfiles(profile, *management, forImages_);
  if (!wanted.empty()) Select(list);
  for (const OutputProfile& each : wanted) list.Check<GOVCheckICCTag>(GOVICCTagging::kTaggedWithProfile, each.icc);
}

void GpetOutputTagItem::CreateFixes(const GmProfile& profile, GpetList& list) const {
  const auto management = GpetLoadOnlyItem(kGpetColorManagement, profile);
  if (!fix_ || !management || !Converts(profile, *management)) return;
  const std::vector<OutputProfile> wanted = GetOutputProfiles(profile, *management, forImages_);
  if (!wanted.empty()) Select(list);
  for (const OutputProfile& each : wanted) {
    list.Fix<GOVChangeICCTagColor>(/*replaceAlreadyTagged=*/rule_ == kOutputProfile).SetProfile(each.icc, each.family);
  }
}

void GpetOutputTagItem::Describe(GpetItemDescription& lines) const {
  lines.Check(heading_);
  if (const GText rule = rule_.Pick({kHaveNoTag, kHaveOtherTag}); rule) lines.Check(rule);
  lines.FixIf(fix_, fixLine_);
}

bool GpetOutputTagItem::Matches(const GpetOther& other) const {
  if (!rule_.IsSameIn(other) || (rule_ != kAnyProfile && rule_ != kOutputProfile)) return false;
  return rule_ == kAnyProfile || GpetCompareColorManagement(forImages_, other.ownProfile, other.profile);
}

bool GpetOutputTagItem::IsMatchedBy(const GpetOther& other) const {
  return rule_ == kOutputProfile && rule_.Of(other) == kAnyProfile;
}
