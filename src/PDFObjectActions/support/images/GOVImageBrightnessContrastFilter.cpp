/*
 * Changes brightness and contrast of pixel rows as they pass from the upstream filter. SetSource
 * has to come first: it learns from the colour space whether higher values mean lighter, whether
 * the pixels can be changed at all, and whether they need a detour. ReadRow then adjusts each row
 * in place, or for Lab converts it to calibrated RGB, adjusts that and converts it back.
 */
#include "PDFObjectActions/support/images/GOVImageBrightnessContrastFilter.h"

#include <algorithm>

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

const GOConversionSettings kThroughWorkingSpace{GOColorUse::kImage, true, false, kGORelativeColorimetric};

}  // namespace

// Contrast beyond its full amount would turn the image into its negative.
GOVImageBrightnessContrastFilter::GOVImageBrightnessContrastFilter(double brightness, double contrast)
    : brightness_(brightness), contrast_(std::clamp(contrast, -1.0, 1.0)) {}

GOVImageBrightnessContrastFilter::~GOVImageBrightnessContrastFilter() = default;

void GOVImageBrightnessContrastFilter::SetSource(std::unique_ptr<GOImageFilter> upstream) {
  using Family = GOColorSpaceResource;
  // Asked before the move, which leaves upstream empty.
  const GOColorSpaceRef space = upstream ? upstream->GetColorSpace() : nullptr;
  GOImageChainingFilter::SetSource(std::move(upstream));
  toWorking_.reset();
  fromWorking_.reset();
  if (!space) return;

  const Family::ColorSpaceType family =
      space->GetFamily() == Family::kICCBased ? GOICCBasedFamilyCode(*space) : space->GetFamily();
  // In these families higher values are lighter; in those added below, higher values mean more
  // ink.
  additive_ = (family & (Family::kRGBBit | Family::kGrayBit | Family::kLabBit)) != 0;
  active_ = additive_ || family == Family::kDeviceCMYK || family == Family::kSeparation || family == Family::kDeviceN;
  if (family != Family::kLab) return;

  const auto lab = GOCreateGCColorSpace(space.Get());
  const auto working = GOCreateGCColorSpace(GOObjectFactory::GetInstance()->CreateCalRGBSpace(GAGetDefaultDoc()).Get());
  if (lab) {
    toWorking_ = std::make_unique<GOColorConversion>(*lab, *working, kThroughWorkingSpace);
    fromWorking_ = std::make_unique<GOColorConversion>(*working, *lab, kThroughWorkingSpace);
  }
  // Lab pixels stay as they are unless both directions can be converted.
  active_ = lab && toWorking_->IsValid() && fromWorking_->IsValid();
}

// The new values lie between those of fewer bits.
std::int32_t GOVImageBrightnessContrastFilter::GetBitsPerComponent() const {
  constexpr std::int32_t kLeastBits = 8;
  return std::max(GetUpstream().GetBitsPerComponent(), active_ ? kLeastBits : 1);
}

void GOVImageBrightnessContrastFilter::Adjust(GTable<double>& values) const {
  constexpr double kMiddle = 0.5, kBeyondFullContrast = 1.0000001;
  // Brightness counts in hundreds of steps of 255: 0.51 adds 0.2 to light and takes 0.2 from ink.
  const double shift = 100 * brightness_ / (additive_ ? 255 : -255);
  for (double& value : values) {
    // Less contrast draws values to the middle before the shift, so that it doesn't weaken the
    // shift: at -0.5, 0.9 becomes 0.7. More contrast spreads them after it, and the shift with
    // them: at 0.5, 0.6 becomes nearly 0.7. The constant just above 1 keeps the divisor from
    // reaching 0 at full contrast.
    if (contrast_ <= 0) value = value * (1 + contrast_) - kMiddle * contrast_;
    value += shift;
    if (contrast_ > 0) value = (value - kMiddle) / (kBeyondFullContrast - contrast_) + kMiddle;
    value = GCClampToUnit(value);
  }
}

bool GOVImageBrightnessContrastFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  if (!GetUpstream().ReadRow(values, count)) return false;
  if (!active_) return true;
  if (toWorking_) toWorking_->Convert(values, kThroughWorkingSpace, working_);
  Adjust(toWorking_ ? working_ : values);
  if (toWorking_) fromWorking_->Convert(working_, kThroughWorkingSpace, values);
  return true;
}
