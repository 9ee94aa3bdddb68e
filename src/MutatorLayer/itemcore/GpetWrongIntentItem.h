#pragma once

#include "MutatorLayer/itemcore/GpetItem.h"

// The base of the items that want images, or text and line art, to have a certain rendering intent, or not to have it:
//   GpetItem({.name = kName, …}, Facts{elements, {16009, 16012}, {16010, 16013}, …, kHeading, kChanged})
class GpetWrongIntentItem : public GpetProfileItem {
 protected:
  struct Key {
    std::int32_t tag, old;
  };
  struct Facts {
    std::int32_t elements;  // GOVElementBits
    Key rule, intent, fix, replacement;
    GText heading, changed;
  };

  GpetWrongIntentItem(std::int32_t id, GpetIdentity card, const Facts& facts);

  virtual void SelectObjects(GpetList& list) const = 0;

 private:
  enum Rule : std::int32_t { kMustNotBe, kMustBe };
  enum Intent : std::int32_t { kAbsoluteColorimetric, kRelativeColorimetric, kPerceptual, kSaturation };

  static GBuffer GetIntentName(const GpetChoice<Intent>& intent);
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
