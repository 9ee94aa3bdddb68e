/*
 * Tells by the enabled switches whether a color is one that marks are painted in, and reads or
 * writes those switches together with the extra color.
 */
#include "PDFObjectActions/support/marks/GOMarkColors.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"

bool GOMarkDetectionSettings::IsMarkColor(const GOColor& color) const {
  const std::span<const double> ink = color.View();
  // The tests below read the first and last component, so there must be one.
  if (!color.HasColorSpace() || ink.empty()) return false;
  const GOColorSpaceResource& space = *color.GetColorSpace();
  // Compared exactly: a tint of 0.99 is not full.
  const auto isFull = [](double amount) { return amount == 1; };
  switch (space.GetFamily()) {
    case GOColorSpaceResource::kDeviceCMYK:
      if (cmyk400 && std::ranges::all_of(ink, isFull)) return true;
      if (black && isFull(ink.back()) && std::all_of(ink.begin(), ink.end() - 1, [](double a) { return a == 0; }))
        return true;
      break;
    case GOColorSpaceResource::kDeviceGray:
      if (black && ink[0] == 0) return true;
      break;
    case GOColorSpaceResource::kSeparation: {
      if (!isFull(ink[0])) break;
      if (separationAll && GOColorantNames::GetKinds(space) == kGOAllColorant) return true;
      if (black && GOColorantNames::GetAll(space).Contains(GBuffer(GOColorantNames::kBlack))) return true;
      break;
    }
    default:
      break;
  }
  // Reached from every family when its own tests fail, so the extra color may be in any color
  // space.
  return extra && color.Equals(extraColor);
}

void GOMarkDetectionSettings::Fields(GOVFields& f, std::int32_t visitorID) {
  f("DetectCMYK400", 1, cmyk400);
  f("DetectSeparationAll", 2, separationAll);
  f("DetectExtraColor", extra);
  f("ExtraColor", extraColor);
  const bool hasColor = extra && extraColor.HasColorSpace();
  if (f.IsWriting()) {
    // What is written is true only if there is a color to go with it; `extra` itself stays as it
    // is.
    bool stored = hasColor;
    f(3, stored);
  } else {
    f(3, extra);
  }
  // Gray takes the place of a missing color, and the flag written before tells that it does not
  // count.
  GOColor stored = hasColor ? extraColor : GOColor::Gray(0);
  GOVSettingsCarrier(f, visitorID).FillColor(0, stored);
  if (f.IsReading()) {
    extra = extra && stored.HasColorSpace();
    extraColor = extra ? stored : GOColor();
  }
}
