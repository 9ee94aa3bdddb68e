/*
 * Cuts an image down to the pixels near a visible box and shrinks its matrix to match, so that
 * these stay where they were on the page. FindPixels turns the box into a range of pixels, or none
 * if there is nothing worth cutting; only then do masks and alternates matter. The samples are
 * changed through the memo first, and the matrix follows only if that succeeded, since one without
 * the other would distort the picture.
 */
#include "PDFObjectActions/support/images/GOVCropImage.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"

namespace {

// Both ends included, from the top left.
struct Pixels {
  std::int32_t x0, y0, x1, y1;
};

bool HasCompanions(const GOImageInterface& image) {
  const auto* const placement = dynamic_cast<const GOImage*>(&image.AsElement());
  return placement && (placement->IsSoftMasked() || placement->IsStencilMasked() || placement->HasAlternates(false) ||
                       placement->GetImageResource().GetOpacityMode() != GOImageResource::kNoOpacity);
}

std::optional<Pixels> FindPixels(const GOImageInterface& image, const GRect& visible) {
  constexpr double kMargin = 2;
  if (visible.IsEmpty() || visible.IsUnbounded()) return std::nullopt;
  GRect box = visible;  // in the unit square of the image, where the last row lies at 0
  box.Transform(image.GetMatrix().GetInverse());
  if (box.x1 < 0 || box.x0 > 1 || box.y1 < 0 || box.y0 > 1) return std::nullopt;
  // Of 100 columns, a box from 0.305 to 0.605 touches 30 to 60 and keeps 28 to 62; the clamp holds
  // this within 0 to 99.
  const auto pixel = [](double position, std::int32_t count, double margin) {
    return static_cast<std::int32_t>(std::clamp(std::trunc(position * count) + margin, 0.0, count - 1.0));
  };
  const GOImageSize size = image.GetSize();
  // Rows count from the top but y from the bottom, so the upper edge of the box gives the first
  // row.
  const Pixels pixels{pixel(box.x0, size.width, -kMargin), pixel(1 - box.y1, size.height, -kMargin),
                      pixel(box.x1, size.width, kMargin), pixel(1 - box.y0, size.height, kMargin)};
  // A clip along the edge of a pixel lies now on one side of it, now on the other. Not worth new data, and losses.
  const bool isWhole = pixels.x0 <= 1 && pixels.y0 <= 1 && pixels.x1 >= size.width - 2 && pixels.y1 >= size.height - 2;
  return isWhole ? std::nullopt : std::optional(pixels);
}

}  // namespace

GOVCropped GOVCropImage(GOImageInterface& image, const GRect& visible, GOVImageMemo& images) {
  const std::optional<Pixels> kept = FindPixels(image, visible);
  if (!kept) return GOVCropped::kNotNeeded;
  if (HasCompanions(image)) return GOVCropped::kNotPossible;
  const auto crop = [&] {
    return GOVSamples::Apply(image, std::make_unique<GOImageCropFilter>(kept->x0, kept->y0, kept->x1, kept->y1));
  };
  std::string variant;
  // The space keeps edges 1 and 12 apart from 11 and 2.
  for (const std::int32_t edge : {kept->x0, kept->y0, kept->x1, kept->y1}) variant += std::to_string(edge) + ' ';
  // Read before the change, since the edges count in pixels of the uncut image.
  const double width = image.GetSize().width, height = image.GetSize().height;
  if (!images.Change(image, crop, GOVImageMemo::kSamples, variant)) return GOVCropped::kNotPossible;
  // With 100 rows of which 10 to 49 are kept, the height scales by 0.4 and the lower edge moves up
  // to 0.5.
  const GMatrix part{(kept->x1 - kept->x0 + 1) / width, 0, 0, (kept->y1 - kept->y0 + 1) / height, kept->x0 / width,
                     1 - (kept->y1 + 1) / height};
  image.AsElement().SetMatrix(part.Then(image.GetMatrix()));
  return GOVCropped::kDone;
}
