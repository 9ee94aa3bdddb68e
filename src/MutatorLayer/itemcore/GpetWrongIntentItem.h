#pragma once

#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"

// The base of the items that want images, or text and line art, to have a certain rendering intent, or not to have it:
//   GpetItem({.name = kName, …}, Facts{/*forImages=*/true, {16009, 16012}, {16010, 16013}, …, kHeading, kChanged})
class GpetWrongIntentItem : public GpetProfileItem {
 protected:
  struct Key {
    std::int32_t tag, old;
  };
  struct Facts {
    bool forImages;
    Key rule, intent, fix, replacement;
    GText heading;
  };

  GpetWrongIntentItem(std::int32_t id, GpetIdentity card, const Facts& facts);

 private:
  enum Rule : std::int32_t { kMustNotBe, kMustBe };
  enum Intent : std::int32_t { kAbsoluteColorimetric, kRelativeColorimetric, kPerceptual, kSaturation };

  GpetIntentRule GetRule() const { return {facts_.forImages, rule_ != kMustNotBe, intent_}; }
  void CreateChecks(const GmProfile&, GpetList& list) const final;
  void CreateFixes(const GmProfile& profile, GpetList& list) const final;
  void Describe(GpetItemDescription& lines) const final;
  bool Matches(const GpetOther& other) const final { return SameParameters(other, rule_, intent_); }
  bool IsMatchedBy(const GpetOther& other) const final;

  const Facts facts_;
  GpetChoice<Rule> rule_;
  GpetChoice<Intent> intent_;
  GpetBool fix_;
  GpetChoice<Intent> replacement_;
};
