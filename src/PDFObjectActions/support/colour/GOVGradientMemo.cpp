#include "PDFObjectActions/support/colour/GOVGradientMemo.h"

#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"

GOVGradientMemo::Outcomes& GOVGradientMemo::OutcomesFor(const GOElement& element) {
  // Each page may have a graphics state of its own with the same functions.
  const auto alike = [](const GSharedObject<GOFunction>& a, const GSharedObject<GOFunction>& b) {
    return a == b || (a && b && a->GetObject().IsEquivalent(b->GetObject()));
  };
  for (Outcomes& known : outcomes_) {
    if (known.intent == element.GetRenderingIntent() && alike(known.blackGeneration, element.GetBlackGeneration()) &&
        alike(known.undercolorRemoval, element.GetUndercolorRemoval()))
      return known;
  }
  return outcomes_.emplace_back(
      Outcomes{element.GetRenderingIntent(), element.GetBlackGeneration(), element.GetUndercolorRemoval(), {}, {}});
}

const GSharedObject<GOShadingResource>& GOVGradientMemo::Outcomes::Find(const GOShadingResource& shading,
                                                                        const Convert& convert) {
  const auto known = shadings.find(shading.GetObject());
  if (known != shadings.end()) return known->second;
  return shadings.emplace(shading.GetObject(), shading.GetImplementation() ? convert(shading) : nullptr).first->second;
}

GOColorSpaceRef GOVGradientMemo::Find(const GOElement& element, const GOShadingColorSpace& pattern,
                                      const Convert& convert) {
  Outcomes& outcomes = OutcomesFor(element);
  const auto known = outcomes.patterns.find(pattern.GetObject());
  if (known != outcomes.patterns.end()) return known->second;
  const GSharedObject<GOShadingResource>& shading = outcomes.Find(*pattern.GetShading(), convert);
  return outcomes.patterns.emplace(pattern.GetObject(), shading ? GOPatternWithShading(pattern, *shading) : nullptr)
      .first->second;
}

bool GOVGradientMemo::Change(const GOVPaints& paints, GOVSide sides, const Convert& convert) {
  if (auto* const shading = dynamic_cast<GOShading*>(&paints.GetElement())) {
    const GSharedObject<GOShadingResource> old = shading->GetShadingResource();
    const GSharedObject<GOShadingResource> converted =
        sides & kGOVFill ? OutcomesFor(*shading).Find(*old, convert) : nullptr;
    if (converted) shading->SetShadingResource(converted);
    return static_cast<bool>(converted);
  }
  const auto change = [&](GOColor& color, GOVSide) {
    const auto* const pattern = color.GetColorSpace()->As<GOShadingColorSpace>();
    const GOColorSpaceRef converted = pattern ? Find(paints.GetElement(), *pattern, convert) : nullptr;
    if (converted) color = GOColor(converted);
    return static_cast<bool>(converted);
  };
  return paints.ChangeColors(change, sides) != kGOVNoSide;
}
