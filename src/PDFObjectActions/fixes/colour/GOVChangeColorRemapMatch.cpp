/*
 * Decides whether a rule applies to one side of an element. MatchesRule goes by the colour or its
 * space alone; IsNeutralImage is the slower way for images, and reads their samples once
 * IsImageRuleCandidate has found that the rule and the space call for it. The verdict on an image
 * resource is kept by its object for the run, so an image placed many times is read once.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorType.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"

namespace {

using MatchedRule = GOVColorRemapData;

// Serves both as the tolerance when comparing with a rule's colour and as the largest spread
// between samples that still counts as neutral.
constexpr double kRemapTolerance = 0.01;

GOColorSpaceResource::ColorSpaceType FamilyOfSamples(const GOColorSpaceResource& base) {
  // An ICC based space is judged by the family that fits its profile, so such images go through
  // the same cases as device ones.
  return base.GetFamily() == GOColorSpaceResource::kICCBased ? GOICCBasedFamilyCode(base) : base.GetFamily();
}

bool SpotSpaceIncluded(const MatchedRule& rule, const GOColorSpaceResource& space) {
  const std::int32_t kinds = GOColorantNames::GetKinds(space);
  const std::int32_t excluded = (rule.GetIncludeNone() ? 0 : kGONoneColorant) |
                                (rule.GetIncludeAll() ? 0 : kGOAllColorant) |
                                (rule.GetIncludeProcess() ? 0 : kGOProcessColorant);
  // One spot colorant is enough to include the space, whatever else it holds. Without one, a
  // single excluded kind rejects it: None beside a process colorant fails when the rule leaves out
  // None, even if it includes process colorants.
  return (kinds & kGOSpotColorant) || !(kinds & excluded);
}

bool MatchesRuleFamily(const MatchedRule& rule, const GOColorSpaceResource& base) {
  if (base.As<GOSpecialColorSpace>())
    return rule.GetSourceColorSpaceKind() == MatchedRule::kSpot && SpotSpaceIncluded(rule, base);
  const MatchedRule::Family family = MatchedRule::FamilyOf(base.GetFamily());
  // The test for kNoFamily keeps a space without a family from matching a rule that has none
  // either.
  return family != MatchedRule::kNoFamily && family == rule.GetSourceColorSpaceKind();
}

bool MatchesRuleRange(const MatchedRule& rule, const GOColor& color) {
  const MatchedRule::Family family = MatchedRule::FamilyOf(color.GetColorSpace()->GetFamily());
  // Relies on the enum order, in which the families that can have ranges lie from kDeviceGray to
  // kCalRGB.
  if (family != rule.GetRangeKind() || family < MatchedRule::kDeviceGray || family > MatchedRule::kCalRGB) return false;
  GOVSelectColorRange::Ranges ranges;
  // The rule stores pairs of lowest and highest in percent: 20 and 80 become 0.2 and 0.8.
  for (std::size_t i = 0; i < ranges.size(); ++i)
    ranges[i] = {rule.GetRanges()[2 * i] / 100, rule.GetRanges()[2 * i + 1] / 100};
  return GOVSelectColorRange::AreInRanges(color.View(), ranges);
}

bool MatchesRulePlate(const MatchedRule& rule, const GOColorSpaceResource& base) {
  const GBuffer name = rule.GetSourceColorant();
  if (name.IsEmpty()) return false;
  // DeviceCMYK is judged by the plate and not by name, so a spot plate never matches it and the
  // others do.
  if (base.GetFamily() == GOColorSpaceResource::kDeviceCMYK) return rule.GetSourcePlate() != MatchedRule::kSpotPlate;
  return GOColorantNames::GetAll(base).Contains(name);
}

// A CMYK image counts only when it has some of the three coloured inks.
bool HasNeutralSamples(const GOImageInterface& image, bool isCMYK) {
  constexpr std::int32_t kPixelsAtOnce = 1024;
  GOImageFilterSource source(image);
  const std::int32_t components = source.GetComponentCount();
  // Neutrality is a comparison of three components, so images with fewer are turned down.
  if (components < GORGBValue::kCount) return false;
  bool hasColoredInk = false;
  for (GTable<double> values; source.ReadRow(values, kPixelsAtOnce);) {
    // Steps by whole pixels but compares the first three components, so the black of a CMYK pixel
    // is passed over.
    for (std::int32_t at = 0; at + components <= values.GetCount(); at += components) {
      const auto [lowest, highest] = std::minmax({values[at], values[at + 1], values[at + 2]});
      // Samples 0.500, 0.505 and 0.498 spread by 0.007 and pass; 0.50, 0.52 and 0.50 spread by
      // 0.02, and that one pixel settles the whole image.
      if (highest - lowest > kRemapTolerance) return false;
      hasColoredInk |= highest > 0;
    }
  }
  return !isCMYK || hasColoredInk;
}

}  // namespace

bool GOVChangeColorRemap::IsImageRuleCandidate(const Rule& rule, const Paint& paint) {
  if (!paint.paints.GetImage() || paint.isFull || rule.GetTargetKind() != Rule::kConvert) return false;
  const GOColorSpaceRef base = paint.color.GetColorSpace()->GetUltimateBaseSpace();
  if (!base) return false;
  // A gray rule takes ICC based images only when it is set to use ICC.
  const bool wantsGray = rule.GetMatchKind() == Rule::kMatchSpecialRange &&
                         rule.GetSpecialRange() == Rule::kGrayRange &&
                         (rule.GetUseICC() || base->GetFamily() != GOColorSpaceResource::kICCBased);
  const bool wantsSpots = rule.GetMatchKind() == Rule::kMatchFamily && rule.GetSourceColorSpaceKind() == Rule::kSpot;
  if (!wantsGray && !wantsSpots) return false;
  switch (FamilyOfSamples(*base)) {
    case GOColorSpaceResource::kDeviceRGB:
    case GOColorSpaceResource::kCalRGB:
      return wantsGray && rule.GetModeCode() == Rule::kDeviceGray;
    case GOColorSpaceResource::kDeviceCMYK:
      // For CMYK samples the wanted mode depends on the match: a gray range must convert to a
      // spot, a spot family to DeviceCMYK.
      return rule.GetModeCode() == (wantsGray ? Rule::kSpot : Rule::kDeviceCMYK);
    default:
      return false;
  }
}

bool GOVChangeColorRemap::MatchesRule(const Rule& rule, const Paint& paint) {
  const GOColor& color = paint.color;
  const GOColorSpaceRef base = color.GetColorSpace()->GetUltimateBaseSpace();
  const bool isNamed = rule.GetMatchKind() == Rule::kMatchColor || rule.GetMatchKind() == Rule::kMatchPlate;
  // A space that paints nothing is matched only by rules that name a colour or a plate, so even
  // kMatchAll passes it by.
  if (base && !isNamed && GOPaintsNothing(*base)) return false;
  switch (rule.GetMatchKind()) {
    case Rule::kMatchFamily:
      return base && MatchesRuleFamily(rule, *base);
    case Rule::kMatchColor: {
      const GToleranceScope roughly(kRemapTolerance, false);
      // Images and shadings have a space but no colour to compare, so they cannot match here.
      return paint.isFull && rule.GetSourceColor().Equals(color);
    }
    case Rule::kMatchRange:
      return MatchesRuleRange(rule, color);
    case Rule::kMatchSpecialRange:
      return GOVSelectColorType::IsGrayOrBlackValue(rule.GetSpecialRange() == Rule::kBlackRange
                                                        ? GOVSelectColorType::kImpureBlack
                                                        : GOVSelectColorType::kImpureGray,
                                                    color, rule.GetUseICC());
    case Rule::kMatchAll:
      return true;
    case Rule::kMatchPlate:
      return base && MatchesRulePlate(rule, *base);
  }
  return false;
}

bool GOVChangeColorRemap::IsNeutralImage(const Rule& rule, const Paint& paint) {
  if (!IsImageRuleCandidate(rule, paint)) return false;
  const GOImageInterface& image = *paint.paints.GetImage();
  // The base space is dereferenced without a test because IsImageRuleCandidate has already refused
  // images without one.
  const bool isCMYK =
      FamilyOfSamples(*paint.color.GetColorSpace()->GetUltimateBaseSpace()) == GOColorSpaceResource::kDeviceCMYK;
  const auto* placement = dynamic_cast<const GOImage*>(&image.AsElement());
  // An image that is not a GOImage gives no resource object to remember it by, so its samples are
  // read each time.
  if (!placement) return HasNeutralSamples(image, isCMYK);
  const GAObject object = placement->GetImageResource().GetObject();
  const auto known = work_->neutralImages.find(object);
  if (known != work_->neutralImages.end()) return known->second;
  // The rule is not part of the key, since the verdict depends on the image alone.
  return work_->neutralImages.emplace(object, HasNeutralSamples(image, isCMYK)).first->second;
}
