#pragma once

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetParam.h"

// An item for profiles that allow only two kinds of colour: it reports all others and can convert them to these. Grey
// and black that are mixed become plain ones.
class GpetForeignColorItem : public GpetProfileItem {
 protected:
  struct Texts {
    GText check, fix;
  };

  GpetForeignColorItem(std::int32_t id, GpetIdentity card, GpetAllowedColors allowed, std::int32_t fixTag,
                       std::int32_t oldFixKey, const Texts& texts)
      : GpetProfileItem(id, std::move(card)),
        allowed_(allowed),
        texts_(texts),
        fix_(this, fixTag, "Fix", false, oldFixKey) {}

 private:
  void CreateChecks(const GmProfile& profile, GpetList& list) const override;
  void CreateFixes(const GmProfile& profile, GpetList& list) const override;
  void Describe(GpetItemDescription& lines) const override;

  const GpetAllowedColors allowed_;
  const Texts texts_;
  GpetBool fix_;
};
