/*
 * Holds the error codes of colour spaces, patterns and profiles, and the wrapper that puts them on
 * failed PDF object access. A method passes its own code and a lambda to GOFailingAs, so callers
 * learn which operation failed rather than which object access.
 */
#pragma once

#include "PDFObjectLayer/core/GOException.h"

namespace GOCode {
constexpr std::int32_t kColorSpaceName = 1112000;
// Shared by the grey space, which reads one number, and the RGB space, which reads three.
constexpr std::int32_t kGetGamma = 1112001;
constexpr std::int32_t kSetGamma = 1112002;
constexpr std::int32_t kGetWhitePoint = 1112003;
constexpr std::int32_t kSetWhitePoint = 1112004;
constexpr std::int32_t kGetBlackPoint = 1112005;
constexpr std::int32_t kSetBlackPoint = 1112006;
constexpr std::int32_t kGetColorMatrix = 1112007;
constexpr std::int32_t kSetColorMatrix = 1112008;
constexpr std::int32_t kGetComponentCount = 1112009;
constexpr std::int32_t kSetComponentCount = 1112010;
constexpr std::int32_t kGetColorantNames = 1112011;
constexpr std::int32_t kSetColorantNames = 1112012;
constexpr std::int32_t kGetTintTransform = 1112013;
constexpr std::int32_t kSetTintTransform = 1112014;
constexpr std::int32_t kGetColorRange = 1112015;
constexpr std::int32_t kSetColorRange = 1112016;
constexpr std::int32_t kGetICCProfile = 1112017;
constexpr std::int32_t kSetICCProfile = 1112018;
constexpr std::int32_t kGetHival = 1112019;
// The numbers have gaps, as here after 1112019, so a code can't be worked out by counting.
constexpr std::int32_t kColorSpaceOperation = 1112021;
constexpr std::int32_t kNoICCAlternate = 1112022;
constexpr std::int32_t kWrongColorSpace = 1112023;
constexpr std::int32_t kGetAlternateSpace = 1112024;
constexpr std::int32_t kSetAlternateSpace = 1112025;
constexpr std::int32_t kGetColorTable = 1112026;
constexpr std::int32_t kSetColorTable = 1112027;
constexpr std::int32_t kSetColorantSpace = 1112028;
constexpr std::int32_t kSetNChannel = 1112029;
constexpr std::int32_t kPatternColorAt = 1117000;
// The code that GetBaseSpace throws for a coloured tiling pattern.
constexpr std::int32_t kTilingPaintType = 1118000;
constexpr std::int32_t kTilingResources = 1118001;
constexpr std::int32_t kTilingBBox = 1118002;
constexpr std::int32_t kNoGrayProfile = 1121011;
constexpr std::int32_t kNoRGBProfile = 1121012;
constexpr std::int32_t kNoCMYKProfile = 1121013;
constexpr std::int32_t kNoLabProfile = 1121014;
}  // namespace GOCode

// Runs the work; a failure of the PDF objects becomes the GOSimpleException with that code.
template <class Work>
decltype(auto) GOFailingAs(std::int32_t code, Work&& work) {
  // Exceptions of unrelated types pass through unchanged. What the work did before it failed is
  // not undone.
  try {
    return work();
  } catch (const GAException&) {
    throw GOSimpleException(code);
  }
}
