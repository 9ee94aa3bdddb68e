/*
 * Selects painted objects whose colour is of one family and has its components within set bounds.
 * Path, text and image visits hand the element to SelectPaints, which asks IsColorInRange for the
 * colours of the sides concerned, and one hit is enough. There the colour is resolved, converted
 * if asked, compared by family and then measured: DeviceN by its process tints, Separation by name
 * and tint, the rest by plain components. The name matcher is built on demand and emptied when the
 * fields change.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/support/colour/GOVColorTexts.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

using RangeSpace = GOColorSpaceResource;

const GText kColorRangeName{400120, "Select color range"};
const GText kColorRangeDescription{400121, "Select %1 %2 color"};
const GText kSpotNameMissing{440258, "Line %1: Spot color name missing"};
const GText kRangeOfGray{440255, "gray"};
const std::pair<RangeSpace::ColorSpaceType, GText> kRangeWords[] = {
    {RangeSpace::kDeviceRGB, {440251, "RGB"}},           {RangeSpace::kDeviceCMYK, {440252, "CMYK"}},
    {RangeSpace::kSeparation, {440253, "Separation"}},   {RangeSpace::kDeviceN, {440254, "DeviceN Process colors"}},
    {RangeSpace::kCalGray, {472617, "Calibrated gray"}}, {RangeSpace::kCalRGB, {472618, "Calibrated RGB"}}};

// One step of a 16-bit sample.
constexpr double kRangeTolerance = 0.000016;

// Null for a family that has no device space here; IsColorInRange then leaves the colour
// unconverted, even if converted_ is set.
GOColorSpaceRef DeviceSpaceOfRange(RangeSpace::ColorSpaceType type) {
  if (type == RangeSpace::kDeviceGray) return GOSharedDeviceGraySpace();
  if (type == RangeSpace::kDeviceRGB) return GOSharedDeviceRGBSpace();
  return type == RangeSpace::kDeviceCMYK ? GOSharedDeviceCMYKSpace() : nullptr;
}

// Stored as the number that remap rules have for the family.
void RangeTypeField(GOVFields& f, std::int32_t tag, RangeSpace::ColorSpaceType& type) {
  // The family is worked out from the current type first, and the type is written back only if the
  // tag is there, so without the tag it keeps its value.
  GOVColorRemapData::Family family = GOVColorRemapData::FamilyOf(type);
  f(tag, family);
  if (f.Has(tag)) type = GOVColorRemapData::TypeOf(family);
}

}  // namespace

GOVSelectColorRange::GOVSelectColorRange(const Ranges& ranges, GOVSide sides, Type type)
    : GOVClass({.id = 1229,
                .name = kColorRangeName,
                .certify = GOVCertify::kColor,
                .barrier = GOVBarrier::kShares,
                .version = 5}),
      ranges_(ranges),
      sides_(sides),
      type_(type) {
  Ready();
}

GOVSelectColorRange::GOVSelectColorRange(const Ranges& inks, GOVSide sides, bool deviceN, bool allowSpotColors)
    : GOVSelectColorRange(inks, sides, deviceN ? RangeSpace::kDeviceN : RangeSpace::kDeviceCMYK) {
  allowSpotColors_ = allowSpotColors;
  // The delegated constructor called Ready before allowSpotColors_ got its value, hence the second
  // call.
  Ready();
}

// The name counts only with kGOSpotPlate; any other plate brings its own colorant name. The tint
// lands in the first range, the only one that AreInRanges compares for a colour of one component.
GOVSelectColorRange::GOVSelectColorRange(Range tint, GOVSide sides, bool allSpotColors, GOProcessPlate plate,
                                         const GBuffer& name)
    : GOVSelectColorRange(tint, sides, RangeSpace::kSeparation) {
  allSpotColors_ = allSpotColors;
  colorant_ = plate == kGOSpotPlate ? name : GOProcessColorantName(plate);
  Ready();
}

// Each bound is offered twice: in one list under the key, and singly under successive tags. Four
// inks take the tags 10 to 13 and 20 to 23, so a fifth range would run into tag 24.
void GOVSelectColorRange::BoundFields(GOVFields& f, const char* key, std::int32_t firstTag, double Range::*bound) {
  GTable<double> bounds;
  for (const Range& range : ranges_) bounds.Append(range.*bound);
  f(key, bounds);
  for (std::int32_t i = 0; i < std::ssize(ranges_); ++i) {
    // An edited list may be shorter than the ranges; those past its end keep their bound. In
    // reading, the bound is set to 0 before its tag is asked for.
    if (i < bounds.GetCount()) ranges_[i].*bound = f.IsReading() ? 0 : bounds[i];
    f(firstTag + i, ranges_[i].*bound);
  }
}

void GOVSelectColorRange::Fields(GOVFields& f) {
  std::int32_t code = type_;  // the parameter is a plain number
  f("ColorSpaceType", code);
  type_ = static_cast<Type>(code);
  RangeTypeField(f, 1, type_);
  f("CheckWhat", 2, sides_);
  BoundFields(f, "RangeFrom", 10, &Range::min);
  BoundFields(f, "RangeTo", 20, &Range::max);
  f("CheckConvertedValues", 24, converted_, 2);
  f("SelectAllSpotColors", 25, allSpotColors_, 3, true);
  f(26, colorant_, 3);
  f("AllowSpotColorsInDeviceN", 27, allowSpotColors_, 5);

  GString shown;
  GADecodeTextBytes(shown, colorant_);
  GString edited = shown;
  f("ColorantName", edited);
  // Decoding to text and encoding as UTF-8 may change the bytes, so the stored name is replaced
  // only if the text was really edited.
  if (edited != shown) colorant_ = GBuffer(edited.ToUTF8());
}

// The newest need is tested first: a Separation range with converted_ set gives 3, which also
// covers the field that came with 2.
std::int32_t GOVSelectColorRange::WriteVersion(std::int32_t) const {
  if (type_ == RangeSpace::kDeviceN && allowSpotColors_) return 5;
  if (type_ == RangeSpace::kCalGray || type_ == RangeSpace::kCalRGB) return 4;
  if (type_ == RangeSpace::kSeparation || type_ == RangeSpace::kDeviceN) return 3;
  return converted_ ? 2 : 1;
}

GString GOVSelectColorRange::GetDescription() const {
  const auto word = std::ranges::find(kRangeWords, type_, &std::pair<Type, GText>::first);
  return kColorRangeDescription.Format(word != std::end(kRangeWords) ? word->second : kRangeOfGray,
                                       GOVColorText::ForSides(sides_));
}

bool GOVSelectColorRange::CheckSettings(GString& message) const {
  if (type_ != RangeSpace::kSeparation || allSpotColors_ || !colorant_.IsEmpty()) return true;
  message = kSpotNameMissing.ToString();
  return false;
}

// Compares only as many components as both sides have, and a colour without components never fits.
// With a minimum of 0.5, 0.49999 passes (0.500006 with the tolerance) and 0.49998 doesn't
// (0.499996). The negated test also turns away NaN.
bool GOVSelectColorRange::AreInRanges(std::span<const double> components, const Ranges& ranges) {
  for (std::size_t i = 0; i < std::min(components.size(), ranges.size()); ++i) {
    if (!(ranges[i].min <= components[i] + kRangeTolerance && components[i] <= ranges[i].max + kRangeTolerance))
      return false;
  }
  return !components.empty();
}

bool GOVSelectColorRange::WantsColorant(const GBuffer& name) const {
  // A None colorant doesn't pass by allSpotColors_ alone; it still has to match the name.
  if (allSpotColors_ && GOColorantKind(name) != kGONoneColorant) return true;
  if (!*matcher_) matcher_->emplace(colorant_, false);
  return (*matcher_)->Matches(name);
}

bool GOVSelectColorRange::AreProcessTintsInRange(const GOColor& color) const {
  GTable<GBuffer> names;
  GTable<double> tints;
  GOColorantNames::GetPrintingWithTints(*color.GetColorSpace(), color.GetValue(), names, tints);
  // Plates that the space doesn't name stay at 0 and are measured too: a colour of cyan and black
  // fails if magenta must be at least 0.1.
  std::array<double, GOCMYKValue::kCount> inks{};
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    if (const std::int32_t plate = GOColorantNames::GetProcessIndex(names[i]); plate >= 0) {
      inks[plate] = tints[i];
    } else if (tints[i] > kRangeTolerance && !allowSpotColors_) {
      // A spot ink rules the colour out only if its tint is above the tolerance; one at 0 is
      // passed over.
      return false;
    }
  }
  return AreInRanges(inks, ranges_);
}

bool GOVSelectColorRange::IsColorInRange(const GOColor& color, GOVSide side) const {
  std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  if (!painted || !painted->GetValue()) return false;
  if (const GOColorSpaceRef target = converted_ ? DeviceSpaceOfRange(type_) : nullptr) {
    painted = GOConvertColor(*painted, target, GOConversionSettings::For(GOColorUse::kPath, side == kGOVFill));
    if (!painted) return false;
  }
  const RangeSpace& space = *painted->GetColorSpace();
  if (space.GetFamily() != type_ || type_ == RangeSpace::kLab) return false;
  if (type_ == RangeSpace::kICCBased && space.GetComponentCount() != GOCMYKValue::kCount) return false;
  if (type_ == RangeSpace::kDeviceN) return AreProcessTintsInRange(*painted);
  const auto* spot = space.As<GOSeparationSpace>();
  return (!spot || WantsColorant(spot->GetColorantName())) && AreInRanges(painted->View(), ranges_);
}

bool GOVSelectColorRange::SelectPaints(GOElement& element, GOVSide sides) const {
  return GOVPaints(element).AnyColor([&](const GOColor& color, GOVSide side) { return IsColorInRange(color, side); },
                                     sides);
}

bool GOVSelectColorRange::SelectPath(GOPath& path) { return SelectPaints(path, GOVKnownSides(sides_)); }
bool GOVSelectColorRange::SelectText(GOText& text) { return SelectPaints(text, GOVKnownSides(sides_)); }
// Images are measured by their fill, whatever sides_ says.
bool GOVSelectColorRange::SelectImageInterface(GOImageInterface& image) {
  return SelectPaints(image.AsElement(), kGOVFill);
}

const GOVRegistration<GOVSelectColorRange> kRegisterSelectColorRange;
