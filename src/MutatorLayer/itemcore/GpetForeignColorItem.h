#pragma once

#include <vector>

#include "MutatorLayer/itemcore/GpetParam.h"
#include "MutatorLayer/itemcore/GpetRemapRules.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorType.h"

// An item for profiles that allow only two kinds of colour: it reports all others and can convert them to these. Grey
// and black that are mixed become plain ones.
class GpetForeignColorItem : public GpetProfileItem {
 protected:
  struct Texts {
    GText check, fix;
  };

  GpetForeignColorItem(std::int32_t id, GpetIdentity card, std::vector<GOVSelectColorType::ColorType> foreign,
                       std::int32_t fixTag, std::int32_t oldFixKey, const Texts& texts)
      : GpetProfileItem(id, std::move(card)),
        foreign_(std::move(foreign)),
        texts_(texts),
        fix_(this, fixTag, "Fix", false, oldFixKey) {}

  // What follows once grey and black are plain DeviceGray and spot colours are CMYK.
  virtual void AddRules(GpetRemapRules& rules) const = 0;

 private:
  void CreateChecks(const GmProfile& profile, GpetList& list) const override;
  void CreateFixes(const GmProfile& profile, GpetList& list) const override;
  void Describe(GpetItemDescription& lines) const override;

  const std::vector<GOVSelectColorType::ColorType> foreign_;
  const Texts texts_;
  GpetBool fix_;
};
