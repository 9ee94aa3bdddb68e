/*
 * Resamples images to a wanted resolution and reports how near each one came. ChangeImageInterface
 * first has GOVImageResampling work out the new size in pixels, then runs the resampling through
 * the memo under a key made of that size. Afterwards it measures the image as it is placed and
 * picks the finding. An image whose size would stay the same is never resampled.
 */
#include "PDFObjectActions/fixes/images/GOVChangeImageResolution.h"

#include <cmath>
#include <string>

#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "PDFObjectLayer/core/GOContextStack.h"

namespace {

const GText kResampleName{410345, "Resample image"};
const GText kResampled{4308116, "Changed image resolution"};
const GText kNearlyResampled{
    4309780,
    "Approximately changed image resolution to %RequiredPPI% ppi, cannot get closer due to small image dimensions"};
const GText kResampledReadout{308116, "Changed image resolution"};
const GText kNothingCloser{4311444,
                           "Image resolution was not changed, because no other is closer to %RequiredPPI% ppi"};

constexpr std::int32_t kScreenResolution = 72, kDefaultThreshold = 100;

}  // namespace

GOVChangeImageResolution::GOVChangeImageResolution()
    : GOVChangeImageResolution(GImageResampleMethod::kBSplineBicubicDownsampling, kScreenResolution, false,
                               kDefaultThreshold) {}

// What is drawn in a glyph has no resolution before the glyph is shown.
GOVChangeImageResolution::GOVChangeImageResolution(GImageResampleMethod method, std::int32_t resolution,
                                                   bool hasThreshold, std::int32_t threshold)
    : GOVClass({.id = 2052,
                .name = kResampleName,
                .finding = kResampled,
                .readout = kResampledReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kType3GlyphContent}),
      method_(method),
      resolution_(resolution),
      hasThreshold_(hasThreshold),
      threshold_(threshold) {
  GetProcessingStrategy().SetGoesBySize();
  Ready();
}

void GOVChangeImageResolution::Fields(GOVFields& f) {
  f.Choice("ResampleMethod", 1, method_, GImageResampleMethod::kAverageDownsampling,
           GImageResampleMethod::kBSplineBicubicDownsampling);
  f("ResamplePPI", 2, resolution_);
  f("Threshold", 3, threshold_);
  f("ThresholdEnabled", 4, hasThreshold_);
}

void GOVChangeImageResolution::CreateMessages() {
  Message();
  Message(kNearlyResampled).Constant("RequiredPPI", resolution_);
}

GOVEdit::Result GOVChangeImageResolution::ChangeImageInterface(GOImageInterface& image) {
  // A threshold that is switched off is passed on as 0, whatever value is stored: 100 with
  // hasThreshold_ false becomes 0.
  const GOVImageResampling resampling{method_, resolution_, hasThreshold_ ? threshold_ : 0};
  const GOImageSize size = resampling.GetNewSize(image);
  const auto resample = [&] { return resampling.Resample(image); };
  // The same image may be placed at several sizes and then needs a different number of pixels for
  // each. A key such as "300x200" keeps these results apart in the memo.
  const std::string variant = std::to_string(size.width) + 'x' + std::to_string(size.height);
  // Patterns and masks are selected by the first size in which they show: in others they may be as they should.
  const bool explains = explainsUnchanged_ && GOContextStack::GetSpecialContentDepth() == 0;
  if (size == image.GetSize() && explains) Failure(kNothingCloser).Value("RequiredPPI", resolution_);
  if (size == image.GetSize() || !images_->Change(image, resample, GOVImageMemo::kSamples, variant)) return kUnchanged;

  const GOImageResolution now = image.GetPageResolution();
  // Near means less than a tenth off, after rounding to whole ppi. For 72 ppi, 65 is near (7 * 10
  // = 70 < 72) and 64 is not (80).
  const auto isNear = [&](double reached) { return std::fabs(resolution_ - std::round(reached)) * 10 < resolution_; };
  // One direction that is too far off is enough for the finding that speaks of an approximate
  // change.
  isNear(now.horizontal) && isNear(now.vertical) ? void(Finding()) : void(Finding(kNearlyResampled));
  return kChanged;
}

const GOVRegistration<GOVChangeImageResolution> kRegisterChangeImageResolution;
