#pragma once

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetParam.h"

// An item that reports objects without an ICC profile, or without that to which the colour management of the same
// profile converts, and can attach that. Without exactly one item for colour management it does nothing.
class GpetOutputTagItem : public GpetProfileItem {
 protected:
  struct Keys {
    std::int32_t rule, oldRule, fix, oldFix;
  };

  GpetOutputTagItem(std::int32_t id, GpetIdentity card, bool forImages, const Keys& keys, const GText& heading,
                    const GText& fixLine);

 private:
  enum Rule : std::int32_t { kAnyProfile, kOutputProfile };

  void CreateChecks(const GmProfile& profile, GpetList& list) const override;
  void CreateFixes(const GmProfile& profile, GpetList& list) const override;
  void Describe(GpetItemDescription& lines) const override;
  bool Matches(const GpetOther& other) const override;

  GpetOutputProfiles GetProfiles(const GmProfile& profile, const GpetProfileItem& management) const;
  bool Converts(const GmProfile& profile, const GpetProfileItem& management) const;

  const bool forImages_;
  const GText heading_, fixLine_;
  GpetChoice<Rule> rule_;
  GpetBool fix_;
};
