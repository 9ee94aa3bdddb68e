// Images, inline images and stencils.

#include <algorithm>
#include <cmath>

#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "renderer/painting/GprObjectBlender.h"
#include "renderer/painting/GprSampledImages.h"

namespace {

// The first row is the top of the unit square.
GMatrix SampleToDevice(const GprSampleSource& samples, const GMatrix& unitToDevice) {
  const GIntSize size = samples.GetSize();
  return GMatrix{1.0 / size.width, 0, 0, -1.0 / size.height, 0, 1}.Then(unitToDevice);
}

std::unique_ptr<GprLayer> MakeImageRaster(GprImageSamples& samples, const GMatrix& unitToDevice, const GIntRect& bounds,
                                          GprRendering& rendering) {
  constexpr std::int64_t kSamplesForPixel = 4;
  const GMatrix matrix = SampleToDevice(samples, unitToDevice);
  auto layer = std::make_unique<GprLayer>(bounds, rendering.colors.MakeLayerInfo(samples.GetColorSpace(), false, false),
                                          rendering.planes);
  const auto [image, space] = samples.GetSource();
  const bool isShared =
      rendering.sampledImages && image != 0 && std::abs(matrix.GetDeterminant()) * kSamplesForPixel <= 1;
  GprSampledImages::Key key;
  if (isShared) {
    const GRect area = bounds.ToRect();
    key = {double(image), double(space), double(samples.HasAlpha())};
    key.insert(key.end(), {matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f});
    key.insert(key.end(), {area.x0, area.y0, area.x1, area.y1});
    if (rendering.sampledImages->Find(key, *layer)) return layer;
  }
  if (!GprIsUpright(matrix)) samples.KeepRows();
  GprSampleImage(samples, matrix, rendering.rasterizer, *layer);
  if (isShared) rendering.sampledImages->Keep(std::move(key), *layer);
  return layer;
}

// Large images come in strips and tiles, some of a single row. The ones that hold the middle of a pixel then fill it,
// so that the paper doesn't show through. Small stencils are glyphs and rules, which have to keep their size.
// Translucent images may not overlap.
GMatrix FitImageToPixels(const GMatrix& unitToDevice, bool isStencil, bool isTranslucent, double overlap) {
  constexpr double kShortestOfStencil = 16;
  const double shortestSide = isTranslucent ? 0.999 : 1e-6;
  const GMatrix fitted =
      GprFitToPixels({0, 0, 1, 1}, unitToDevice, isStencil ? kShortestOfStencil : shortestSide, overlap);
  return GprIsRegular(fitted) ? fitted : unitToDevice;
}

// Whether no side of a clip lies clearly outside of the image.
bool IsCutBy(const GRect& clip, const GMatrix& unitToDevice) {
  constexpr double kHalf = 0.5;
  const GRect box = GRect{0, 0, 1, 1}.Transform(unitToDevice);
  return clip.x0 > box.x0 - kHalf && clip.x1 < box.x1 + kHalf && clip.y0 > box.y0 - kHalf && clip.y1 < box.y1 + kHalf;
}

}  // namespace

void GprObjectBlender::VisitImage(GOImage& image) { PaintImage(image); }
void GprObjectBlender::VisitInlineImage(GOInlineImage& image) { PaintImage(image); }

void GprObjectBlender::PaintImage(GOImageInterface& image) {
  const GOElement& element = image.AsElement();
  const Opening opening = Open(element);
  const GMatrix given = image.GetMatrix().Then(toDevice_);
  if (opening.bounds.IsEmpty() || !GprIsRegular(given)) return;
  const bool isTranslucent = GetTransparency(element)->GetFillAlpha() < 1;
  const auto fit = [&](double overlap) { return FitImageToPixels(given, image.IsImageMask(), isTranslucent, overlap); };
  // Where each strip has a clip around it, that alone says how much of a pixel it fills. The samples keep their place
  // in either case: an image at the resolution of the page is copied.
  constexpr double kOverlap = 1.0 / 64;
  const bool isCut = !image.IsImageMask() && IsCutBy(GetClipBox(element), given);
  const GMatrix matrix = fit(0), area = fit(isCut ? 0.5 - kOverlap : isTranslucent ? 0 : kOverlap);
  const Region visible(rendering_);
  GprRectToScanlines({0, 0, 1, 1}, area, opening.bounds, rendering_.rasterizer, *visible);
  Clip(*visible, *opening.clip);
  if (visible->IsEmpty()) return;
  const GIntRect bounds = visible->GetBounds();

  const std::shared_ptr<GprImageCache::Image> known = rendering_.images.Find(image, rendering_.budget);
  GprImageSamples* const samples = known->samples.get();
  if (!samples || rendering_.colors.PaintsNothing(samples->GetColorSpace())) return;
  const bool isStencil = image.IsImageMask();
  const GprPaint paint = isStencil ? MakePaint(element, image.GetMaskColor(), GOColorUse::kStencil, true, bounds)
                                   : MakeLayerPaint(element, samples->GetColorSpace(), bounds, !known->softMask);

  // In strips that stay in the processor's cache, where that reads no row twice.
  constexpr std::int32_t kPixelsInStrip = 1 << 15, kFewestRows = 16;
  const std::int32_t rows = GprIsUpright(SampleToDevice(*samples, matrix))
                                ? std::max(kFewestRows, kPixelsInStrip / bounds.GetWidth())
                                : bounds.GetHeight();
  for (std::int32_t y = bounds.y0; y < bounds.y1; y += rows) {
    const GIntRect strip{bounds.x0, y, bounds.x1, std::min(y + rows, bounds.y1)};
    const auto sample = [&](GprImageSamples& source) { return MakeImageRaster(source, matrix, strip, rendering_); };
    const std::unique_ptr<GprLayer> layer = sample(*samples);
    if (isStencil) {
      const Region coverage(rendering_);
      layer->StencilToScanlines(*coverage);
      Clip(*coverage, *visible);
      PaintColor(*coverage, paint, targetLayer_);
      continue;
    }
    if (known->stencilMask) layer->ApplyStencilMask(*sample(*known->stencilMask));
    if (known->softMask) layer->ApplySoftMask(*sample(*known->softMask), element.GetAlphaIsShape(), known->matte);
    PaintLayer(&*visible, *layer, paint.colorState, paint.mode, targetLayer_, paint.greys);
  }
  rendering_.images.Weigh(*known);
}
