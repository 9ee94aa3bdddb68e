/*
 * Builds the overlay that a finding about ink carries. CreateOverlay wraps the rendering in a byte
 * stream, makes an image from it and puts that into a form on top of two grey veils. The colours
 * come from AppendPixels, which adds up the plates of each pixel and leaves black where the limit
 * is not met; the colour mask then makes that black transparent.
 */
#include "PDFObjectActions/checks/colour/inks/GOVCheckInkCoverageHighlighting.h"

#include <algorithm>
#include <numeric>

#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "renderer/output/GprRenderedImage.h"

namespace {

std::unique_ptr<GOPath> MakeGreyVeil(const GRect& box, const GInternedName& blendMode) {
  constexpr double kGrey = 0.7;
  auto path = std::make_unique<GOPath>();
  path->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
  path->SetFillColor(GOColor::Gray(kGrey));
  path->SetFillMode(kGONonzero);
  path->SetBlendMode(blendMode);
  return path;
}

}  // namespace

void GOVCheckInkCoverageHighlighting::AppendPixels(GBuffer& buffer) {
  constexpr double kRedDistance = 50;  // in per cent of ink
  const std::int32_t channels = processCount_ + spotCount_;
  const double reference = limit_.GetPercent();
  std::uint8_t* out = Extend(buffer, pixels_.GetCount() / channels * kComponents);
  for (const double* pixel = pixels_.begin(); pixel != pixels_.end(); pixel += channels, out += kComponents) {
    const double ink = std::accumulate(pixel, pixel + channels, 0.0);
    std::fill_n(out, kComponents, 0);
    if (!limit_.IsMetBy(ink)) continue;
    const double distance = std::abs(reference - ink * GOVInkLimit::kFullInk);
    out[0] = ToByte(1);
    // With a limit of 300, 325 per cent is 25 off and gets half green, an orange; 400 is 100 off
    // and gets (100 - 50) / (300 - 50) = 0.2 of blue.
    if (distance <= kRedDistance) {
      out[1] = ToByte(1 - distance / kRedDistance);
    } else {
      // At a limit of 50 or less, a distance that comes here exceeds the limit, so the division by
      // zero or less is not reached.
      out[2] = ToByte(distance <= reference ? (distance - kRedDistance) / (reference - kRedDistance) : 1);
    }
  }
}

GSharedObject<GOResource> GOVCheckInkCoverageHighlighting::CreateOverlay(GprRenderedImage& rendering,
                                                                         const GOVInkLimit& limit, const GRect& box,
                                                                         const GOPage& page, const GADoc& doc) {
  constexpr std::int32_t kBits = 8;
  GOVCheckInkCoverageHighlighting marks(rendering, limit);
  const GIntSize size = GprGetBoundsSize(rendering);
  std::unique_ptr<GOImage> image = GOImage::GOImageFromSamples(
      doc, {marks, {GAFlateFilterImp::Create()}, {size.width, size.height}, kComponents, kBits},
      GOColor::RGB(0, 0, 0).GetColorSpace());
  // Marks have full red and so escape the mask. It needs exact zeros, which Flate keeps as it
  // loses nothing.
  image->SetColorMask({0, 0, 0, 0, 0, 0});
  const GMatrix displayed{box.GetWidth(), 0, 0, box.GetHeight(), box.x0, box.y0};
  image->SetMatrix(displayed.Then(page.GetDefaultMatrix().GetInverse()));

  const GRect media = page.GetBox(GOPage::kMediaBox);
  const std::unique_ptr<GOForm> form = GOForm::GOFormNew(doc, media);
  GOContent& content = *form->GetContent();
  // The order counts: multiplying dims the page, the grey's lack of saturation then takes its
  // colours away, and the marks come last to keep theirs.
  content.AppendObject(MakeGreyVeil(media, GOBlendModeName::kMultiply));
  content.AppendObject(MakeGreyVeil(media, GOBlendModeName::kSaturation));
  content.AppendObject(std::move(image));
  form->UpdateContent(true);
  return form->GetXObjectResource();
}
