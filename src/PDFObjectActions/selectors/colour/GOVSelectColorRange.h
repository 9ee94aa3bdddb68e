#pragma once

#include <array>
#include <optional>
#include <span>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects paths, texts and image masks whose colour is of one family and has each component within a range.
class GOVSelectColorRange final : public GOVClass<GOVSelectColorRange, GOVDefaultSelect> {
 public:
  using Type = GOColorSpaceResource::ColorSpaceType;
  using Range = GOColorRange;
  using Ranges = std::array<Range, GOCMYKValue::kCount>;

  // Gray; RGB; CMYK, or the process colorants of DeviceN. With both sides either one is enough.
  explicit GOVSelectColorRange(Range range = {}, GOVSide sides = kGOVFill,
                               Type type = GOColorSpaceResource::kDeviceGray)
      : GOVSelectColorRange(Ranges{range}, sides, type) {}
  GOVSelectColorRange(Range first, Range second, Range third, GOVSide sides, Type type)
      : GOVSelectColorRange(Ranges{first, second, third}, sides, type) {}
  GOVSelectColorRange(const Ranges& inks, GOVSide sides, bool deviceN, bool allowSpotColors);
  // Any family. Of ICC-based colours those of CMYK count, by the inks that they name.
  GOVSelectColorRange(const Ranges& ranges, GOVSide sides, Type type);
  // Separation spaces. The name is that of kGOSpotPlate.
  GOVSelectColorRange(Range tint, GOVSide sides, bool allSpotColors, GOProcessPlate plate, const GBuffer& name);

  // Colours of other families count as what they become in this one.
  void SetCheckConvertedValues() {
    converted_ = true;
    Ready();
  }
  bool ChecksConvertedValues() const { return converted_; }

  bool IsColorInRange(const GOColor& color, GOVSide side) const;
  static bool AreInRanges(std::span<const double> components, const Ranges& ranges);

  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;
  bool SelectImageInterface(GOImageInterface& image) override;
  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override { *matcher_ = std::nullopt; }
  std::int32_t WriteVersion(std::int32_t) const override;
  void BoundFields(GOVFields& f, const char* key, std::int32_t firstTag, double Range::*bound);
  bool SelectPaints(GOElement& element, GOVSide sides) const;
  bool WantsColorant(const GBuffer& name) const;
  bool AreProcessTintsInRange(const GOColor& color) const;

  Ranges ranges_;
  GOVSide sides_;
  Type type_;
  bool converted_ = false;
  bool allSpotColors_ = true;
  GBuffer colorant_;
  bool allowSpotColors_ = false;
  mutable GOVWork<std::optional<GOTextMatch::NameMatcher>> matcher_;
};
