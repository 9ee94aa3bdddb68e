/*
 * Converts rows of colour values from one space to another, pixel by pixel. A converter settles at
 * construction which of its ends are calibrated spaces and which are device families, and
 * ConvertPixels picks its path from that: a plain copy, XYZ between two calibrated ends, or the
 * device formulas. Where just one end is calibrated, sRGB values join the two halves. Black
 * removal and generation count only where RGB becomes CMYK. Transfer functions are a step of their
 * own, which changes device values in place.
 */
#include "colour/GCBuiltInConverters.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <vector>

#include "BasicFrameworkCoreLayer/functions/GFunction.h"

namespace {

// A function of one input, with the results of the values met last: images hold few different ones.
class CachedFunction {
 public:
  // The function is held by reference and has to outlive this object. in_ gets its one element
  // here because the call operator writes in_[0] without growing the table.
  explicit CachedFunction(const GFunction& function) : function_(function), in_({0}) {}

  double operator()(double x) {
    const std::uint64_t bits = std::bit_cast<std::uint64_t>(x);
    // The top 8 bits of the product pick one of the 256 entries. Two values that share an entry
    // just push each other out.
    Entry& entry = entries_[(bits * 0x9E3779B97F4A7C15u) >> 56];
    // Without the known flag, the first lookup of 0.0, whose bits are all zero, would match an
    // unused entry and return 0 unevaluated.
    if (!entry.known || entry.bits != bits) {
      in_[0] = x;
      function_.Evaluate(in_, out_);
      // A function that yields nothing acts as the identity.
      entry = {bits, out_.IsEmpty() ? x : out_[0], true};
    }
    return entry.result;
  }

 private:
  struct Entry {
    std::uint64_t bits = 0;
    double result = 0;
    bool known = false;
  };
  const GFunction& function_;
  GTable<double> in_;
  GTable<double> out_;
  std::array<Entry, 256> entries_;
};

// Input and output advance by different steps, so the buffers must not overlap: with kOut above
// kIn, writing would overtake reading.
template <int kIn, int kOut, class Formula>
void EachPixel(const double* in, double* out, std::int32_t pixels, Formula formula) {
  for (; pixels > 0; --pixels, in += kIn, out += kOut) formula(in, out);
}

void RGBToCMYK(const double* in, double* out, std::int32_t pixels, const GFunction* removal,
               const GFunction* generation) {
  // Both functions are parameters of this call and the inner lambda refers to them, so one cache
  // serves all pixels. A missing function costs no test per pixel.
  const auto convert = [=](auto removed, auto generated) {
    EachPixel<3, 4>(in, out, pixels, [&](const double* rgb, double* cmyk) {
      const double c = 1 - GCClampToUnit(rgb[0]), m = 1 - GCClampToUnit(rgb[1]), y = 1 - GCClampToUnit(rgb[2]);
      // The ink common to all three moves to black. Without functions, RGB (0.2, 0.5, 0.6) gives
      // inks 0.8, 0.5, 0.4, so k is 0.4 and the result is (0.4, 0.1, 0, 0.4).
      const double k = std::min({c, m, y});
      // A negative result adds ink instead of removing it, hence the clamp at both ends below.
      const double less = removed(k);
      cmyk[0] = GCClampToUnit(c - less), cmyk[1] = GCClampToUnit(m - less), cmyk[2] = GCClampToUnit(y - less);
      cmyk[3] = GCClampToUnit(generated(k));
    });
  };
  const auto itself = [](double k) { return k; };
  if (!removal && !generation) {
    convert(itself, itself);
  } else if (!removal) {
    convert(itself, CachedFunction(*generation));
  } else if (!generation) {
    convert(CachedFunction(*removal), itself);
  } else {
    convert(CachedFunction(*removal), CachedFunction(*generation));
  }
}

// Between two different device families.
void ConvertDevice(std::int32_t from, std::int32_t to, const double* in, double* out, std::int32_t pixels,
                   const GFunction* removal, const GFunction* generation) {
  // The two families must differ. Each later branch takes the remaining family for granted: RGB to
  // anything but CMYK is handled as gray.
  if (from == kGCRGB && to == kGCCMYK) {
    RGBToCMYK(in, out, pixels, removal, generation);
  } else if (from == kGCRGB) {
    EachPixel<3, 1>(in, out, pixels, [](const double* rgb, double* gray) {
      gray[0] = .3 * GCClampToUnit(rgb[0]) + .59 * GCClampToUnit(rgb[1]) + .11 * GCClampToUnit(rgb[2]);
    });
  } else if (from == kGCGray && to == kGCRGB) {
    EachPixel<1, 3>(in, out, pixels,
                    [](const double* gray, double* rgb) { std::fill_n(rgb, 3, GCClampToUnit(gray[0])); });
  } else if (from == kGCGray) {
    EachPixel<1, 4>(in, out, pixels, [](const double* gray, double* cmyk) {
      cmyk[0] = cmyk[1] = cmyk[2] = 0;
      cmyk[3] = 1 - GCClampToUnit(gray[0]);
    });
  } else if (to == kGCGray) {
    EachPixel<4, 1>(in, out, pixels, [](const double* cmyk, double* gray) {
      // The weighted inks and black can add up to 2, so the sum is clamped again. Cyan 0.5 with
      // black 0.2 gives 1 - (0.15 + 0.2) = 0.65.
      gray[0] = 1 - GCClampToUnit(.3 * GCClampToUnit(cmyk[0]) + .59 * GCClampToUnit(cmyk[1]) +
                                  .11 * GCClampToUnit(cmyk[2]) + GCClampToUnit(cmyk[3]));
    });
  } else {
    EachPixel<4, 3>(in, out, pixels, [](const double* cmyk, double* rgb) {
      for (int i = 0; i < 3; ++i) rgb[i] = 1 - GCClampToUnit(GCClampToUnit(cmyk[i]) + GCClampToUnit(cmyk[3]));
    });
  }
}

// sRGB without its tone curve.
const GCCalRGB& LinearSRGB() {
  // The matrix lists X, Y and Z of red, then green, then blue. The three X values add up to
  // 0.95047, so full RGB lands on the white point.
  static const GCCalRGB space(
      {0.95047, 1, 1.08883}, {0, 0, 0}, {1, 1, 1},
      {0.4124564, 0.2126729, 0.0193339, 0.3575761, 0.7151522, 0.1191920, 0.1804375, 0.0721750, 0.9503041});
  return space;
}

// White comes out of XYZ a trace darker. In CMYK that would be ink, and clear its plate where it overprints.
void XYZToSRGB(const double* xyz, double* rgb) {
  constexpr double kSteps = 1e6;
  LinearSRGB().FromXYZ(xyz, rgb);
  for (int i = 0; i < 3; ++i) {
    // Negative values take the linear branch, so pow never gets a negative base.
    const double value = rgb[i] <= 0.0031308 ? 12.92 * rgb[i] : 1.055 * std::pow(rgb[i], 1 / 2.4) - 0.055;
    // 0.9999997 becomes exactly 1, which leaves exactly 0 ink.
    rgb[i] = std::round(value * kSteps) / kSteps;
  }
}

void SRGBToXYZ(const double* rgb, double* xyz) {
  double linear[3];
  for (int i = 0; i < 3; ++i) {
    const double value = GCClampToUnit(rgb[i]);
    linear[i] = value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
  }
  LinearSRGB().ToXYZ(linear, xyz);
}

class BuiltInConverter final : public GCConverter {
 public:
  explicit BuiltInConverter(const GCConversionRequest& request)
      : GCConverter(request),
        sourceModel_(request.GetSource().GetColorSpace().GetModel()),
        targetModel_(request.GetDestination().GetColorSpace().GetModel()),
        source_(GCCalibratedSpace(request.GetSource().GetColorSpace())),
        target_(GCCalibratedSpace(request.GetDestination().GetColorSpace())) {
    // A calibrated end and a device end never count as the same, even when their models are equal.
    isIdentity_ = source_ && target_ ? source_->IsSame(*target_) : sourceModel_ == targetModel_ && !source_ && !target_;
  }

  bool ChangesColors(const GCFunctionTable& transfers) const override {
    return !isIdentity_ || (!target_ && GCHasTransferFunctions(transfers));
  }

 protected:
  void ConvertPixels(const double* in, double* out, std::int32_t pixels, const GFunction* removal,
                     const GFunction* generation) const override {
    if (isIdentity_) {
      // The product is formed in 64 bits, so that a large pixel count can't overflow it.
      std::copy_n(in, std::int64_t{pixels} * GetSourceComponents(), out);
    } else if (source_ && target_) {
      const int inStep = GetSourceComponents(), outStep = GetTargetComponents();
      for (; pixels > 0; --pixels, in += inStep, out += outStep) {
        double xyz[3];
        source_->ToXYZ(in, xyz);
        target_->FromXYZ(xyz, out);
      }
    } else if (source_) {
      std::vector<double> rgb;
      double* row = out;
      // An RGB target takes the sRGB values directly in out. Others need a buffer, since a gray
      // row has room for only one value per pixel.
      if (targetModel_ != kGCRGB) {
        rgb.resize(3 * static_cast<std::size_t>(pixels));
        row = rgb.data();
      }
      const int inStep = GetSourceComponents();
      for (std::int32_t i = 0; i < pixels; ++i, in += inStep) {
        double xyz[3];
        source_->ToXYZ(in, xyz);
        XYZToSRGB(xyz, row + 3 * std::int64_t{i});
      }
      if (row != out) ConvertDevice(kGCRGB, targetModel_, row, out, pixels, removal, generation);
    } else if (target_) {
      std::vector<double> rgb;
      if (sourceModel_ != kGCRGB) {
        rgb.resize(3 * static_cast<std::size_t>(pixels));
        ConvertDevice(sourceModel_, kGCRGB, in, rgb.data(), pixels, nullptr, nullptr);
        in = rgb.data();
      }
      const int outStep = GetTargetComponents();
      for (; pixels > 0; --pixels, in += 3, out += outStep) {
        double xyz[3];
        SRGBToXYZ(in, xyz);
        target_->FromXYZ(xyz, out);
      }
    } else {
      ConvertDevice(sourceModel_, targetModel_, in, out, pixels, removal, generation);
    }
  }
  // Matches the gray branch of ConvertDevice that writes zero to the three coloured inks.
  bool PrintsInBlackAlone() const override {
    return sourceModel_ == kGCGray && targetModel_ == kGCCMYK && !source_ && !target_;
  }

 private:
  std::int32_t sourceModel_;
  std::int32_t targetModel_;
  std::unique_ptr<const GCCalibrated> source_;  // null for the device families
  std::unique_ptr<const GCCalibrated> target_;
  bool isIdentity_;
};

}  // namespace

GCConverterRef GCCreateBuiltInConverter(const GCConversionRequest& request) {
  const auto target = GCCalibratedSpace(request.GetDestination().GetColorSpace());
  // Only the target is tested, because a source is only ever asked for ToXYZ.
  if (target && !target->CanConvertFromXYZ()) return nullptr;
  return GCConverterRef(new BuiltInConverter(request));
}

std::unique_ptr<const GCCalibrated> GCCalibratedSpace(const GCColorSpace& space) {
  if (space.GetKind() == GCColorSpace::kICCBasedLab) return std::make_unique<GCLab>();
  std::unique_ptr<GCColorSpace> copy = space.Clone();
  // The cast is tested before release, so that copy still frees a space that isn't calibrated.
  if (!dynamic_cast<GCCalibrated*>(copy.get())) return nullptr;
  return std::unique_ptr<const GCCalibrated>(static_cast<GCCalibrated*>(copy.release()));
}

bool GCHasTransferFunctions(const GCFunctionTable& functions) {
  return std::any_of(functions.begin(), functions.end(), [](const GFunction* function) { return function; });
}

void GCApplyTransferFunctions(const GCFunctionTable& functions, std::int32_t family, GTable<double>& pixels,
                              bool blackAlone) {
  const int components = family == kGCGray ? 1 : family == kGCRGB ? 3 : family == kGCCMYK ? 4 : 0;
  if (components == 0 || !GCHasTransferFunctions(functions)) return;
  const bool subtractive = family == kGCCMYK;
  const std::int32_t count = pixels.GetCount();
  // Black is component 3 of CMYK. For gray and RGB the loop then has nothing to do.
  for (int i = blackAlone ? 3 : 0; i < components; ++i) {
    // With four functions, gray uses the last and RGB the first three. With any other number, the
    // first serves every component.
    const int index = functions.GetCount() != 4 ? 0 : components == 1 ? 3 : i;
    if (!functions[index]) continue;
    CachedFunction transfer(*functions[index]);
    double* values = pixels.begin();
    for (std::int32_t at = i; at < count; at += components) {
      // Transfer functions see light, not ink: ink 0.3 goes in as 0.7, and a result of 0.6 comes
      // back as ink 0.4.
      values[at] = GCClampToUnit(subtractive ? 1 - transfer(1 - values[at]) : transfer(values[at]));
    }
  }
}
