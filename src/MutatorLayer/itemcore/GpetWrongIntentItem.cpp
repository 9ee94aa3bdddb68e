#include "MutatorLayer/itemcore/GpetWrongIntentItem.h"

#include "PDFObjectActions/checks/rendering/GOVCheckRenderingIntent.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRenderingIntent.h"

namespace {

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

GBuffer GpetWrongIntentItem::GetIntentName(const GpetChoice<Intent>& intent) {
  using namespace GOIntentName;
  const GInternedName* const names[] = {&GOIntentName::kAbsoluteColorimetric, &GOIntentName::kRelativeColorimetric,
                                        &GOIntentName::kPerceptual, &GOIntentName::kSaturation};
  return names[intent.Pick({0, 1, 2, 3}, 1)]->GetText();
}

void GpetWrongIntentItem::CreateChecks(const GmProfile&, GpetList& list) const {
  using S = GOVSelectByRenderingIntent;
  list.Check<GOVCheckRenderingIntent>(facts_.elements, GetIntentName(intent_),
                                      rule_ == kMustNotBe ? S::kIsNot : S::kIs);
}

void GpetWrongIntentItem::CreateFixes(const GmProfile& profile, GpetList& list) const {
  if (!fix_ || GpetIsSwitchOn(profile, kGpetRenderingIntent, kGpetRenderingIntentFix)) return;
  if (rule_ == kMustNotBe) {
    list.Select<GOVSelectByRenderingIntent>(GetIntentName(intent_), facts_.elements);
  } else {
    SelectObjects(list);
  }
  list.InContext(facts_.changed, [&] {
    list.Fix<GOVChangeRenderingIntent>(GetIntentName(rule_ == kMustNotBe ? replacement_ : intent_));
  });
}

void GpetWrongIntentItem::Describe(GpetItemDescription& lines) const {
  GpetDescribeIntentChoice(facts_.heading, rule_, intent_, fix_, replacement_, lines);
}

bool GpetWrongIntentItem::IsMatchedBy(const GpetOther& other) const {
  return rule_ != kMustNotBe && rule_.Of(other) == kMustNotBe && intent_ != intent_.Of(other);
}
