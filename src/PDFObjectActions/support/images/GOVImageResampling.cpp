#include "PDFObjectActions/support/images/GOVImageResampling.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/images/GImageLayout.h"
#include "PDFObjectActions/support/images/GOVResampleSamples.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/images/GOImageIndexing.h"

namespace {

// One axis of a placed image.
struct ImageAxis {
  // How many inches it has; 0 for an image without extent.
  ImageAxis(std::int32_t pixels, double resolution)
      : pixels(pixels), inches(resolution > 0 ? pixels / resolution : 0) {}

  double RoundedResolution(double count) const { return std::floor(count / inches + 0.5); }
  // The numbers of pixels nearest to the resolution whose rounded one is not above or not below it.
  double CountBelow(double resolution) const {
    const double count = std::floor(resolution * inches + 0.5);
    return std::max(1.0, RoundedResolution(count) > resolution ? std::ceil((resolution + 0.5) * inches) - 1 : count);
  }
  double CountAbove(double resolution) const {
    const double count = std::floor(resolution * inches + 0.5);
    return std::max(1.0, RoundedResolution(count) < resolution ? std::ceil((resolution - 0.5) * inches) : count);
  }
  std::int32_t GetNewCount(const GOVImageResampling& to) const {
    constexpr double kHalfAndNoise = 0.501;  // half way between two numbers, the next run would find the other one
    if (inches == 0 || std::fabs(pixels - to.resolution * inches) <= kHalfAndNoise) return pixels;
    const double below = CountBelow(to.resolution), above = CountAbove(to.resolution);
    if (pixels == below || pixels == above) return pixels;
    if (to.threshold <= 0) return ToCount(pixels > below ? below : above);
    // Small images can't get it exactly. Profiles that bring fine ones down to it often report what is coarser.
    const double count = RoundedResolution(above) <= to.threshold ? above : below;
    return ToCount(pixels / inches <= to.threshold ? std::min<double>(pixels, count) : count);
  }
  static std::int32_t ToCount(double count) {
    if (!(count <= std::numeric_limits<std::int32_t>::max())) throw GSimpleException(GErrorCode::kInvalidData);
    return static_cast<std::int32_t>(count);
  }

  std::int32_t pixels;
  double inches;
};

// What the mask of a coarse image gets: no more than it has or needs, and no less than the image. An enlarged image
// keeps a finer one, which may be the text of a scan.
std::int32_t GetMaskCount(const ImageAxis& axis, double resolution, std::int32_t imageCount, std::int32_t maskCount) {
  if (axis.inches == 0 || imageCount > axis.pixels) return std::max(imageCount, maskCount);
  return ImageAxis::ToCount(std::max<double>(imageCount, std::min<double>(maskCount, axis.CountBelow(resolution))));
}

void ResampleTo(GOImageInterface& image, const GOImageSize& size, const GOVImageResampling& to,
                const GOImage* mask = nullptr) {
  constexpr std::int64_t kMostPixels = std::int64_t{1} << 31;
  constexpr double kLeastForLineArt = 300;
  const GOImageSize old = image.GetSize();
  if (size == old) return;
  if (size.GetPixelCount() > kMostPixels) throw GSimpleException(GErrorCode::kInvalidData);
  const GTable<GAFilter> filters = image.GetEncodingFilters();
  const bool isMask = image.IsImageMask();
  const GImageResampleMethod method = image.IsColorMasked() ? GImageResampleMethod::kSubsampling : to.method;
  const GOColorSpaceRef space = isMask ? nullptr : image.GetColorSpace();
  // Line art in two colors stays line art: as a color image it would be resampled again, to the resolution of photos.
  // At that of screens it would lose its fine lines.
  const bool isMixed = method != GImageResampleMethod::kSubsampling &&
                       (image.GetBitsPerComponent() > 1 || to.resolution < kLeastForLineArt);
  if (isMixed && space && space->GetFamily() == GOColorSpaceResource::kIndexed) {
    constexpr std::int32_t kBits = 8;
    const GOColorSpaceRef base = space->GetBaseSpace();
    const GImageLayout layout(old.width, old.height, base->GetComponentCount(), kBits);
    const GInStreamRef samples =
        GOVResampleSamples(std::make_unique<GOImageDeIndexer>(image), layout, size, method, mask, filters);
    image.SetDataWithColorSpace({*samples, filters, size, layout.components, kBits}, base);
    return;
  }
  const GImageLayout layout(old.width, old.height, image.GetComponentCount(), image.GetBitsPerComponent());
  const GInStreamRef samples = GOVResampleSamples(image.GetDataStream(), layout, size, method, mask, filters);
  image.SetData({*samples, filters, size, layout.components, layout.bits, false, false});
}

}  // namespace

GOImageSize GOVImageResampling::GetNewSize(const GOImageInterface& image) const {
  if (resolution <= 0) throw GSimpleException(GErrorCode::kInvalidData);  // it would leave a single pixel
  const GOImageResolution now = image.GetPageResolution();
  const GOImageSize size = image.GetSize();
  if (threshold > 0 && std::max(now.horizontal, now.vertical) <= threshold) return size;
  return {ImageAxis(size.width, now.horizontal).GetNewCount(*this),
          ImageAxis(size.height, now.vertical).GetNewCount(*this)};
}

bool GOVImageResampling::Resample(GOImageInterface& image) const {
  const GOImageSize old = image.GetSize();
  GOImageSize size = GetNewSize(image);
  if (size == old) return false;
  auto* const placement = dynamic_cast<GOImage*>(&image.AsElement());
  GSharedObject<GOXObjectResource> softMask = placement ? placement->GetSoftMask() : nullptr;
  const bool isMaskInData = placement && placement->GetImageResource().GetOpacityMode() != GOImageResource::kNoOpacity;
  if (isMaskInData) softMask = placement->GetImageResource().CreateSoftMaskFromData();
  if (!dynamic_cast<const GOImageResource*>(softMask.Get())) {
    const GSharedObject<GOXObjectResource> stencil = placement ? placement->GetStencilMask() : nullptr;
    std::optional<GOImage> opacity;
    // Some viewers ignore a mask that doesn't say it is one, and show what others hide.
    if (const auto* const hard = dynamic_cast<GOImageResource*>(stencil.Get()); hard && hard->IsImageMask()) {
      opacity.emplace(GSharedObject(static_cast<GOImageResource*>(stencil.Get())));
    }
    ResampleTo(image, size, *this, opacity ? &*opacity : nullptr);
    return true;
  }

  GOImage mask(GSharedObject(static_cast<GOImageResource*>(softMask.Get())));
  const GOImage oldOpacity(GSharedObject(static_cast<GOImageResource*>(softMask.Get())));
  const GOImageResolution now = image.GetPageResolution();
  const GOImageSize oldMask = mask.GetSize();
  GOImageSize maskSize{GetMaskCount(ImageAxis(old.width, now.horizontal), resolution, size.width, oldMask.width),
                       GetMaskCount(ImageAxis(old.height, now.vertical), resolution, size.height, oldMask.height)};
  if (mask.GetImageResource().GetMatte()) {
    size = maskSize;  // samples that were blended beforehand need a mask of the same size
  } else if (mask.GetBitsPerComponent() == 1) {
    maskSize = oldMask;  // line art, which keeps its resolution as a stencil mask does
  }
  ResampleTo(mask, maskSize, *this);
  ResampleTo(image, size, *this, oldOpacity.GetImageResource().GetMatte() ? nullptr : &oldOpacity);
  if (isMaskInData || !(maskSize == oldMask)) placement->SetSoftMask(mask.GetImageResource());
  return true;
}
