/*
 * Blends and composites process and spot channels into pixels that store shape and opacity apart,
 * with alpha as their product. The constructor picks one kernel for the process channels and one
 * for the spots, and the two methods that know a backdrop mix what Blend() returns with the plain
 * colours by alpha. The blend formulas work on light, so ink values are flipped on the way in and
 * out. Blend() may answer with the object's own scratch buffer, which the next call overwrites, so
 * one object must not be used by two threads at once.
 */
#include "renderer/pixels/GprBlendFunction.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "colour/GCColorSpace.h"

namespace {

using Rgb = std::array<double, 3>;

// Some modes jump at black, white or grey. Conversions miss these by a little, so what is the same byte is the same.
bool IsSameLevel(double low, double high) { return high - low < 0.5 / 255; }

double BlendScreen(double b, double s) { return GprUnion(b, s); }
// Both halves give b at s = 0.5, so there is no jump. s = 0.75 screens b with 0.5.
double BlendHardLight(double b, double s) { return s <= 0.5 ? 2 * b * s : BlendScreen(b, 2 * s - 1); }

template <GprBlendMode kMode>
double BlendComponent(double b, double s) {
  switch (kMode) {
    case GprBlendMode::kMultiply:
      return b * s;
    case GprBlendMode::kScreen:
      return BlendScreen(b, s);
    case GprBlendMode::kOverlay:
      // Hard light with the roles exchanged: here the backdrop decides between darkening and
      // lightening.
      return BlendHardLight(s, b);
    case GprBlendMode::kDarken:
      return std::min(b, s);
    case GprBlendMode::kLighten:
      return std::max(b, s);
    case GprBlendMode::kColorDodge:
      // Black stays black even under white. The second test also catches s = 1 before it could
      // divide by 0. For b = 0.2, a source of 0.9 gives 1 and one of 0.5 gives 0.4.
      return IsSameLevel(0, b) ? 0 : b >= 1 - s ? 1 : b / (1 - s);
    case GprBlendMode::kColorBurn:
      // White stays white. With s = 0 the second test holds, so nothing is divided by 0. b = 0.8
      // and s = 0.5 give 0.6.
      return IsSameLevel(b, 1) ? 1 : 1 - b >= s ? 0 : 1 - (1 - b) / s;
    case GprBlendMode::kHardLight:
      return BlendHardLight(b, s);
    case GprBlendMode::kSoftLight:
      if (s <= 0.5) return b - (1 - 2 * s) * b * (1 - b);
      // The polynomial and the root meet at b = 0.25, where both are 0.5.
      return b + (2 * s - 1) * ((b <= 0.25 ? ((16 * b - 12) * b + 4) * b : std::sqrt(b)) - b);
    case GprBlendMode::kDifference:
      return std::abs(b - s);
    case GprBlendMode::kExclusion:
      return b + s - 2 * b * s;
    default:
      return s;
  }
}

double LumOf(const Rgb& c) { return GprLuminosity(c.data(), 3); }
double SatOf(const Rgb& c) { return std::max({c[0], c[1], c[2]}) - std::min({c[0], c[1], c[2]}); }

// Shifts all channels alike, then pulls them towards lum if one has left the range, which keeps
// the luminosity. (0.9, 0.5, 0.1) has 0.576; for 0.8 it moves to (1.124, 0.724, 0.324), and the
// pull brings red back to 1. low and high are copies, so they hold while the loop changes the
// colour.
Rgb WithLum(Rgb color, double lum) {
  const double shift = lum - LumOf(color);
  for (double& c : color) c += shift;
  const auto [low, high] = std::minmax({color[0], color[1], color[2]});
  for (double& c : color) {
    if (low < 0 && lum > low) c = lum + (c - lum) * lum / (lum - low);
    if (high > 1 && high > lum) c = lum + (c - lum) * (1 - lum) / (high - lum);
  }
  return color;
}

// Stretches the channels so that the lowest becomes 0 and the highest sat: (0.2, 0.5, 0.8) with
// 0.3 becomes (0, 0.15, 0.3). A grey has nothing to stretch and becomes black instead of dividing
// by almost 0.
Rgb WithSat(Rgb color, double sat) {
  const auto [low, high] = std::minmax({color[0], color[1], color[2]});
  for (double& c : color) c = IsSameLevel(low, high) ? 0 : (c - low) * sat / (high - low);
  return color;
}

// Luminosity has to be set last, since WithSat() changes it.
template <GprBlendMode kMode>
Rgb BlendWhole(const Rgb& b, const Rgb& s) {
  if (kMode == GprBlendMode::kHue) return WithLum(WithSat(s, SatOf(b)), LumOf(b));
  if (kMode == GprBlendMode::kSaturation) return WithLum(WithSat(b, SatOf(s)), LumOf(b));
  return kMode == GprBlendMode::kColor ? WithLum(s, LumOf(b)) : WithLum(b, LumOf(s));
}

template <GprBlendMode kMode, bool kInks>
void BlendKernel(std::int32_t count, const std::uint8_t*, const double* b, const double* s, double* out) {
  const auto flip = [](double value) { return kInks ? 1 - value : value; };
  // Relies on the enum having the four modes for whole colours at its end. Their branch ignores
  // count: it takes three channels, or four when they are inks.
  if constexpr (kMode < GprBlendMode::kHue) {
    for (std::int32_t i = 0; i < count; ++i) out[i] = flip(BlendComponent<kMode>(flip(b[i]), flip(s[i])));
  } else {
    const Rgb result = BlendWhole<kMode>({flip(b[0]), flip(b[1]), flip(b[2])}, {flip(s[0]), flip(s[1]), flip(s[2])});
    std::transform(result.begin(), result.end(), out, flip);
    // Black takes no part in the blend of the other three inks. It comes from whichever side gives
    // the luminosity.
    if (kInks) out[3] = kMode == GprBlendMode::kLuminosity ? s[3] : b[3];
  }
}

constexpr std::size_t kBlendModeCount = std::size_t(GprBlendMode::kLuminosity) + 1;

template <bool kInks>
constexpr auto kBlendKernels = []<std::size_t... kModes>(std::index_sequence<kModes...>) {
  return std::array{&BlendKernel<GprBlendMode(kModes), kInks>...};
}
(std::make_index_sequence<kBlendModeCount>());

void MaskedKernel(std::int32_t count, const std::uint8_t* mask, const double* b, const double* s, double* out) {
  for (std::int32_t i = 0; i < count; ++i) out[i] = mask[i] ? s[i] : b[i];
}

// A source value of exactly 0 leaves the backdrop as it is.
void NonZeroKernel(std::int32_t count, const std::uint8_t*, const double* b, const double* s, double* out) {
  for (std::int32_t i = 0; i < count; ++i) out[i] = s[i] != 0 ? s[i] : b[i];
}

void KeepBackdropKernel(std::int32_t count, const std::uint8_t*, const double* b, const double*, double* out) {
  std::copy_n(b, count, out);
}

// Takes alpha, while the pixel keeps opacity: a shape of 0.5 with an alpha of 0.25 is stored as
// 0.5 and 0.5.
void StoreShapeAndAlpha(const GprPixelRef& target, double shape, double alpha) {
  *target.shapes = shape;
  *target.opacities = shape > 0 ? alpha / shape : 0;
}

}  // namespace

// The first known name wins and unknown ones are passed over, but Compatible ends the search with
// Normal. The position in kNames becomes the mode, so the names have to stay in the order of the
// enum.
GprBlendMode GprLookupBlendMode(std::span<const GInternedName> names) {
  static const GInternedName kCompatible = "Compatible"_name;
  static const std::array<GInternedName, kBlendModeCount> kNames = {
      "Normal"_name,     "Multiply"_name,   "Screen"_name,    "Overlay"_name,   "Darken"_name,     "Lighten"_name,
      "ColorDodge"_name, "ColorBurn"_name,  "HardLight"_name, "SoftLight"_name, "Difference"_name, "Exclusion"_name,
      "Hue"_name,        "Saturation"_name, "Color"_name,     "Luminosity"_name};
  for (const GInternedName& name : names) {
    if (name == kCompatible) break;
    const auto found = std::find(kNames.begin(), kNames.end(), name);
    if (found != kNames.end()) return GprBlendMode(found - kNames.begin());
  }
  return GprBlendMode::kNormal;
}

double GprLuminosity(const double* c, std::int32_t count) {
  const auto ofLight = [](double red, double green, double blue) { return 0.3 * red + 0.59 * green + 0.11 * blue; };
  if (count == 3) return ofLight(c[0], c[1], c[2]);
  if (count == 4) return ofLight(1 - c[0], 1 - c[1], 1 - c[2]) * (1 - c[3]);
  return count == 1 ? c[0] : 0;
}

GprBlendFunction::GprBlendFunction(GprBlendMode mode, const GprOverprintRecord& overprint, std::int32_t processCount,
                                   std::int32_t spotCount)
    : overprint_(overprint), processCount_(processCount), channelCount_(processCount + spotCount) {
  if (processCount != 1 && processCount != 3 && processCount != 4) return;
  // Overprinting goes first; the blend mode is not looked at then.
  if (overprint.mode != GprOverprintRecord::kOff) {
    const bool nonZero = overprint.mode == GprOverprintRecord::kNonZero;
    processKernel_ = nonZero ? NonZeroKernel : MaskedKernel;
    spotKernel_ = nonZero ? KeepBackdropKernel : MaskedKernel;
  } else if (mode != GprBlendMode::kNormal) {
    // These modes do not keep white. Difference of two spots without ink would be |1 - 1| = 0 in
    // light, which is full ink, so spots just take the source.
    const GprBlendMode ofSpots = mode >= GprBlendMode::kDifference ? GprBlendMode::kNormal : mode;
    if (processCount == 1 && mode >= GprBlendMode::kHue) {  // grey has nothing but its luminosity
      processKernel_ = mode == GprBlendMode::kLuminosity ? kBlendKernels<false>[0] : KeepBackdropKernel;
    } else {
      processKernel_ = (processCount == 4 ? kBlendKernels<true> : kBlendKernels<false>)[std::size_t(mode)];
    }
    spotKernel_ = kBlendKernels<true>[std::size_t(ofSpots)];
  }
  if (processKernel_) scratch_.resize(channelCount_);
}

const double* GprBlendFunction::Blend(const double* backdrop, const double* source) {
  if (IsNormal()) return source;
  const std::int32_t n = processCount_;
  double* const out = scratch_.data();
  processKernel_(n, overprint_.processMask.data(), backdrop, source, out);
  if (channelCount_ > n) spotKernel_(channelCount_ - n, overprint_.spotMask.data(), backdrop + n, source + n, out + n);
  return out;
}

void GprBlendFunction::CompositeOverBackdrop(double alpha0, const double* color, double shape, double alpha,
                                             const GprPixelRef& target) {
  const double before = *target.shapes * *target.opacities, after = GprUnion(before, alpha);
  StoreShapeAndAlpha(target, GprUnion(*target.shapes, shape), after);
  // The colour stays as it is, and the division below cannot become 0 / 0.
  if (alpha == 0) return;
  // Three weights that add up to 1. With before = 0.5, alpha0 = 0 and alpha = 0.5, after is 0.75,
  // share 2/3 and blended 1/3, so the old colour, the source and the blend count a third each.
  const double share = alpha / GprUnion(after, alpha0), blended = GprUnion(before, alpha0) * share;
  const double* const blend = blended > 0 ? Blend(target.colors, color) : color;
  for (std::int32_t i = 0; i < channelCount_; ++i) {
    target.colors[i] =
        GCClampToUnit((1 - share) * target.colors[i] + (share - blended) * color[i] + blended * blend[i]);
  }
}

void GprBlendFunction::CompositeKnockout(const double* color, double shape, double alpha,
                                         const GprPixelRef& target) const {
  // The new object replaces what its shape covers instead of lying over it. Over an opaque pixel,
  // shape 1 with alpha 0.5 leaves an alpha of 0.5 and none of the old colour.
  const double kept = *target.shapes * *target.opacities * (1 - shape), after = alpha + kept;
  StoreShapeAndAlpha(target, GprUnion(*target.shapes, shape), after);
  const double share = after > 0 ? alpha / after : 0;
  for (std::int32_t i = 0; i < channelCount_; ++i) {
    target.colors[i] = after > 0 ? GCClampToUnit((1 - share) * target.colors[i] + share * color[i]) : 0;
  }
}

void GprBlendFunction::CompositeKnockoutOverBackdrop(const double* color0, double alpha0, const double* color,
                                                     double shape, double alpha, const GprPixelRef& target) {
  const double before = *target.shapes * *target.opacities, after = before * (1 - shape) + alpha;
  StoreShapeAndAlpha(target, GprUnion(*target.shapes, shape), after);
  const double total = GprUnion(alpha0, after), scale = total > 0 ? 1 / total : 0;
  // Together with alpha these weights add up to total, so the scale makes them a mean. With alpha0
  // = 1, shape 1 and alpha 0.4, the target counts 0, the backdrop 0.6 and the source 0.4.
  const double ofTarget = GprUnion(alpha0, before) * (1 - shape), ofBackdrop = (shape - alpha) * alpha0;
  // Blends with the initial backdrop, not with the target, whose earlier objects are being knocked
  // out.
  const double* const blend = Blend(color0, color);
  for (std::int32_t i = 0; i < channelCount_; ++i) {
    const double ofSource = (1 - alpha0) * color[i] + alpha0 * blend[i];
    target.colors[i] = GCClampToUnit((ofTarget * target.colors[i] + ofBackdrop * color0[i] + alpha * ofSource) * scale);
  }
}
