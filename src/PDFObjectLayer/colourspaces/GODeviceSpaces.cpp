#include "PDFObjectLayer/colourspaces/GODeviceSpaces.h"

#include <algorithm>

GBuffer GODeviceColorSpace::GetFamilyName() const {
  return GBuffer::FromLiteral(GetFamily() == kDeviceGray  ? "DeviceGray"
                              : GetFamily() == kDeviceRGB ? "DeviceRGB"
                                                          : "DeviceCMYK");
}

void GODeviceColorSpace::ClampValue(GOColorValue& value) const {
  // Nearly all colours of a page come here, and nearly none is out of range.
  const std::span<const double> components = value.View();
  if (std::any_of(components.begin(), components.end(), [](double c) { return c < 0 || c > 1; })) {
    GOUniformColorSpace::ClampValue(value);
  }
}
