#include "PDFObjectActions/support/colour/GOVGradientMemo.h"

#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"

const GSharedObject<GOShadingResource>& GOVGradientMemo::Find(const GOShadingResource& shading,
                                                              const Convert& convert) {
  const auto known = shadings_.find(shading.GetObject());
  if (known != shadings_.end()) return known->second;
  return shadings_.emplace(shading.GetObject(), shading.GetImplementation() ? convert(shading) : nullptr).first->second;
}

GOColorSpaceRef GOVGradientMemo::Find(const GOShadingColorSpace& pattern, const Convert& convert) {
  const auto known = patterns_.find(pattern.GetObject());
  if (known != patterns_.end()) return known->second;
  const GSharedObject<GOShadingResource>& shading = Find(*pattern.GetShading(), convert);
  return patterns_.emplace(pattern.GetObject(), shading ? GOPatternWithShading(pattern, *shading) : nullptr)
      .first->second;
}

bool GOVGradientMemo::Change(const GOVPaints& paints, GOVSide sides, const Convert& convert) {
  if (auto* const shading = dynamic_cast<GOShading*>(&paints.GetElement())) {
    const GSharedObject<GOShadingResource> old = shading->GetShadingResource();
    const GSharedObject<GOShadingResource> converted = sides & kGOVFill ? Find(*old, convert) : nullptr;
    if (converted) shading->SetShadingResource(converted);
    return static_cast<bool>(converted);
  }
  const auto change = [&](GOColor& color, GOVSide) {
    const auto* const pattern = color.GetColorSpace()->As<GOShadingColorSpace>();
    const GOColorSpaceRef converted = pattern ? Find(*pattern, convert) : nullptr;
    if (converted) color = GOColor(converted);
    return static_cast<bool>(converted);
  };
  return paints.ChangeColors(change, sides) != kGOVNoSide;
}
