#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

GOColorSpaceRef SeparationOfRuleColor(const GOColor& color) {
  const GOColorSpaceRef& space = color.GetColorSpace();
  return space && space->GetFamily() == GOColorSpaceResource::kSeparation ? space : nullptr;
}

}  // namespace

GOVColorRemapData::Family GOVColorRemapData::FamilyOf(GOColorSpaceResource::ColorSpaceType type) {
  using Space = GOColorSpaceResource;
  constexpr std::pair<Space::ColorSpaceType, Family> kFamilies[] = {{Space::kDeviceGray, kDeviceGray},
                                                                    {Space::kDeviceRGB, kDeviceRGB},
                                                                    {Space::kDeviceCMYK, kDeviceCMYK},
                                                                    {Space::kCalGray, kCalGray},
                                                                    {Space::kCalRGB, kCalRGB},
                                                                    {Space::kLab, kLab},
                                                                    {Space::kICCBased, kICCBased},
                                                                    {Space::kSeparation, kSpot},
                                                                    {Space::kDeviceN, kDeviceN},
                                                                    {Space::kIndexed, kIndexed},
                                                                    {Space::kShadingPattern, kPattern},
                                                                    {Space::kTilingPattern, kPattern},
                                                                    {Space::kUncoloredTilingPattern, kPattern}};
  for (const auto& [known, family] : kFamilies) {
    if (known == type) return family;
  }
  return kNoFamily;
}

GOColorSpaceRef GOVColorRemapData::GetSourceSeparationSpace() const { return SeparationOfRuleColor(sourceColor_); }
GOColorSpaceRef GOVColorRemapData::GetTargetSeparationSpace() const { return SeparationOfRuleColor(targetColor_); }

void GOVColorRemapData::ImportColors(GODocument& document) {
  GOCloneStrategyMergeRes strategy(document.GetGADocRef());
  for (GOColor* color : {&sourceColor_, &targetColor_}) *color = GOColor(*color, strategy);
}
