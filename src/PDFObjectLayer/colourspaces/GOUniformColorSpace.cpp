/*
 * Builds a colour from a handle to this space and a copy of the value; CreateBaseColor returns
 * null if the colour ends up without one.
 */
#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"

#include "PDFObjectLayer/colourspaces/GOColor.h"

std::unique_ptr<GOColor> GOUniformColorSpace::CreateColor(const GOColorValue& value) const {
  return std::make_unique<GOColor>(Share(), value.Clone());
}

std::unique_ptr<GOColor> GOUniformColorSpace::CreateBaseColor(const GOColorValue& value) const {
  std::unique_ptr<GOColor> color = CreateColor(value);
  return color->GetValue() ? std::move(color) : nullptr;
}
