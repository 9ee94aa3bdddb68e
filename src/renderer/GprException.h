#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

// Why a page can't be rendered; the code is one of the messages below.
class GprSimpleException : public GSimpleException {
 public:
  using GSimpleException::GSimpleException;
};

namespace GprCode {
inline const GText kMissingGlyphs{16000, "Font has missing glyphs or font not found"};
inline const GText kInvalidArea{16001, "The page can not be rendered at this size and resolution"};
inline const GText kTooComplex{16002, "The page is too complex to be rendered"};
inline const GText kUsesItself{16003, "A form, pattern, glyph or soft mask uses itself or is nested too deeply"};
inline const GText kUnusableColor{16004, "The page has a color space that can not be rendered"};
inline const GText kDamagedContent{16005, "The content of the page is damaged"};
}  // namespace GprCode
