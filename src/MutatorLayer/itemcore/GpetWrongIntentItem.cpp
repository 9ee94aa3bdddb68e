/*
 * Turns a rule and an intent into a check and, when switched on, a fix with a replacement intent.
 * Both come from GetRule, so the fix follows the same rule as the check.
 */
#include "MutatorLayer/itemcore/GpetWrongIntentItem.h"

namespace {

// The words stand in the order of the enumerators of Intent; a change to one needs the same change
// in the other.
constexpr char kIntentChoices[] = "absoluteColorimetric relativeColorimetric perceptual saturation";

}  // namespace

GpetWrongIntentItem::GpetWrongIntentItem(std::int32_t id, GpetIdentity card, const Facts& facts)
    : GpetProfileItem(id, std::move(card)),
      facts_(facts),
      rule_(this, facts.rule.tag, "Condition", "is isNot", kMustNotBe, facts.rule.old),
      intent_(this, facts.intent.tag, "Intent", kIntentChoices, kAbsoluteColorimetric, facts.intent.old),
      fix_(this, facts.fix.tag, "Fix", false, facts.fix.old),
      replacement_(this, facts.replacement.tag, "FixIntent", kIntentChoices, kAbsoluteColorimetric,
                   facts.replacement.old) {}

void GpetWrongIntentItem::CreateChecks(const GmProfile&, GpetList& list) const { GetRule().AppendCheck(list); }

void GpetWrongIntentItem::CreateFixes(const GmProfile& profile, GpetList& list) const {
  if (!fix_ || GpetIsSwitchOn(profile, kGpetRenderingIntent, kGpetRenderingIntentFix)) return;
  GetRule().AppendFix(list, replacement_);
}

void GpetWrongIntentItem::Describe(GpetItemDescription& lines) const {
  GpetDescribeIntentChoice(facts_.heading, rule_, intent_, fix_, replacement_, lines);
}

bool GpetWrongIntentItem::IsMatchedBy(const GpetOther& other) const {
  // An item that wants perceptual also reports saturation, so it covers one that forbids
  // saturation, but not one that forbids perceptual.
  return rule_ != kMustNotBe && rule_.Of(other) == kMustNotBe && intent_ != intent_.Of(other);
}
