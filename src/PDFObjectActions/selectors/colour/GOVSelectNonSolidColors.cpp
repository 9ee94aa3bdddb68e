/*
 * Finds elements that paint with more than full or absent ink. Shadings and images other than
 * masks are accepted at once; for the rest one colour that IsNonSolid accepts is enough, which
 * goes by the colour family first and by the component values second.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectNonSolidColors.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/elements/GOElement.h"

namespace {

// Patterns have no value, and count as solid.
bool IsNonSolid(const GOColor& color) {
  const std::unique_ptr<GOColor> own = color.CreateAlternateColor();
  if (!own || !own->HasColorSpace() || !own->GetValue()) return false;
  switch (own->GetColorSpace()->GetFamily()) {
    // These families count as non-solid whatever their values, so even a pure black in DeviceRGB
    // is selected.
    case GOColorSpaceResource::kDeviceRGB:
    case GOColorSpaceResource::kCalRGB:
    case GOColorSpaceResource::kLab:
    case GOColorSpaceResource::kCalGray:
    case GOColorSpaceResource::kICCBased:
      return true;
    // For these the component values decide below.
    case GOColorSpaceResource::kSeparation:
    case GOColorSpaceResource::kDeviceN:
    case GOColorSpaceResource::kDeviceCMYK:
    case GOColorSpaceResource::kDeviceGray:
    case GOColorSpaceResource::kTilingBase:
      break;
    default:
      return false;
  }
  constexpr double kSolidTolerance = 1.6e-05;
  const std::span<const double> tints = own->View();
  // One component away from both ends is enough: CMYK 0, 0, 0, 1 is solid, while 0, 0, 0, 0.5 is
  // not.
  return std::any_of(tints.begin(), tints.end(), [](double tint) {
    return std::abs(tint) > kSolidTolerance && std::abs(tint - 1) > kSolidTolerance;
  });
}

}  // namespace

bool GOVSelectNonSolidColors::SelectElement(GOElement& element) {
  const GOVPaints paints(element);
  if (element.IsKind(GOObjectKind::kShading) || (paints.GetImage() && !paints.IsMask())) return true;
  return paints.AnyColor([](const GOColor& color, GOVSide) { return IsNonSolid(color); });
}

const GOVRegistration<GOVSelectNonSolidColors> kRegisterSelectNonSolidColors;
