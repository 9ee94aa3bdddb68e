#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "font-services/client/SkyFontsStatus.h"

// The font service failed, or a document could not be freed from its fonts. The code is a SkyFontsCode.
class GSkyFontsException final : public GException {
 public:
  explicit GSkyFontsException(std::int32_t code) : GException(code) {}
  GLngMessage GetMessage() const override { return SkyFontsErrorText(GetCode()); }
};
