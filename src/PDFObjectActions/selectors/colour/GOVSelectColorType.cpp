/*
 * Tells whether an object of the chosen class is painted in the chosen type of colour.
 * SelectPaints first drops elements of the wrong class and then splits: the two impure types look
 * at colour values in IsGrayOrBlackValue, the others look at colour spaces in IsSpaceOfType.
 * Transparency groups are a class of their own and are asked for their space only. With
 * includesICC_ set, both ways may take an ICC-based space for its alternate.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectColorType.h"

#include <memory>
#include <span>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/core/GOTransparencyGroup.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

bool IsAlmost(double a, double b) { return GDoubleEqual(a, b, 0.01); }

// All three pairs are compared because nearness doesn't carry over: 0.507 and 0.493 are each
// within 0.01 of 0.5 but 0.014 apart.
bool AreFirstThreeAlike(std::span<const double> values) {
  return IsAlmost(values[0], values[1]) && IsAlmost(values[0], values[2]) && IsAlmost(values[1], values[2]);
}

bool IsGrayOrBlackRGB(bool black, std::span<const double> light) {
  return AreFirstThreeAlike(light) && (!black || IsAlmost(light[0], 0));
}

// Gray ignores the black ink and leaves out colours with next to no cyan, so 0.3, 0.3, 0.3 counts
// and 0, 0, 0 doesn't. For black, full cyan, magenta and yellow suffice, whatever the fourth ink.
bool IsGrayOrBlackCMYK(bool black, std::span<const double> inks) {
  if (!black) return AreFirstThreeAlike(inks) && !IsAlmost(inks[0], 0);
  if (IsAlmost(inks[0], 1) && IsAlmost(inks[1], 1) && IsAlmost(inks[2], 1)) return true;
  // Between a trace and too much lie the rich blacks that printers ask for.
  constexpr double kLeastTrace = 0.03, kGreatestTrace = 2, kTooMuch = 70;
  // With full black, 0.005 of cyan makes 0.5 percent and counts as a trace; 0.4 makes 40 and
  // doesn't count; 0.5, 0.3 and 0.3 make 110 and count as too much. Pure black makes 0 and isn't
  // impure.
  const double percent = (inks[0] + inks[1] + inks[2]) * 100;
  return IsAlmost(inks[3], 1) && ((percent > kLeastTrace && percent < kGreatestTrace) || percent > kTooMuch);
}

// An ICC-based space without an alternate keeps its own family, and so matches none of the device
// families.
GOColorSpaceResource::ColorSpaceType FamilyOrAlternate(const GOColorSpaceResource& space, bool includesICC) {
  const auto* tagged = includesICC ? space.As<GOICCSpace>() : nullptr;
  const GOColorSpaceRef alternate = tagged ? tagged->GetAlternateSpace() : nullptr;
  return alternate ? alternate->GetFamily() : space.GetFamily();
}

}  // namespace

GOVSelectColorType::GOVSelectColorType(ElementType elements, ColorType type, bool carried,
                                       bool ignoreDeviceNProcessColors)
    : GOVClass({.certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      elements_(elements),
      type_(type),
      carried_(carried),
      ignoreProcess_(ignoreDeviceNProcessColors) {
  Ready();
}

void GOVSelectColorType::SetSpecialColorRangeIncludesICC(bool includes) {
  includesICC_ = includes;
  Ready();
}

void GOVSelectColorType::Fields(GOVFields& f) {
  f("ColorType", 2, type_);
  f("ElementType", 1, elements_);
  f(3, carried_);
  f("IgnoreDeviceNProcessColors", 4, ignoreProcess_, 2, true);
  f("SpecialColorRangeIncludesICC", 5, includesICC_, 5);
  f.Since(2, true);
  // These versions depend on the settings: NChannel asks for 3 and transparency groups for 4.
  f.Since(3, type_ == kNChannel);
  f.Since(4, elements_ == kTransparencyGroups);
  f.Since(6, includesICC_ && (type_ == kRGB || type_ == kCMYK || type_ == kGray || type_ == kLab));
}

// Process colorants count only in DeviceN spaces and only if ignoreProcess_ is off, so turning it
// off doesn't make a Separation space of cyan one of spot colours.
std::int32_t GOVSelectColorType::GetSpotKinds(const GOColorSpaceResource& space) const {
  const bool withProcess = !ignoreProcess_ && space.GetFamily() == GOColorSpaceResource::kDeviceN;
  return withProcess ? kGOSpotColorant | kGOProcessColorant : kGOSpotColorant;
}

bool GOVSelectColorType::IsGrayOrBlackValue(ColorType type, const GOColor& color, bool includesICC) {
  const std::unique_ptr<GOColor> painted = color.GetValue() ? color.CreateConvertedColor() : nullptr;
  if (!painted || !painted->HasColorSpace()) return false;
  const auto values = painted->View();
  switch (FamilyOrAlternate(*painted->GetColorSpace(), includesICC)) {
    case GOColorSpaceResource::kCalRGB:
      if (!includesICC) return false;  // it says what a profile would
      [[fallthrough]];
    case GOColorSpaceResource::kDeviceRGB:
      // The count is tested first because the helpers read the first three values, and for CMYK
      // the fourth, without a check of their own.
      return std::ssize(values) >= GORGBValue::kCount && IsGrayOrBlackRGB(type == kImpureBlack, values);
    case GOColorSpaceResource::kDeviceCMYK:
      return std::ssize(values) >= GOCMYKValue::kCount && IsGrayOrBlackCMYK(type == kImpureBlack, values);
    default:
      return false;
  }
}

bool GOVSelectColorType::IsSpaceOfType(const GOColorSpaceResource& space) const {
  using Space = GOColorSpaceResource;
  if (type_ == kPatternOrShading) return !space.IsNonPattern();
  if (space.GetFamily() == Space::kTilingPattern) return false;
  // Asked before the ultimate base is taken, since that step looks through the palette and would
  // hide it.
  if (type_ == kIndexed) return space.As<GOIndexedSpace>() || GOSpaceAs<GOIndexedSpace>(space.GetBaseSpace());
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  if (!base) return false;
  switch (type_) {
    case kRGB:
      return FamilyOrAlternate(*base, includesICC_) == Space::kDeviceRGB;
    case kCMYK:
      return FamilyOrAlternate(*base, includesICC_) == Space::kDeviceCMYK;
    case kGray:
      return FamilyOrAlternate(*base, includesICC_) == Space::kDeviceGray;
    case kLab:
      return FamilyOrAlternate(*base, includesICC_) == Space::kLab;
    case kDeviceSpecific:
      return base->IsDevice();
    case kCalibrated:
      return base->IsCIEBased();
    case kCalibratedGray:
      return base->GetFamily() == Space::kCalGray;
    case kCalibratedRGB:
      return base->GetFamily() == Space::kCalRGB;
    case kICCBased:
      return base->GetFamily() == Space::kICCBased;
    case kSpotColor:
      return (GOColorantNames::GetKinds(*base) & GetSpotKinds(*base)) != 0;
    case kNChannel:
      return base->IsNChannel();
    // The two impure types end here too, so a transparency group is never selected for them: it
    // has a space but no colour value to look at.
    default:
      return false;
  }
}

// The second parameter is the class that shuts this element out: kImages for paths and texts,
// kTextAndLineArt for images. With kAnyObject none of them is shut out.
bool GOVSelectColorType::SelectPaints(GOElement& element, ElementType otherClass) const {
  if (elements_ == otherClass || elements_ == kTransparencyGroups) return false;
  const GOVPaints paints(element);
  const GOVSide sides = GOVOwnSides(paints);
  if (type_ == kImpureGray || type_ == kImpureBlack) {
    return paints.AnyColor(
        [&](const GOColor& color, GOVSide) { return IsGrayOrBlackValue(type_, color, includesICC_); }, sides);
  }
  return paints.AnySpace([&](const GOColorSpaceResource& space) { return IsSpaceOfType(space); }, sides);
}

bool GOVSelectColorType::SelectTransparencyGroup(GOTransparencyGroup& group) {
  if (elements_ != kTransparencyGroups || !group.HasTransparencyGroup()) return false;
  const GOColorSpaceRef space = group.GetGroupColorSpace();
  return space && IsSpaceOfType(*space);
}

bool GOVSelectColorType::SelectPath(GOPath& path) { return SelectPaints(path, kImages); }
bool GOVSelectColorType::SelectText(GOText& text) { return SelectPaints(text, kImages); }
bool GOVSelectColorType::SelectImageInterface(GOImageInterface& image) {
  return SelectPaints(image.AsElement(), kTextAndLineArt);
}
bool GOVSelectColorType::SelectShading(GOShading& shading) {
  // Shadings belong to neither of the narrower classes, so only kAnyObject takes them; for
  // kPatternOrShading the answer is yes without a look at the space.
  return elements_ == kAnyObject && (type_ == kPatternOrShading || SelectPaints(shading, kImages));
}

const GOVRegistration<GOVSelectColorType> kRegisterSelectColorType;
