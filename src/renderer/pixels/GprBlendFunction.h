#pragma once

#include <cstdint>
#include <span>
#include <vector>

class GInternedName;

enum class GprBlendMode : std::int32_t {
  kNormal = 0,
  kMultiply,
  kScreen,
  kOverlay,
  kDarken,
  kLighten,
  kColorDodge,
  kColorBurn,
  kHardLight,
  kSoftLight,
  kDifference,
  kExclusion,
  kHue,
  kSaturation,
  kColor,
  kLuminosity,
};

// That of the first name that is one; Normal without any.
GprBlendMode GprLookupBlendMode(std::span<const GInternedName> names);

// Which channels of a layer a paint changes.
struct GprOverprintRecord {
  enum Mode : std::int32_t {
    kOff = -1,     // all
    kMasked = 0,   // those that the masks name
    kNonZero = 1,  // those of C, M, Y and K that are not 0
  };
  Mode mode = kOff;
  std::vector<std::uint8_t> processMask = {};
  std::vector<std::uint8_t> spotMask = {};
};

// Pixels of a layer, from one on. The alpha of each is its shape times its opacity.
struct GprPixelRef {
  double* colors;
  double* shapes;
  double* opacities;
};

// Of one, three or four components; 0 for other counts.
double GprLuminosity(const double* color, std::int32_t count);

// a + b - a b, in the form that is exactly 1 when either is.
inline double GprUnion(double a, double b) { return a + b * (1 - a); }

// The arithmetic of ISO 32000, 11.3 and 11.4, for one object in one layer. Four process components and all spot inks
// are amounts of ink, one and three are amounts of light. An overprint record, which it borrows, takes the place of the
// blend mode.
class GprBlendFunction {
 public:
  GprBlendFunction(GprBlendMode mode, const GprOverprintRecord& overprint, std::int32_t processCount,
                   std::int32_t spotCount);

  bool IsNormal() const { return !processKernel_; }
  // Whether a channel takes the colour of the source or keeps its own, so that painting twice changes nothing.
  bool Replaces() const { return IsNormal() || overprint_.mode != GprOverprintRecord::kOff; }
  // B(Cb, Cs) of all channels; valid until the next call.
  const double* Blend(const double* backdrop, const double* source);

  // Each paints a source colour of this shape and alpha on the first pixel of the target. `alpha0` and `color0` are
  // those of what lies behind a group that is not isolated.
  void CompositeOverBackdrop(double alpha0, const double* color, double shape, double alpha, const GprPixelRef& target);
  void CompositeKnockout(const double* color, double shape, double alpha, const GprPixelRef& target) const;
  void CompositeKnockoutOverBackdrop(const double* color0, double alpha0, const double* color, double shape,
                                     double alpha, const GprPixelRef& target);

 private:
  using Kernel = void (*)(std::int32_t count, const std::uint8_t* mask, const double* backdrop, const double* source,
                          double* out);

  const GprOverprintRecord& overprint_;
  Kernel processKernel_ = nullptr;
  Kernel spotKernel_ = nullptr;
  std::int32_t processCount_, channelCount_;
  std::vector<double> scratch_;
};
