/*
 * Holds the parts of a remap rule that go beyond storing values. FamilyOf and TypeOf translate
 * between colour space types and rule families by one shared table, so that the two directions
 * cannot drift apart. The separation and colorant getters derive their answers from the rule's
 * colours at each call, and therefore follow a later ImportColors or a newly set colour.
 */
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"

#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

// The order counts for TypeOf, which takes the first row of a family. kPattern stands in three
// rows, and the shading pattern has to stay the first of them.
constexpr std::pair<GOColorSpaceResource::ColorSpaceType, GOVColorRemapData::Family> kRuleFamilies[] = {
    {GOColorSpaceResource::kDeviceGray, GOVColorRemapData::kDeviceGray},
    {GOColorSpaceResource::kDeviceRGB, GOVColorRemapData::kDeviceRGB},
    {GOColorSpaceResource::kDeviceCMYK, GOVColorRemapData::kDeviceCMYK},
    {GOColorSpaceResource::kCalGray, GOVColorRemapData::kCalGray},
    {GOColorSpaceResource::kCalRGB, GOVColorRemapData::kCalRGB},
    {GOColorSpaceResource::kLab, GOVColorRemapData::kLab},
    {GOColorSpaceResource::kICCBased, GOVColorRemapData::kICCBased},
    {GOColorSpaceResource::kSeparation, GOVColorRemapData::kSpot},
    {GOColorSpaceResource::kDeviceN, GOVColorRemapData::kDeviceN},
    {GOColorSpaceResource::kIndexed, GOVColorRemapData::kIndexed},
    {GOColorSpaceResource::kShadingPattern, GOVColorRemapData::kPattern},
    {GOColorSpaceResource::kTilingPattern, GOVColorRemapData::kPattern},
    {GOColorSpaceResource::kUncoloredTilingPattern, GOVColorRemapData::kPattern}};

GOColorSpaceRef SeparationOfRuleColor(const GOColor& color) {
  const GOColorSpaceRef& space = color.GetColorSpace();
  return space && space->GetFamily() == GOColorSpaceResource::kSeparation ? space : nullptr;
}

}  // namespace

// A DeviceN space gives kDeviceN and not kSpot, so whoever wants kSpot to cover both must test for
// both.
GOVColorRemapData::Family GOVColorRemapData::FamilyOf(GOColorSpaceResource::ColorSpaceType type) {
  for (const auto& [known, family] : kRuleFamilies) {
    if (known == type) return family;
  }
  return kNoFamily;
}

GOColorSpaceResource::ColorSpaceType GOVColorRemapData::TypeOf(Family family) {
  for (const auto& [type, known] : kRuleFamilies) {
    if (known == family) return type;
  }
  return GOColorSpaceResource::kNoFamily;
}

GOColorSpaceRef GOVColorRemapData::GetSourceSeparationSpace() const { return SeparationOfRuleColor(sourceColor_); }
GOColorSpaceRef GOVColorRemapData::GetTargetSeparationSpace() const { return SeparationOfRuleColor(targetColor_); }

GBuffer GOVColorRemapData::GetSourceColorant() const {
  // Process plates have fixed names; only kSpotPlate depends on the source colour, and gives an
  // empty name when that is not in a Separation space.
  if (sourcePlate_ != kSpotPlate) return GOProcessColorantName(sourcePlate_);
  const GOColorSpaceRef spot = GetSourceSeparationSpace();
  return spot ? spot->As<GOSeparationSpace>()->GetColorantName() : GBuffer();
}

void GOVColorRemapData::ImportColors(GODocument& document) {
  GOCloneStrategyMergeRes strategy(document.GetGADocRef());
  // Each colour is overwritten by its copy, so spaces fetched from the rule earlier may no longer
  // be its own.
  for (GOColor* color : {&sourceColor_, &targetColor_}) *color = GOColor(*color, strategy);
}
